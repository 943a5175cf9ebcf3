import { address } from '../../src/container/address.ts'
import { type Call, withMessage } from '../call.ts'
import { logOrgActivity } from '../matters/log/log.ts'
import { type User, users } from '../people/accounts.ts'
import { sendLetterTo } from '../people/letters.ts'
import { refuse } from '../refusal.ts'
import { defineTable, queryRow } from '../storage/db.ts'
import { randomName } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { colleaguesOf } from './colleagues.ts'
import { formerMembers, mainOrgOf, members, type Org, orgs } from './orgs.ts'
import { rightsIn, roleIn } from './spaces.ts'

/** Lets one person join an organisation: the first to use it. */
interface Invitation {
  id: number
  /** Never a department. */
  org_id: number
  /** The department that invites; null for the organisation itself. */
  dept_id: number | null
  token: string
  /** The e-mail address to which it was sent; empty for a link. */
  email: string
  /** The user who invites. */
  user_id: number
  created_at: string
}
export const invitations = defineTable<Invitation>(
  'org_invitations',
  { org_id: 'integer', dept_id: 'integer', token: 'text', email: 'text', user_id: 'integer', created_at: 'text' },
  ['unique token', 'org_id'],
)

const USUAL_MEMBER_LIMIT = 200

function remainingPlaces(org: Org): number {
  const { id, places } = mainOrgOf(org)
  const openInvitations = queryRow<{ count: number }>('SELECT count(*) AS count FROM org_invitations WHERE org_id = ?', [id])!.count
  return Math.max(0, (places ?? USUAL_MEMBER_LIMIT) - colleaguesOf(org).length - openInvitations)
}

const invitingOrgOf = ({ org }: Pick<Call, 'org'>): Org => (org.type === 1 ? refuse('个人空间不能邀请成员') : mainOrgOf(org))

/** The organisation for which the user may invite. New members always join as lawyers: no role above the user's own is given. */
function needInvitingOrg(call: Call): Org {
  call.rights.need('inviteMember')
  return invitingOrgOf(call)
}

const ownInvitation = (call: Call) => invitations.find({ id: Number(call.id), org_id: needInvitingOrg(call).id }) ?? refuse('邀请已失效')

export function listInvitations(call: Call) {
  if (!call.rights.sees('orgMember')) refuse('无权限操作！')
  const sentInvitations = invitations.all({ org_id: invitingOrgOf(call).id }, 'ORDER BY id DESC')
  return {
    invite_limit: remainingPlaces(call.org),
    data: sentInvitations.map(({ id, email, created_at }) => ({ id, email: email ?? '', created_at: created_at.slice(0, 16) })),
  }
}

export function createInvitation(call: Call) {
  const { org, user } = call
  const { id: org_id } = needInvitingOrg(call)
  if (!remainingPlaces(org)) refuse('邀请人数已经到达上限')
  const dept_id = org.pid ? org.id : null
  const { token } = invitations.insert({ org_id, dept_id, token: randomName(), email: '', user_id: user.id, created_at: now() })
  return { token }
}

export function resendInvitation(call: Call) {
  const { email, token, org_id, dept_id } = ownInvitation(call)
  if (!email) refuse('该邀请没有邮箱地址')
  const { real_name, id: inviterid } = call.user
  const { id, name } = orgs.get(dept_id ?? org_id)!
  const page = address('packageOther/team-agree/index', { name: real_name, organize: name, token, inviterid, org_id: id })
  sendLetterTo(email, `${real_name}邀请您加入${name}：${call.site}#/${page}`)
  return withMessage('邀请已重新发送')
}

export function withdrawInvitation(call: Call) {
  invitations.remove({ id: ownInvitation(call).id })
  return withMessage('邀请已撤回')
}

/** Deletes the invitations by a user who leaves, so that none of them leads back. */
export const withdrawInvitationsOf = ({ id }: User, org: Org) => invitations.remove({ org_id: mainOrgOf(org).id, user_id: id })

/** Joins as a lawyer, also in the department that invited, as long as the inviting user still has the right to invite. */
export function joinOrg({ data, user }: Call) {
  const invitation = data.token ? invitations.find({ token: data.token }) : undefined
  const org = invitation && orgs.get(invitation.org_id)
  if (!org || !rightsIn(users.get(invitation.user_id)!, org).may('inviteMember')) refuse('邀请已失效')
  if (roleIn(user, org)) refuse('您已是该组织成员')
  invitations.remove({ id: invitation.id })
  formerMembers.remove({ org_id: org.id, user_id: user.id })
  for (const org_id of [org.id, invitation.dept_id ?? []].flat())
    members.insert({ org_id, user_id: user.id, role: 'lawyer', created_at: now() })
  logOrgActivity({ user, org }, '加入了组织')
  return withMessage('加入成功，可在“切换空间”中选择')
}
