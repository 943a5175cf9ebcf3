import { handOverApprovals } from '../approvals/handOver.ts'
import { type Call, withMessage } from '../call.ts'
import { logOrgActivity } from '../matters/log/log.ts'
import { type User, users } from '../people/accounts.ts'
import { forgetNotices } from '../people/notices.ts'
import { endSessionsOf } from '../people/sessions.ts'
import { readIds, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { IN_LIST, queryRow, queryRows } from '../storage/db.ts'
import { pageOfList } from '../storage/paging.ts'
import { now } from '../time.ts'
import { colleaguesOf } from './colleagues.ts'
import { withdrawInvitationsOf } from './invitations.ts'
import { formerMembers, type Member, mainOrgOf, members, type Org, orgs, wholeOrgIds } from './orgs.ts'
import { type Role, roleNames, rolesIn } from './rights.ts'
import { roleIn } from './spaces.ts'

/** The app's numbers for the roles. The founder's role is not offered: it can be neither given nor taken. */
const roleIds: Partial<Record<Role, number>> = { owner: 1, partner: 2, lawyer: 3, assistant: 4, finance: 5 }
const offered: Role[] = ['partner', 'lawyer', 'assistant', 'finance']
export const roleChoices = ({ data }: Call) =>
  pageOfList(
    offered.map((role) => ({ id: roleIds[role]!, name: roleNames[role] })),
    data,
  )

const namesOf = (roles: Role[]) => roles.map((role) => roleNames[role]).join('、')

/** Two ids for one member: `id` in lists, `member_id` (id + 100000) in changes. */
const FIRST = 100_000

const departmentsOf = (org: Org) => orgs.all({ pid: mainOrgOf(org).id })

/** The people who work in the organisation, as rows for all lists of people. */
export function peopleOf(org: Org) {
  const places = queryRows<{ user_id: number; org_ids: string }>(
    `SELECT user_id, group_concat(org_id) AS org_ids FROM members WHERE org_id ${IN_LIST} GROUP BY user_id`,
    [JSON.stringify(wholeOrgIds(org))],
  )
  const placesOf = new Map(places.map(({ user_id, org_ids }) => [user_id, org_ids]))
  const departments = departmentsOf(org)
  return colleaguesOf(org).map(({ id: uid, place_id: id, real_name, mobile, email, img_path, role }) => {
    const roles = rolesIn(role)
    const org_ids = (placesOf.get(uid) ?? '').split(',').map(Number)
    const parts = departments.filter((it) => org_ids.includes(it.id))
    return {
      id,
      member_id: FIRST + id,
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
      member_org_text: (parts.length ? parts : [mainOrgOf(org)]).map(({ name }) => name).join('、'),
      org_ids: org_ids.join(),
      dept_ids: parts.map((it) => it.id),
    }
  })
}

/** Former members, in the same form as `peopleOf`. */
export const formerPeopleOf = (org: Org) =>
  formerMembers.all({ org_id: mainOrgOf(org).id }).map(({ id, user_id }) => {
    const { real_name, mobile, email, img_path } = users.get(user_id)!
    return { id, uid: 0, real_name, mobile, email, img_path, isAdmin: 0, type: 1, status: 0, dept_ids: [] as number[] }
  })

/** The people of the whole organisation, or with the id of a department those in it. */
export function listMembers({ data, org: here, user }: Call) {
  const wanted = readInteger(data.org_id)
  const org = wanted ? orgs.get(wanted) : here
  const role = org && roleIn(user, org)
  if (!org || !role || role === 'client') refuse('您不属于该组织')
  const people = data.ishistory === '1' ? formerPeopleOf(org) : peopleOf(org)
  const department = data.dept_id ? readInteger(data.dept_id) : undefined
  const found = people.filter(
    ({ real_name, dept_ids }) =>
      real_name.includes(data.keyword ?? '') &&
      (!wanted || !org.pid || dept_ids.includes(wanted)) &&
      (department === undefined || (department ? dept_ids.includes(department) : !dept_ids.length)),
  )
  // Without `page` and `pageSize` the answer has all of them.
  return pageOfList(found, { ...data, pageSize: data.pageSize || (data.page ? '' : '1000') })
}

/** The membership here that a request names. */
function memberOf({ org }: Pick<Call, 'org'>, id: number): Member {
  const place = members.get(id)
  return place?.org_id === mainOrgOf(org).id && place.role !== 'client' ? place : refuse('该成员不属于本组织')
}
export const numbered = (call: Pick<Call, 'org'>, number: string | undefined) => memberOf(call, readInteger(number) - FIRST)
export const ticked = (call: Pick<Call, 'org'>, id: string) => memberOf(call, readInteger(id))

const nameOf = ({ user_id }: Member) => users.get(user_id)!.real_name

function giveRoles(call: Call, place: Member, roles: Role[]) {
  call.rights.need('editMemberRole')
  if (rolesIn(place.role).includes('owner')) refuse('创建人的角色不能更改')
  if (!roles.length) refuse('用户必须存在一个角色')
  const role = offered.filter((it) => roles.includes(it)).join()
  if (role === place.role) return
  members.update(place.id, { role })
  logOrgActivity(call, `将${nameOf(place)}的角色改为${namesOf(rolesIn(role))}`)
}

export function changeRoles(call: Call) {
  const roles = readIds(call.data.role_ids).map((id) => offered.find((role) => roleIds[role] === id) ?? refuse('角色不存在'))
  giveRoles(call, numbered(call, call.data.member_id), roles)
  return withMessage('操作成功')
}

/** Older pages know two levels: 2 gives the partner's role, 1 takes it away. */
export function giveLevel(call: Call, place: Member, level: string | undefined) {
  const others = rolesIn(place.role).filter((role) => role !== 'partner')
  const type = readInteger(level, { from: 1, to: 2 })
  giveRoles(call, place, type === 2 ? ['partner', ...others] : others.length ? others : ['lawyer'])
}

export function memberForm(call: Call) {
  const place = numbered(call, call.id)
  const { birthday, sex, card_num, card_years } = users.get(place.user_id)!
  const { dept_ids, ...shown } = peopleOf(call.org).find(({ id }) => id === place.id)!
  return {
    ...shown,
    birthday,
    sex,
    card_num,
    card_years,
    job: place.job ?? '',
    dept_id: dept_ids[0] ?? 0,
    team_name: mainOrgOf(call.org).name,
  }
}

export function saveMember(call: Call) {
  const { data, org, rights } = call
  rights.need('editMemberRole')
  const place = numbered(call, call.id)
  if (data.type && !rolesIn(place.role).includes('owner')) giveLevel(call, place, data.type)
  if (data.job !== undefined) members.update(place.id, { job: data.job.trim().slice(0, 50) })
  if (data.dept_id !== undefined) moveTo(org, place, readInteger(data.dept_id))
  return withMessage('保存成功')
}

function moveTo(org: Org, { user_id, role }: Member, department: number) {
  const departments = departmentsOf(org).map(({ id }) => id)
  if (department && !departments.includes(department)) refuse('部门不存在')
  const former = departments.filter((org_id) => members.find({ org_id, user_id }))
  if ((former[0] ?? 0) === department) return
  for (const org_id of former) members.remove({ org_id, user_id })
  if (department) members.insert({ org_id: department, user_id, role, created_at: now() })
}

/** The user who takes over the approvals: in a firm the chosen member, in a team the user who removes the other. */
function successorIn(call: Call, leaving: Member): User {
  if (mainOrgOf(call.org).type !== 3) return call.user
  if (!call.data.audit_receiver) refuse('请选择流程移交人')
  const { id, user_id } = numbered(call, call.data.audit_receiver)
  return id === leaving.id ? refuse('不能移交给被移出的成员') : users.get(user_id)!
}

/** Removes a member from the organisation and all its departments, and signs them out on every phone. */
function dismiss(org: Org, leaving: User, successor: User) {
  handOverApprovals(org, leaving, successor)
  const parts = wholeOrgIds(org)
  for (const org_id of parts) members.remove({ org_id, user_id: leaving.id })
  formerMembers.insert({ org_id: org.id, user_id: leaving.id, left_at: now() })
  withdrawInvitationsOf(leaving, org)
  forgetNotices(leaving.id, parts)
  if (parts.includes(leaving.org_id)) users.update(leaving.id, { org_id: personalSpace(leaving) })
  endSessionsOf(leaving)
}

/** Removes a member from the present space; who leaves a department stays in the firm. */
export function removeMember(call: Call, place: Member) {
  const { org, user, rights } = call
  rights.need('editMemberRole')
  if (rolesIn(place.role).includes('owner')) refuse('不能移出创建人')
  if (place.user_id === user.id) refuse('不能移出自己')
  const leaving = users.get(place.user_id)!
  if (!org.pid) dismiss(org, leaving, successorIn(call, place))
  else if (!members.remove({ org_id: org.id, user_id: leaving.id })) refuse(`该成员不属于${org.name}`)
  logOrgActivity(call, `将${leaving.real_name}移出了${org.name}`)
  return withMessage('删除成功')
}

const personalSpace = ({ id }: User) =>
  queryRow<{ id: number }>('SELECT o.id FROM orgs o JOIN members m ON m.org_id = o.id WHERE o.type = 1 AND m.user_id = ?', [id])!.id
