import { handOverApprovals } from '../approvals/handOver.ts'
import { type Call, withMessage } from '../call.ts'
import { logOrgActivity } from '../matters/log/log.ts'
import { type User, users } from '../people/accounts.ts'
import { endSessionsOf } from '../people/sessions.ts'
import { readIds, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { IN_LIST, queryRows } from '../storage/db.ts'
import { pageOfList } from '../storage/paging.ts'
import { now } from '../time.ts'
import { colleaguesOf } from './colleagues.ts'
import { withdrawInvitationsOf } from './invitations.ts'
import { formerMembers, type Member, mainOrgOf, members, type Org, orgs, wholeOrgIds } from './orgs.ts'
import { type Role, roleNames, rolesIn } from './rights.ts'
import { endMembership, roleIn } from './spaces.ts'

/** The app's numbers for the roles. The founder's role is not offered: it can be neither given nor taken. */
const roleIds: Partial<Record<Role, number>> = { owner: 1, partner: 2, lawyer: 3, assistant: 4, finance: 5 }
const assignableRoles: Role[] = ['partner', 'lawyer', 'assistant', 'finance']
export const roleChoices = ({ data }: Call) =>
  pageOfList(
    assignableRoles.map((role) => ({ id: roleIds[role]!, name: roleNames[role] })),
    data,
  )

const namesOf = (roles: Role[]) => roles.map((role) => roleNames[role]).join('、')

/** Two ids for one member: `id` in lists, `member_id` (id + 100000) in changes. */
const MEMBER_ID_OFFSET = 100_000

const departmentsOf = (org: Org) => orgs.all({ pid: mainOrgOf(org).id })

/** The people who work in the organisation, as rows for all lists of people. */
export function memberRows(org: Org) {
  const places = queryRows<{ user_id: number; org_ids: string }>(
    `SELECT user_id, group_concat(org_id) AS org_ids FROM members WHERE org_id ${IN_LIST} GROUP BY user_id`,
    [JSON.stringify(wholeOrgIds(org))],
  )
  const orgIdsByUser = new Map(places.map(({ user_id, org_ids }) => [user_id, org_ids]))
  const departments = departmentsOf(org)
  return colleaguesOf(org).map(({ id: uid, place_id: id, real_name, mobile, email, img_path, role }) => {
    const roles = rolesIn(role)
    const org_ids = (orgIdsByUser.get(uid) ?? '').split(',').map(Number)
    const ownDepartments = departments.filter((it) => org_ids.includes(it.id))
    return {
      id,
      member_id: MEMBER_ID_OFFSET + id,
      uid,
      real_name,
      mobile,
      email,
      img_path,
      status: 1,
      isAdmin: Number(roles.includes('owner')),
      type: roles.includes('partner') ? 2 : 1,
      role: roles.map((it) => roleIds[it]).join(),
      member_role_text: namesOf(roles),
      member_org_text: (ownDepartments.length ? ownDepartments : [mainOrgOf(org)]).map(({ name }) => name).join('、'),
      org_ids: org_ids.join(),
      dept_ids: ownDepartments.map((it) => it.id),
    }
  })
}

/** Former members, in the same form as `memberRows`. */
export const formerMemberRows = (org: Org) =>
  formerMembers.all({ org_id: mainOrgOf(org).id }).map(({ id, user_id }) => {
    const { real_name, mobile, email, img_path } = users.get(user_id)!
    return { id, uid: 0, real_name, mobile, email, img_path, isAdmin: 0, type: 1, status: 0, dept_ids: [] as number[] }
  })

/** The people of the whole organisation, or with the id of a department those in it. */
export function listMembers({ data, org: currentOrg, user }: Call) {
  const requestedOrgId = readInteger(data.org_id)
  const org = requestedOrgId ? orgs.get(requestedOrgId) : currentOrg
  const role = org && roleIn(user, org)
  if (!org || !role || role === 'client') refuse('您不属于该组织')
  const people = data.ishistory === '1' ? formerMemberRows(org) : memberRows(org)
  const department = data.dept_id ? readInteger(data.dept_id) : undefined
  const matchingPeople = people.filter(
    ({ real_name, dept_ids }) =>
      real_name.includes(data.keyword ?? '') &&
      (!requestedOrgId || !org.pid || dept_ids.includes(requestedOrgId)) &&
      (department === undefined || (department ? dept_ids.includes(department) : !dept_ids.length)),
  )
  // Without `page` and `pageSize` the answer has all of them.
  return pageOfList(matchingPeople, { ...data, pageSize: data.pageSize || (data.page ? '' : '1000') })
}

/** The membership here that a request names. */
function memberWithId({ org }: Pick<Call, 'org'>, id: number): Member {
  const member = members.get(id)
  return member?.org_id === mainOrgOf(org).id && member.role !== 'client' ? member : refuse('该成员不属于本组织')
}
export const memberByNumber = (call: Pick<Call, 'org'>, memberNumber: string | undefined) =>
  memberWithId(call, readInteger(memberNumber) - MEMBER_ID_OFFSET)
export const memberByListId = (call: Pick<Call, 'org'>, id: string) => memberWithId(call, readInteger(id))

const nameOf = ({ user_id }: Member) => users.get(user_id)!.real_name

function saveRoles(call: Call, member: Member, roles: Role[]) {
  call.rights.need('editMemberRole')
  if (rolesIn(member.role).includes('owner')) refuse('创建人的角色不能更改')
  if (!roles.length) refuse('用户必须存在一个角色')
  const role = assignableRoles.filter((it) => roles.includes(it)).join()
  if (role === member.role) return
  members.update(member.id, { role })
  logOrgActivity(call, `将${nameOf(member)}的角色改为${namesOf(rolesIn(role))}`)
}

export function changeRoles(call: Call) {
  const roles = readIds(call.data.role_ids).map((id) => assignableRoles.find((role) => roleIds[role] === id) ?? refuse('角色不存在'))
  saveRoles(call, memberByNumber(call, call.data.member_id), roles)
  return withMessage('操作成功')
}

/** Older pages know two levels: 2 gives the partner's role, 1 takes it away. */
export function saveLevel(call: Call, member: Member, level: string | undefined) {
  const otherRoles = rolesIn(member.role).filter((role) => role !== 'partner')
  const type = readInteger(level, { from: 1, to: 2 })
  saveRoles(call, member, type === 2 ? ['partner', ...otherRoles] : otherRoles.length ? otherRoles : ['lawyer'])
}

export function memberForm(call: Call) {
  const member = memberByNumber(call, call.id)
  const { birthday, sex, card_num, card_years } = users.get(member.user_id)!
  const { dept_ids, ...row } = memberRows(call.org).find(({ id }) => id === member.id)!
  return {
    ...row,
    birthday,
    sex,
    card_num,
    card_years,
    job: member.job ?? '',
    dept_id: dept_ids[0] ?? 0,
    team_name: mainOrgOf(call.org).name,
  }
}

export function saveMember(call: Call) {
  const { data, org, rights } = call
  rights.need('editMemberRole')
  const member = memberByNumber(call, call.id)
  if (data.type && !rolesIn(member.role).includes('owner')) saveLevel(call, member, data.type)
  if (data.job !== undefined) members.update(member.id, { job: data.job.trim().slice(0, 50) })
  if (data.dept_id !== undefined) moveToDepartment(org, member, readInteger(data.dept_id))
  return withMessage('保存成功')
}

function moveToDepartment(org: Org, { user_id, role }: Member, department: number) {
  const departments = departmentsOf(org).map(({ id }) => id)
  if (department && !departments.includes(department)) refuse('部门不存在')
  const previousDepartments = departments.filter((org_id) => members.find({ org_id, user_id }))
  if ((previousDepartments[0] ?? 0) === department) return
  for (const org_id of previousDepartments) members.remove({ org_id, user_id })
  if (department) members.insert({ org_id: department, user_id, role, created_at: now() })
}

/** The user who takes over the approvals: in a firm the chosen member, in a team the user who removes the other. */
function successorOf(call: Call, leavingMember: Member): User {
  if (mainOrgOf(call.org).type !== 3) return call.user
  if (!call.data.audit_receiver) refuse('请选择流程移交人')
  const { id, user_id } = memberByNumber(call, call.data.audit_receiver)
  return id === leavingMember.id ? refuse('不能移交给被移出的成员') : users.get(user_id)!
}

/** Removes a member from the organisation and all its departments, and signs them out on every phone. */
function removeFromOrg(org: Org, leavingUser: User, successor: User) {
  handOverApprovals(org, leavingUser, successor)
  endMembership(leavingUser, org)
  formerMembers.insert({ org_id: org.id, user_id: leavingUser.id, left_at: now() })
  withdrawInvitationsOf(leavingUser, org)
  endSessionsOf(leavingUser)
}

/** Removes a member from the present space; who leaves a department stays in the firm. */
export function removeMember(call: Call, member: Member) {
  const { org, user, rights } = call
  rights.need('editMemberRole')
  if (rolesIn(member.role).includes('owner')) refuse('不能移出创建人')
  if (member.user_id === user.id) refuse('不能移出自己')
  const leavingUser = users.get(member.user_id)!
  if (!org.pid) removeFromOrg(org, leavingUser, successorOf(call, member))
  else if (!members.remove({ org_id: org.id, user_id: leavingUser.id })) refuse(`该成员不属于${org.name}`)
  logOrgActivity(call, `将${leavingUser.real_name}移出了${org.name}`)
  return withMessage('删除成功')
}
