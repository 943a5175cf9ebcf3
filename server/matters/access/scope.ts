import { matterKinds } from '../../../src/domain/matters/matters.ts'
import type { Call } from '../../call.ts'
import { formerMembers, mainOrgOf, members, type Org, orgIdsWithin, orgs, wholeOrgIds } from '../../organisation/orgs.ts'
import { rightsOf, rolesIn } from '../../organisation/rights.ts'
import { hasLeft, rightsIn, roleIn } from '../../organisation/spaces.ts'
import type { User } from '../../people/accounts.ts'
import { isOn, readInteger } from '../../readers.ts'
import { allOf, type Condition, IN_LIST, inOrgs, queryRow, queryRows } from '../../storage/db.ts'
import { type MatterType, tableNames } from '../matters.ts'

/** Ids of the organisations in which the user is a member, with all their departments. */
export const orgIdsOf = (user: User) => members.all({ user_id: user.id }).flatMap(({ org_id }) => wholeOrgIds(orgs.get(org_id)!))
const formerPlacesOf = (user: User) => formerMembers.all({ user_id: user.id }).flatMap(({ org_id }) => wholeOrgIds(orgs.get(org_id)!))

/**
 * Condition for the matters on which the user works: those that `here` keeps, and those shared by organisations to which the user has never
 * belonged. `roles` limits them to these roles.
 */
export function mattersOfWorker(type: MatterType, user: User, here: number[], roles?: number[]): Condition {
  const staffed = `id IN (SELECT matter_id FROM workers WHERE type = ? AND user_id = ?${roles ? ` AND role_id ${IN_LIST}` : ''})`
  const place = `(org_id ${IN_LIST} OR org_id NOT ${IN_LIST})`
  const working = {
    text: `(${staffed} AND ${place})`,
    values: [
      type,
      user.id,
      ...(roles ? [JSON.stringify(roles)] : []),
      JSON.stringify(here),
      JSON.stringify([...orgIdsOf(user), ...formerPlacesOf(user)]),
    ],
  }
  if (roles) return working
  return { text: `((user_id = ? AND org_id ${IN_LIST}) OR ${working.text})`, values: [user.id, JSON.stringify(here), ...working.values] }
}

/**
 * Condition for the matters of a client of the firm: their client or project has a contact with this account. Only matters that the firm
 * keeps count, because anybody can create such a contact in a personal space.
 */
export function mattersOfContact(type: MatterType, user: User): Condition {
  const { id } = user
  const firms = JSON.stringify(members.all({ user_id: id, role: 'client' }).flatMap(({ org_id }) => wholeOrgIds(orgs.get(org_id)!)))
  const linked = (linktype: MatterType) => `IN (SELECT linkid FROM contacts WHERE client_uid = ? AND linktype = ${linktype})`
  if (type === 1) return { text: `(cl_id ${linked(3)} AND +org_id ${IN_LIST})`, values: [id, firms] }
  if (type === 2) return { text: `((cl_id ${linked(3)} OR id ${linked(2)}) AND +org_id ${IN_LIST})`, values: [id, id, firms] }
  return { text: '0', values: [] }
}

type Requester = Pick<Call, 'user' | 'org' | 'rights'>

/** Ids of the organisation and departments where the user may see all data. Leading a department does not open the whole firm. */
const openWhole = ({ user, org, rights }: Requester): number[] =>
  rights.may('viewOrgData') ? orgIdsWithin(org).filter((id) => rightsIn(user, orgs.get(id)!).may('viewOrgData')) : []

/** Condition for the matters of a space: those on which the user works; with `all`, also every matter that the user may see. */
export function mattersInSpace(type: MatterType, asker: Requester, all = false): Condition {
  if (asker.rights.role === 'client') return mattersOfContact(type, asker.user)
  const here = orgIdsWithin(asker.org)
  const whole = all ? openWhole(asker) : []
  const open = inOrgs(whole)
  if (whole.length === here.length) return open
  const own = mattersOfWorker(type, asker.user, here)
  return whole.length ? { text: `(${open.text} OR ${own.text})`, values: [...open.values, ...own.values] } : own
}

/** `mattersInSpace` for the records of matters; `column` holds the matter's id. */
export function recordsInSpace(type: MatterType, column: string, asker: Requester, all = false): Condition {
  const { text, values } = mattersInSpace(type, asker, all)
  return { text: `EXISTS (SELECT 1 FROM ${tableNames[type]} WHERE id = ${column} AND ${text})`, values }
}

/** The phone gets the whole list and searches it there, so the limit is above what anybody works on. */
const MOST = 10_000
const names = (type: MatterType, { text, values }: Condition) =>
  queryRows<{ id: number; name: string; code: string }>(
    `SELECT id, ${matterKinds[type].nameField} AS name, ${matterKinds[type].codeField} AS code FROM ${tableNames[type]} WHERE ${text} ORDER BY updated_at DESC LIMIT ${MOST}`,
    values,
  )
/** The names of the matters on which the user works here, to choose from. */
export const matterChoices = (type: MatterType, call: Requester) => names(type, mattersInSpace(type, call))
/** `mattersInSpace` without the matters that other organisations have shared. */
const keptHere = (type: MatterType, asker: Requester, all = false) =>
  allOf(mattersInSpace(type, asker, all), inOrgs(orgIdsWithin(asker.org)))
export const ownMatterChoices = (type: MatterType, call: Requester) => names(type, keptHere(type, call))
/** Matters that `home` and its departments keep: only these can be linked to another matter of `home`. */
export const matterChoicesOf = (home: Org, type: MatterType, { user }: Pick<Requester, 'user'>) =>
  names(type, keptHere(type, askerAt(home, user)))

/** The user with their role in `home`. Outsiders count as helpers; former members as clients, so that they find nothing. */
const askerAt = (home: Org, user: User): Requester => ({
  user,
  org: mainOrgOf(home),
  rights: rightsOf(roleIn(user, home) ?? (hasLeft(user, home) ? 'client' : 'helper')),
})
/**
 * Matters that a record's form offers. A stored record sends `org_id` to get those of its own organisation. `for_money` leaves out shared
 * matters. The finance role works on no matter, so it gets all.
 */
export function offeredMatters(type: MatterType, call: Requester & Pick<Call, 'data'>) {
  const keeper = orgs.get(readInteger(call.data.org_id))
  const asker = keeper ? askerAt(keeper, call.user) : call
  const offer = isOn(call.data.for_money) ? keptHere : mattersInSpace
  return names(type, offer(type, asker, rolesIn(asker.rights.role).includes('finance')))
}

/** Condition for the matters of an organisation that the user can choose. The finance role works on no matter, so it gets all. */
export function offeredIn(home: Org, type: MatterType, user: User): Condition {
  const asker = askerAt(home, user)
  return mattersInSpace(type, asker, rolesIn(asker.rights.role).includes('finance'))
}

export function countHere(type: MatterType, call: Requester): number {
  const { text, values } = mattersInSpace(type, call)
  return queryRow<{ count: number }>(`SELECT count(*) AS count FROM ${tableNames[type]} WHERE ${text}`, values)!.count
}
