import type { Call } from '../call.ts'
import { anyOf, type Condition } from '../db.ts'
import { type Access, filesHangOn, matterWords } from '../files/access.ts'
import { rightsOn } from '../matters/door.ts'
import { type Matter, type MatterType, matterTables } from '../matters/matters.ts'
import { hasLeft, isStaff, orgs, partsOf, roleIn, type User, users, wholeOrg } from '../people/accounts.ts'
import { type Rights, rightsOf } from '../people/rights.ts'
import { refuse } from '../refusal.ts'
import { items, SCHEDULED, type ScheduleItem } from './items.ts'

export const idsOf = (joined: string) => joined.split(',').filter(Boolean).map(Number)
/** Host and assistants. */
export const peopleOf = (item: Pick<ScheduleItem, 'huser' | 'assit'>) => [...new Set([item.huser, ...idsOf(item.assit)])]

export const seesTeam = (rights: Rights) => rights.sees('calendarTeamWeek') || rights.sees('calendarTeamDay') || rights.may('viewOrgData')

const all = { add: true, edit: true, del: true, comment: true }

/** Who comes from outside has to do with a matter's record as long as the matter is open to them, or to who has written it. */
function isOver({ type, user_id }: Pick<ScheduleItem, 'type' | 'user_id'>, matter: Matter, user: User): boolean {
  const home = orgs.get(matter.org_id)!
  if (isStaff(user, home)) return false
  return hasLeft(user, home) || ![user, users.get(user_id)].some((it) => it && rightsOn(type as MatterType, matter, it))
}

type Link = Pick<ScheduleItem, 'type' | 'linkid'>
const matterOfItem = ({ type, linkid }: Link) => (type ? matterTables[type].get(linkid) : undefined)

/**
 * A matter's record is kept where the matter is, whatever space a colleague there has written it in. Who comes from outside has it
 * in a space of their own for as long as they have to do with it: what is written into it afterwards is the organisation's alone.
 */
export function keeperOf(item: Link & Pick<ScheduleItem, 'org_id' | 'user_id'>): number {
  const matter = matterOfItem(item)
  const author = users.get(item.user_id)
  if (!matter || !author || wholeOrg(orgs.get(item.org_id)!).includes(matter.org_id)) return item.org_id
  return isStaff(author, orgs.get(matter.org_id)!) || isOver(item, matter, author) ? matter.org_id : item.org_id
}

/**
 * What a user may do with an item that they may see. A private one is open to its people only; a matter's record is
 * changed by them and by who has the right to do so on the matter.
 */
export function accessToItem(item: ScheduleItem, user: User): (Access & { comment: boolean }) | undefined {
  const matter = matterOfItem(item)
  // What somebody recorded there from a space of their own stays with the organisation that they have left, or help no more.
  if (matter && isOver(item, matter, user)) return undefined
  const role = roleIn(user, orgs.get(item.org_id)!)
  const rights = !role || role === 'client' ? undefined : rightsOf(role)
  if (rights && (item.user_id === user.id || peopleOf(item).includes(user.id))) return all
  if (item.is_private) return undefined

  const word = matterWords[item.type || 1]
  const there = matter && rightsOn(item.type || 1, matter, user)
  // Clients of the firm read the records in the list of their matter only.
  const records = there?.role !== 'client' && there?.sees(`${word}Record`) ? there : undefined
  if (!records && !(rights && seesTeam(rights))) return undefined
  const may = (verb: 'edit' | 'del') => Boolean(matter ? records?.may(`${verb}${word}Record`) : rights?.may('editTeamCalendar'))
  const edit = may('edit')
  return { add: edit, edit, del: may('del'), comment: edit || Boolean(records?.may(`add${word}Comment`)) }
}

filesHangOn('casefile', SCHEDULED, (id, user) => {
  const item = items.get(id)
  return item && accessToItem(item, user)
})

/** The way to an item, for what the user wants to do with it. */
export function itemOf({ user }: Pick<Call, 'user'>, purpose: 'see' | 'edit' | 'del', wanted: Partial<ScheduleItem>): ScheduleItem {
  const item = items.find(wanted)
  const access = item && accessToItem(item, user)
  if (!access) refuse('日程不存在或无权限操作')
  if (purpose !== 'see' && !access[purpose]) refuse('无权限操作！')
  return item
}

const PART = "(huser = ? OR instr(',' || assit || ',', ?))"
const partOf = ({ id }: User) => [id, `,${id},`]

/** What others may see of the items in a list. */
export const openTo = (user: User): Condition => ({
  text: `(is_private = 0 OR user_id = ? OR ${PART})`,
  values: [user.id, ...partOf(user)],
})

/** What a user takes part in, within these organisations. */
export const ownItems = (user: User, orgs: number[]): Condition => ({
  text: `org_id ${anyOf} AND ${PART}`,
  values: [JSON.stringify(orgs), ...partOf(user)],
})

/**
 * The items of a space: those in which the user takes part, across the whole organisation, or for who may see them
 * those of everybody in this part of it.
 */
export function itemsHere({ user, org, rights }: Pick<Call, 'user' | 'org' | 'rights'>, team: boolean): Condition {
  if (!team) return ownItems(user, wholeOrg(org))
  if (!seesTeam(rights)) refuse('抱歉，无权限查看')
  const { text, values } = openTo(user)
  return { text: `org_id ${anyOf} AND ${text}`, values: [JSON.stringify(partsOf(org)), ...values] }
}
