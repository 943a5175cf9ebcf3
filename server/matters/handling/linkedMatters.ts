import type { Call } from '../../call.ts'
import { wholeOrgIds } from '../../organisation/orgs.ts'
import { refuse } from '../../refusal.ts'
import { allOf, inOrgs, type Table } from '../../storage/db.ts'
import { queryPage } from '../../storage/paging.ts'
import { matterIn, matterOf, type OpenedMatter, requesterIn } from '../access/door.ts'
import { mattersInSpace } from '../access/scope.ts'
import { trialFacts } from '../cases/caseStates.ts'
import { type Case, matterTables, type Project } from '../matters.ts'
import { staffNames } from './staff.ts'

/** Columns that link a matter to its client or project, with the type of that owner. */
const ownerTypes = { cl_id: 3, link_pr: 2 } as const
type OwnerColumn = keyof typeof ownerTypes

const PROJECT_HOST = 8
const toRow: Record<1 | 2, (matter: Case & Project) => object> = {
  1: (it) => ({ id: it.id, case_code: it.case_code, case_name: it.case_name, cl_id: it.cl_id, link_pr: it.link_pr, ...trialFacts(it) }),
  2: ({ id, pr_code, pr_name, cl_id, pr_type_text, pr_status, start_time }) => ({
    id,
    pr_code,
    pr_name,
    cl_id,
    pr_type_text,
    pr_status_text: pr_status === 1 ? '进行中' : '已结束',
    start_time_text: start_time,
    host_text: staffNames(2, id, [PROJECT_HOST]).join('、'),
  }),
}

/** Returns the id of a case or project after checking that it belongs to the client; 0 for none. */
export function checkMatterOfClient(client: OpenedMatter, call: Call, type: 1 | 2, id: number): number {
  if (id && matterIn(client.home, call, type, id).matter.cl_id !== client.matter.id) refuse('请选择该客户的项目或案件')
  return id
}

/**
 * One page of the matters linked to the client or project in `column`. Without `column`: unlinked matters that can be linked, for a stored
 * client or project in `linkid`.
 */
export function linkedMatters(call: Call, type: 1 | 2, column: OwnerColumn) {
  const { data } = call
  const ownerKey = data[column] || data.linkid
  const openedOwner = ownerKey ? matterOf(call, ownerTypes[column], ownerKey) : undefined
  const requester = openedOwner ? requesterIn(openedOwner, call) : call
  const ofOwner = data[column]
    ? { text: `${column} = ?`, values: [openedOwner!.matter.id] }
    : { text: `coalesce(${column}, 0) = 0`, values: [] }
  const where = {
    ...allOf(ofOwner, inOrgs(wholeOrgIds(requester.org)), mattersInSpace(type, requester, true)),
    order: 'updated_at DESC, id DESC',
  }
  return queryPage(matterTables[type] as Table<Case & Project>, where, data, toRow[type])
}
