import { type User, users } from '../people/accounts.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { queryRows } from '../storage/db.ts'
import { members, type Org, wholeOrgIds } from './orgs.ts'

/** Everybody who works in the organisation, each once; its clients do not. */
export function colleaguesOf(org: Org): (User & { role: string; place_id: number })[] {
  const ids = wholeOrgIds(org)
  const places = queryRows<{ user_id: number; role: string; place_id: number }>(
    `SELECT user_id, role, min(id) AS place_id FROM members WHERE org_id IN (${ids.map(() => '?').join()}) AND role <> 'client' GROUP BY user_id ORDER BY place_id`,
    ids,
  )
  return places.map(({ user_id, role, place_id }) => ({ ...users.get(user_id)!, role, place_id }))
}

/** The number of people who work in an organisation, or in a single department. */
export const memberCountOf = (org: Org) =>
  org.pid ? members.all({ org_id: org.id }).filter(({ role }) => role !== 'client').length : colleaguesOf(org).length

/** The id of a colleague from a form. `previousId`, the present value, is accepted even if this colleague has left. */
export function readColleagueId(org: Org, text: string | undefined, previousId = 0): number {
  const uid = readInteger(text)
  return !uid || uid === previousId || colleaguesOf(org).some(({ id }) => id === uid) ? uid : refuse('该成员不属于本组织')
}

/** Only colleagues can be added to a matter or to a schedule item. People who are in it already, `previousPeople`, may stay. */
export function checkColleagues(org: Org, people: number[], previousPeople: number[] = []) {
  const newPeople = people.filter((id) => !previousPeople.includes(id))
  if (!newPeople.length) return
  const colleagueIds = new Set(colleaguesOf(org).map(({ id }) => id))
  if (!newPeople.every((id) => colleagueIds.has(id))) refuse('办理人员不属于该组织')
}

/** The people that a form offers: all colleagues or those in `people`, and the people chosen already. */
export function peopleChoices(org: Org, selectedIds: number[] = [], people = colleaguesOf(org)) {
  const selectedOthers = selectedIds.filter((id) => !people.some((it) => it.id === id)).flatMap((id) => users.get(id) ?? [])
  return [...people, ...selectedOthers].map(({ id, real_name }) => ({ id, uid: id, real_name, status: 1 }))
}
