import type { OrgLogEntry } from '../../../src/domain/people/activity.ts'
import type { Call } from '../../call.ts'
import { orgs, wholeOrgIds } from '../../organisation/orgs.ts'
import { users } from '../../people/accounts.ts'
import { readDay, readIds, readInteger } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { allOf, type Condition, IN_LIST } from '../../storage/db.ts'
import { queryPage } from '../../storage/paging.ts'
import { matterLabel } from '../matters.ts'
import { type LogEntry, logEntries } from './log.ts'
import { visibleEntriesForUser } from './visibleEntries.ts'

/** One page of the log of the organisation and its matters, latest first. */
export function orgActivity({ data, user, org, rights }: Call) {
  if (!rights.sees('orgActivities')) refuse('无权限操作！')
  const requestedOrgIds = readIds(data.org_ids)
  if (!requestedOrgIds.length) requestedOrgIds.push(org.id)
  const orgIds = wholeOrgIds(org).filter((id) => requestedOrgIds.includes(id) || requestedOrgIds.includes(orgs.get(id)!.pid))
  const linktype = readInteger(data.linktype, { to: 3 })
  const operators = readIds(data.operator_ids)
  const from = readDay(data.start_time)
  const to = readDay(data.end_time)
  const optionalCondition = (isRequested: unknown, text: string, value: unknown): Condition | undefined =>
    isRequested ? { text, values: [value] } : undefined
  const { text, values } = allOf(
    { text: `home_id ${IN_LIST}`, values: [JSON.stringify(orgIds)] },
    visibleEntriesForUser(user),
    // With "+" the database does not choose the index by type, which would make it read nearly every row of the log.
    optionalCondition(linktype, '+linktype = ?', linktype),
    optionalCondition(operators.length, `user_id ${IN_LIST}`, JSON.stringify(operators)),
    optionalCondition(from, 'created_at >= ?', from),
    optionalCondition(to, 'created_at <= ?', `${to} 24`),
  )
  return queryPage(logEntries, { text, values, order: 'id DESC' }, data, toRow, 10)
}

function toRow({ id, linktype, linkid, user_id, name, detail, created_at, deleted_name }: LogEntry): OrgLogEntry {
  const matter = linktype ? matterLabel(linktype, linkid) : undefined
  return {
    time: created_at,
    user_name: users.get(user_id)!.real_name,
    action: { id: linktype && id, name, detail },
    linkinfo: { type: linktype, id: linkid, name: matter?.name ?? deleted_name ?? '', code: matter?.code ?? '' },
  }
}
