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
const formerOrgIdsOf = (user: User) => formerMembers.all({ user_id: user.id }).flatMap(({ org_id }) => wholeOrgIds(orgs.get(org_id)!))

/**
 * Condition for the matters on which the user works: those that `orgIds` keep, and those shared by organisations to which the user has never
 * belonged. `roles` limits them to these roles.
 */
export function mattersOfWorker(type: MatterType, user: User, orgIds: number[], roles?: number[]): Condition {
  const asWorker = `id IN (SELECT matter_id FROM workers WHERE type = ? AND user_id = ?${roles ? ` AND role_id ${IN_LIST}` : ''})`
  const inOrgsOrShared = `(org_id ${IN_LIST} OR org_id NOT ${IN_LIST})`
  const workedMatters = {
    text: `(${asWorker} AND ${inOrgsOrShared})`,
    values: [
      type,
      user.id,
      ...(roles ? [JSON.stringify(roles)] : []),
      JSON.stringify(orgIds),
      JSON.stringify([...orgIdsOf(user), ...formerOrgIdsOf(user)]),
    ],
  }
  if (roles) return workedMatters
  return {
    text: `((user_id = ? AND org_id ${IN_LIST}) OR ${workedMatters.text})`,
    values: [user.id, JSON.stringify(orgIds), ...workedMatters.values],
  }
}

/**
 * Condition for the matters of a client of the firm: their client or project has a contact with this account. Only matters that the firm
 * keeps count, because anybody can create such a contact in a personal space.
 */
export function mattersOfContact(type: MatterType, user: User): Condition {
  const { id } = user
  const firmIds = JSON.stringify(members.all({ user_id: id, role: 'client' }).flatMap(({ org_id }) => wholeOrgIds(orgs.get(org_id)!)))
  const linkedByContact = (linktype: MatterType) => `IN (SELECT linkid FROM contacts WHERE client_uid = ? AND linktype = ${linktype})`
  if (type === 1) return { text: `(cl_id ${linkedByContact(3)} AND +org_id ${IN_LIST})`, values: [id, firmIds] }
  if (type === 2)
    return { text: `((cl_id ${linkedByContact(3)} OR id ${linkedByContact(2)}) AND +org_id ${IN_LIST})`, values: [id, id, firmIds] }
  return { text: '0', values: [] }
}

type Requester = Pick<Call, 'user' | 'org' | 'rights'>

/** Ids of the organisation and departments where the user may see all data. Leading a department does not open the whole firm. */
const openOrgIdsOf = ({ user, org, rights }: Requester): number[] =>
  rights.may('viewOrgData') ? orgIdsWithin(org).filter((id) => rightsIn(user, orgs.get(id)!).may('viewOrgData')) : []

/** Condition for the matters of a space: those on which the user works; with `includeAll`, also every matter that the user may see. */
export function mattersInSpace(type: MatterType, requester: Requester, includeAll = false): Condition {
  if (requester.rights.role === 'client') return mattersOfContact(type, requester.user)
  const orgIds = orgIdsWithin(requester.org)
  const openOrgIds = includeAll ? openOrgIdsOf(requester) : []
  const openMatters = inOrgs(openOrgIds)
  if (openOrgIds.length === orgIds.length) return openMatters
  const ownMatters = mattersOfWorker(type, requester.user, orgIds)
  return openOrgIds.length
    ? { text: `(${openMatters.text} OR ${ownMatters.text})`, values: [...openMatters.values, ...ownMatters.values] }
    : ownMatters
}

/** `mattersInSpace` for the records of matters; `column` holds the matter's id. */
export function recordsInSpace(type: MatterType, column: string, requester: Requester, includeAll = false): Condition {
  const { text, values } = mattersInSpace(type, requester, includeAll)
  return { text: `EXISTS (SELECT 1 FROM ${tableNames[type]} WHERE id = ${column} AND ${text})`, values }
}

/** The phone gets the whole list and searches it there, so the limit is above what anybody works on. */
const MAX_CHOICES = 10_000
const queryChoices = (type: MatterType, { text, values }: Condition, limit = MAX_CHOICES) =>
  queryRows<{ id: number; name: string; code: string }>(
    `SELECT id, ${matterKinds[type].nameField} AS name, ${matterKinds[type].codeField} AS code FROM ${tableNames[type]} WHERE ${text} ORDER BY updated_at DESC LIMIT ${limit}`,
    values,
  )
/** The names of the matters on which the user works here, the latest first. */
export const latestMatters = (type: MatterType, call: Requester, limit: number) => queryChoices(type, mattersInSpace(type, call), limit)
/** `mattersInSpace` without the matters that other organisations have shared. */
const ownMattersInSpace = (type: MatterType, requester: Requester, includeAll = false) =>
  allOf(mattersInSpace(type, requester, includeAll), inOrgs(orgIdsWithin(requester.org)))
export const ownMatterChoices = (type: MatterType, call: Requester) => queryChoices(type, ownMattersInSpace(type, call))
/** Matters that `home` and its departments keep: only these can be linked to another matter of `home`. */
export const matterChoicesOf = (home: Org, type: MatterType, { user }: Pick<Requester, 'user'>) =>
  queryChoices(type, ownMattersInSpace(type, requesterAt(home, user)))

/** The user with their role in `home`. Outsiders count as helpers; former members as clients, so that they find nothing. */
const requesterAt = (home: Org, user: User): Requester => ({
  user,
  org: mainOrgOf(home),
  rights: rightsOf(roleIn(user, home) ?? (hasLeft(user, home) ? 'client' : 'helper')),
})
/**
 * Matters that a record's form offers. A stored record sends `org_id` to get those of its own organisation. `for_money` leaves out shared
 * matters. The finance role works on no matter, so it gets all.
 */
export function matterChoicesForForm(type: MatterType, call: Requester & Pick<Call, 'data'>) {
  const recordOrg = orgs.get(readInteger(call.data.org_id))
  const requester = recordOrg ? requesterAt(recordOrg, call.user) : call
  const conditionFor = isOn(call.data.for_money) ? ownMattersInSpace : mattersInSpace
  return queryChoices(type, conditionFor(type, requester, rolesIn(requester.rights.role).includes('finance')))
}

/** Condition for the matters of an organisation that the user can choose. The finance role works on no matter, so it gets all. */
export function selectableMattersIn(home: Org, type: MatterType, user: User): Condition {
  const requester = requesterAt(home, user)
  return mattersInSpace(type, requester, rolesIn(requester.rights.role).includes('finance'))
}

export function countMattersInSpace(type: MatterType, call: Requester): number {
  const { text, values } = mattersInSpace(type, call)
  return queryRow<{ count: number }>(`SELECT count(*) AS count FROM ${tableNames[type]} WHERE ${text}`, values)!.count
}
