import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { Call } from '../call.ts'
import { type Access, registerFileAccess } from '../files/access.ts'
import { rightsOn } from '../matters/access/door.ts'
import { type Matter, type MatterType, matterTables } from '../matters/matters.ts'
import { orgIdsWithin, orgs, wholeOrgIds } from '../organisation/orgs.ts'
import { type Rights, rightsOf } from '../organisation/rights.ts'
import { hasLeft, isStaff, roleIn } from '../organisation/spaces.ts'
import { type User, users } from '../people/accounts.ts'
import { refuse } from '../refusal.ts'
import { type Condition, IN_LIST } from '../storage/db.ts'
import { items, SCHEDULED, type ScheduleItem } from './items.ts'

export const idsOf = (joined: string) => joined.split(',').filter(Boolean).map(Number)
/** Host and assistants. */
export const peopleOf = (item: Pick<ScheduleItem, 'huser' | 'assit'>) => [...new Set([item.huser, ...idsOf(item.assit)])]

export const seesTeam = (rights: Rights) => rights.sees('calendarTeamWeek') || rights.sees('calendarTeamDay') || rights.may('viewOrgData')

const all = { add: true, edit: true, del: true, comment: true }

/** True for a user from outside who has left, or if neither the user nor the record's author may open the matter any more. */
function isOver({ type, user_id }: Pick<ScheduleItem, 'type' | 'user_id'>, matter: Matter, user: User): boolean {
  const home = orgs.get(matter.org_id)!
  if (isStaff(user, home)) return false
  return hasLeft(user, home) || ![user, users.get(user_id)].some((it) => it && rightsOn(type as MatterType, matter, it))
}

type Link = Pick<ScheduleItem, 'type' | 'linkid'>
const matterOfItem = ({ type, linkid }: Link) => (type ? matterTables[type].get(linkid) : undefined)

/**
 * The organisation that keeps an item. A colleague's record belongs to the matter's organisation, in whatever space it was
 * added. A record by somebody from outside stays in their own space until they lose access to the matter.
 */
export function keeperOf(item: Link & Pick<ScheduleItem, 'org_id' | 'user_id'>): number {
  const matter = matterOfItem(item)
  const author = users.get(item.user_id)
  if (!matter || !author || wholeOrgIds(orgs.get(item.org_id)!).includes(matter.org_id)) return item.org_id
  return isStaff(author, orgs.get(matter.org_id)!) || isOver(item, matter, author) ? matter.org_id : item.org_id
}

/**
 * The access to an item; undefined if the user may not see it. Private items are open only to their people. A matter's record
 * can also be changed by users who have that right on the matter.
 */
export function accessToItem(item: ScheduleItem, user: User): (Access & { comment: boolean }) | undefined {
  const matter = matterOfItem(item)
  // Authors from outside lose their records when they leave the organisation or no longer help with the matter.
  if (matter && isOver(item, matter, user)) return undefined
  const role = roleIn(user, orgs.get(item.org_id)!)
  const rights = !role || role === 'client' ? undefined : rightsOf(role)
  if (rights && (item.user_id === user.id || peopleOf(item).includes(user.id))) return all
  if (item.is_private) return undefined

  const word = matterKinds[item.type || 1].right
  const there = matter && rightsOn(item.type || 1, matter, user)
  // Clients of the firm read the records in the list of their matter only.
  const records = there?.role !== 'client' && there?.sees(`${word}Record`) ? there : undefined
  if (!records && !(rights && seesTeam(rights))) return undefined
  const may = (verb: 'edit' | 'del') => Boolean(matter ? records?.may(`${verb}${word}Record`) : rights?.may('editTeamCalendar'))
  const edit = may('edit')
  return { add: edit, edit, del: may('del'), comment: edit || Boolean(records?.may(`add${word}Comment`)) }
}

registerFileAccess('casefile', SCHEDULED, (id, user) => {
  const item = items.get(id)
  return item && accessToItem(item, user)
})

/** Finds an item, and refuses users who lack the right for this purpose. */
export function itemOf({ user }: Pick<Call, 'user'>, purpose: 'see' | 'edit' | 'del', wanted: Partial<ScheduleItem>): ScheduleItem {
  const item = items.find(wanted)
  const access = item && accessToItem(item, user)
  if (!access) refuse('日程不存在或无权限操作')
  if (purpose !== 'see' && !access[purpose]) refuse('无权限操作！')
  return item
}

const PART = "(huser = ? OR instr(',' || assit || ',', ?))"
const partOf = ({ id }: User) => [id, `,${id},`]

/** Items that are not private, or in which the user takes part. */
export const openTo = (user: User): Condition => ({
  text: `(is_private = 0 OR user_id = ? OR ${PART})`,
  values: [user.id, ...partOf(user)],
})

/** Items of these organisations in which the user takes part. */
export const ownItems = (user: User, orgs: number[]): Condition => ({
  text: `org_id ${IN_LIST} AND ${PART}`,
  values: [JSON.stringify(orgs), ...partOf(user)],
})

/**
 * The items of a space: those in which the user takes part, across the whole organisation. With `team` those of everybody
 * in this part of the organisation, if the user may see them.
 */
export function itemsHere({ user, org, rights }: Pick<Call, 'user' | 'org' | 'rights'>, team: boolean): Condition {
  if (!team) return ownItems(user, wholeOrgIds(org))
  if (!seesTeam(rights)) refuse('抱歉，无权限查看')
  const { text, values } = openTo(user)
  return { text: `org_id ${IN_LIST} AND ${text}`, values: [JSON.stringify(orgIdsWithin(org)), ...values] }
}
