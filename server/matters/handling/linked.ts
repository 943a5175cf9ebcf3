import type { Call } from '../../call.ts'
import { wholeOrgIds } from '../../organisation/orgs.ts'
import { refuse } from '../../refusal.ts'
import { allOf, inOrgs, type Table } from '../../storage/db.ts'
import { queryPage } from '../../storage/paging.ts'
import { matterIn, matterOf, type OpenedMatter, requesterIn } from '../access/door.ts'
import { mattersInSpace } from '../access/scope.ts'
import { trialFacts } from '../cases/standing.ts'
import { type Case, matterTables, type Project } from '../matters.ts'
import { staffNames } from './staff.ts'

/** Columns that link a matter to its client or project, with the type of that owner. */
const owners = { cl_id: 3, link_pr: 2 } as const
type Owner = keyof typeof owners

const PROJECT_HOST = 8
const shown: Record<1 | 2, (matter: Case & Project) => object> = {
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
export function ownOf(client: OpenedMatter, call: Call, type: 1 | 2, id: number): number {
  if (id && matterIn(client.home, call, type, id).matter.cl_id !== client.matter.id) refuse('请选择该客户的项目或案件')
  return id
}

/**
 * One page of the matters linked to the client or project in `column`. Without `column`: unlinked matters that can be linked, for a stored
 * client or project in `linkid`.
 */
export function linkedMatters(call: Call, type: 1 | 2, column: Owner) {
  const { data } = call
  const named = data[column] || data.linkid
  const opened = named ? matterOf(call, owners[column], named) : undefined
  const asker = opened ? requesterIn(opened, call) : call
  const owner = data[column] ? { text: `${column} = ?`, values: [opened!.matter.id] } : { text: `coalesce(${column}, 0) = 0`, values: [] }
  const where = {
    ...allOf(owner, inOrgs(wholeOrgIds(asker.org)), mattersInSpace(type, asker, true)),
    order: 'updated_at DESC, id DESC',
  }
  return queryPage(matterTables[type] as Table<Case & Project>, where, data, shown[type])
}
