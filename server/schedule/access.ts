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
import { items, SCHEDULE_LINKTYPE, type ScheduleItem } from './items.ts'

export const idsOf = (joinedIds: string) => joinedIds.split(',').filter(Boolean).map(Number)
/** Host and assistants. */
export const peopleOf = (item: Pick<ScheduleItem, 'huser' | 'assit'>) => [...new Set([item.huser, ...idsOf(item.assit)])]

export const canSeeTeamItems = (rights: Rights) =>
  rights.sees('calendarTeamWeek') || rights.sees('calendarTeamDay') || rights.may('viewOrgData')

const fullAccess = { add: true, edit: true, del: true, comment: true }

/** True for a user from outside who has left, or if neither the user nor the record's author may open the matter any more. */
function hasLostAccess({ type, user_id }: Pick<ScheduleItem, 'type' | 'user_id'>, matter: Matter, user: User): boolean {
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
export function ownerOrgIdOf(item: Link & Pick<ScheduleItem, 'org_id' | 'user_id'>): number {
  const matter = matterOfItem(item)
  const author = users.get(item.user_id)
  if (!matter || !author || wholeOrgIds(orgs.get(item.org_id)!).includes(matter.org_id)) return item.org_id
  return isStaff(author, orgs.get(matter.org_id)!) || hasLostAccess(item, matter, author) ? matter.org_id : item.org_id
}

/**
 * The access to an item; undefined if the user may not see it. Private items are open only to their people. A matter's record
 * can also be changed by users who have that right on the matter.
 */
export function accessToItem(item: ScheduleItem, user: User): (Access & { comment: boolean }) | undefined {
  const matter = matterOfItem(item)
  // Authors from outside lose their records when they leave the organisation or no longer help with the matter.
  if (matter && hasLostAccess(item, matter, user)) return undefined
  const role = roleIn(user, orgs.get(item.org_id)!)
  const rights = !role || role === 'client' ? undefined : rightsOf(role)
  if (rights && (item.user_id === user.id || peopleOf(item).includes(user.id))) return fullAccess
  if (item.is_private) return undefined

  const kindName = matterKinds[item.type || 1].rightNoun
  const matterRights = matter && rightsOn(item.type || 1, matter, user)
  // Clients of the firm read the records in the list of their matter only.
  const recordRights = matterRights?.role !== 'client' && matterRights?.sees(`${kindName}Record`) ? matterRights : undefined
  if (!recordRights && !(rights && canSeeTeamItems(rights))) return undefined
  const may = (verb: 'edit' | 'del') => Boolean(matter ? recordRights?.may(`${verb}${kindName}Record`) : rights?.may('editTeamCalendar'))
  const edit = may('edit')
  return { add: edit, edit, del: may('del'), comment: edit || Boolean(recordRights?.may(`add${kindName}Comment`)) }
}

registerFileAccess('casefile', SCHEDULE_LINKTYPE, (id, user) => {
  const item = items.get(id)
  return item && accessToItem(item, user)
})

/** Finds an item, and refuses users who lack the right for this purpose. */
export function itemOf({ user }: Pick<Call, 'user'>, purpose: 'view' | 'edit' | 'del', criteria: Partial<ScheduleItem>): ScheduleItem {
  const item = items.find(criteria)
  const access = item && accessToItem(item, user)
  if (!access) refuse('日程不存在或无权限操作')
  if (purpose !== 'view' && !access[purpose]) refuse('无权限操作！')
  return item
}

const IS_PARTICIPANT = "(huser = ? OR instr(',' || assit || ',', ?))"
const participantValues = ({ id }: User) => [id, `,${id},`]

/** Items that are not private, or in which the user takes part. */
export const itemsOpenTo = (user: User): Condition => ({
  text: `(is_private = 0 OR user_id = ? OR ${IS_PARTICIPANT})`,
  values: [user.id, ...participantValues(user)],
})

/** Items of these organisations in which the user takes part. */
export const itemsOfParticipant = (user: User, orgIds: number[]): Condition => ({
  text: `org_id ${IN_LIST} AND ${IS_PARTICIPANT}`,
  values: [JSON.stringify(orgIds), ...participantValues(user)],
})

/**
 * The items of a space: those in which the user takes part, across the whole organisation. With `isTeam` those of everybody
 * in this part of the organisation, if the user may see them.
 */
export function itemsInSpace({ user, org, rights }: Pick<Call, 'user' | 'org' | 'rights'>, isTeam: boolean): Condition {
  if (!isTeam) return itemsOfParticipant(user, wholeOrgIds(org))
  if (!canSeeTeamItems(rights)) refuse('抱歉，无权限查看')
  const { text, values } = itemsOpenTo(user)
  return { text: `org_id ${IN_LIST} AND ${text}`, values: [JSON.stringify(orgIdsWithin(org)), ...values] }
}
