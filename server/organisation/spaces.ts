import { type User, users } from '../people/accounts.ts'
import { removeOrgNotices } from '../people/notices.ts'
import { refuse } from '../refusal.ts'
import { queryRow, queryRows } from '../storage/db.ts'
import { now } from '../time.ts'
import { formerMembers, mainOrgOf, members, type Org, orgs, wholeOrgIds } from './orgs.ts'
import { rightsOf } from './rights.ts'

/** The user's role in a space. A department shares the roles of the organisation above it. */
export function roleIn(user: User, org: Org): string | undefined {
  const place = members.find({ org_id: org.pid || org.id, user_id: user.id }) ?? members.find({ org_id: org.id, user_id: user.id })
  return place?.role
}
/** Whether the user works there; clients do not. */
export function isStaff(user: User, org: Org): boolean {
  const role = roleIn(user, org)
  return Boolean(role) && role !== 'client'
}
export const rightsIn = (user: User, org: Org) => rightsOf(roleIn(user, org))

/** The space that a request names, if the user belongs to it, else the current one. */
export function spaceOf(user: User, requestedId: number | undefined): Org {
  const requestedOrg = requestedId ? orgs.get(requestedId) : undefined
  return requestedOrg && roleIn(user, requestedOrg) ? requestedOrg : orgs.get(user.org_id)!
}
export const hasLeft = (user: User, org: Org) => Boolean(formerMembers.find({ org_id: mainOrgOf(org).id, user_id: user.id }))

/** The user's spaces with their departments. Only `currentOrgId`, the space of the phone that asks, is current. */
export function spaceList(user: User, currentOrgId = user.org_id) {
  const ownOrgs = queryRows<Org>(
    'SELECT o.* FROM orgs o JOIN members m ON m.org_id = o.id WHERE m.user_id = ? AND o.pid = 0 ORDER BY o.type, o.id',
    [user.id],
  )
  return ownOrgs.map(({ id, type, name }) => {
    const options = orgs.all({ pid: id }).map((part) => ({ id: part.id, pid: id, name: part.name, iscurrent: part.id === currentOrgId }))
    return { id, type, name, iscurrent: id === currentOrgId, ...(options.length && { options }) }
  })
}

/** One of the user's spaces; any other is refused. */
export function needSpace(user: User, id: number): Org {
  const org = orgs.get(id)
  return org && roleIn(user, org) ? org : refuse('您不属于该组织')
}

const personalSpace = ({ id }: User) =>
  queryRow<{ id: number }>('SELECT o.id FROM orgs o JOIN members m ON m.org_id = o.id WHERE o.type = 1 AND m.user_id = ?', [id])!.id

/** Takes the user out of the organisation and all its departments. */
export function endMembership(user: User, org: Org) {
  const orgIds = wholeOrgIds(org)
  for (const org_id of orgIds) members.remove({ org_id, user_id: user.id })
  removeOrgNotices(user.id, orgIds)
  if (orgIds.includes(user.org_id)) users.update(user.id, { org_id: personalSpace(user) })
}

/** A new account with its personal space. */
export function createUser(record: Partial<User> & { real_name: string }): User {
  const user = users.insert({ active: 0, bind_mobile: 0, bind_wxgz: 0, wxnotify: 0, created_at: now(), ...record })
  const space = orgs.insert({ type: 1, pid: 0, name: '个人空间', created_at: now() })
  members.insert({ org_id: space.id, user_id: user.id, role: 'owner', created_at: now() })
  users.update(user.id, { org_id: space.id })
  return users.get(user.id)!
}
