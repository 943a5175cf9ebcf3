import type { Deed } from '../../../src/domain/people/activity.ts'
import type { Call } from '../../call.ts'
import { entriesFor } from '../../money/scope.ts'
import { orgs, wholeOrgIds } from '../../organisation/orgs.ts'
import { users } from '../../people/accounts.ts'
import { readDay, readIds, readInteger } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { allOf, type Condition, IN_LIST } from '../../storage/db.ts'
import { queryPage } from '../../storage/paging.ts'
import { matterLabel } from '../matters.ts'
import { type LogEntry, logEntries } from './log.ts'

/** One page of the log of the organisation and its matters, latest first. */
export function orgActivity({ data, user, org, rights }: Call) {
  if (!rights.sees('orgActivities')) refuse('无权限操作！')
  const asked = readIds(data.org_ids)
  if (!asked.length) asked.push(org.id)
  const places = wholeOrgIds(org).filter((id) => asked.includes(id) || asked.includes(orgs.get(id)!.pid))
  const linktype = readInteger(data.linktype, { to: 3 })
  const operators = readIds(data.operator_ids)
  const from = readDay(data.start_time)
  const to = readDay(data.end_time)
  const given = (is: unknown, text: string, value: unknown): Condition | undefined => (is ? { text, values: [value] } : undefined)
  const { text, values } = allOf(
    { text: `home_id ${IN_LIST}`, values: [JSON.stringify(places)] },
    entriesFor(user),
    given(linktype, 'linktype = ?', linktype),
    given(operators.length, `user_id ${IN_LIST}`, JSON.stringify(operators)),
    given(from, 'created_at >= ?', from),
    given(to, 'created_at <= ?', `${to} 24`),
  )
  return queryPage(logEntries, { text, values, order: 'id DESC' }, data, shown, 10)
}

function shown({ id, linktype, linkid, user_id, name, detail, created_at, deleted_name }: LogEntry): Deed {
  const matter = linktype ? matterLabel(linktype, linkid) : undefined
  return {
    time: created_at,
    user_name: users.get(user_id)!.real_name,
    action: { id: linktype && id, name, detail },
    linkinfo: { type: linktype, id: linkid, name: matter?.name ?? deleted_name ?? '', code: matter?.code ?? '' },
  }
}
