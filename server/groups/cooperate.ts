import { cooperate } from '../../src/api/groups/cooperate.ts'
import { matterKinds } from '../../src/domain/matters/matters.ts'
import { type Call, defineRoutes } from '../call.ts'
import { matterOf, registerMatterRecords, rightsOn } from '../matters/access/door.ts'
import { workerRoles } from '../matters/forms/caseKinds.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { type MatterType, matterLabel, matterTables, workers } from '../matters/matters.ts'
import { orgs } from '../organisation/orgs.ts'
import { hasLeft, roleIn as memberRole } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { notify } from '../people/notices.ts'
import { findChoice, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { defineTable } from '../storage/db.ts'
import { randomName } from '../storage/secrets.ts'

interface Invitation {
  id: number
  token: string
  type: MatterType
  matter_id: number
  role_id: number
  user_id: number
  expires: number
}
const invitations = defineTable<Invitation>(
  'cooperations',
  { token: 'text', type: 'integer', matter_id: 'integer', role_id: 'integer', user_id: 'integer', expires: 'integer' },
  ['unique token', 'type, matter_id'],
)
const invitationOf = registerMatterRecords(invitations, 'type', 'matter_id')

const HOUR = 3_600_000
/** 1 seven days, 2 one day, 3 one hour. */
const lifetimes: Record<string, number> = { 1: 7 * 24 * HOUR, 2: 24 * HOUR, 3: HOUR }
const expiryOf = (expire_type: string | undefined) => Date.now() + (findChoice(lifetimes, expire_type ?? '1') ?? refuse('有效期有误'))

const readRole = (type: MatterType, { role }: Call['data']) =>
  workerRoles[type]!.find(({ role_id }) => role_id === readInteger(role))?.role_id ?? refuse('请选择协作人角色')

/** The invitation with this token. It is valid only while its sender may still invite. */
function validInvitation({ data }: Pick<Call, 'data'>): Invitation {
  const invitation = invitations.find({ token: data.token })
  const matter = invitation && matterTables[invitation.type].get(invitation.matter_id)
  if (!matter || !rightsOn(invitation.type, matter, users.get(invitation.user_id)!)?.may('shareCase')) refuse('邀请不存在')
  if (invitation.expires < Date.now()) refuse('邀请已过期')
  return invitation
}

export default defineRoutes(cooperate, {
  buildCooperate(call) {
    const { data, user } = call
    const { type, matter, rights } = matterOf(call)
    rights.need('shareCase')
    const { token, id } = invitations.insert({
      token: randomName(),
      type,
      matter_id: matter.id,
      role_id: readRole(type, data),
      user_id: user.id,
      expires: expiryOf(data.expire_type),
    })
    return { token, cooperation_id: id }
  },
  editCooperate(call) {
    const { data, user } = call
    const { record: invitation, rights } = invitationOf(call, data.cooperation_id ?? '')
    if (invitation.user_id !== user.id) refuse('邀请不存在')
    rights.need('shareCase')
    invitations.update(invitation.id, { role_id: readRole(invitation.type, data), expires: expiryOf(data.expire_type) })
  },
  getCooperateInfo(call) {
    const { type, matter_id, user_id } = validInvitation(call)
    return { invite_name: users.get(user_id)?.real_name, type_text: matterKinds[type].word, name: matterLabel(type, matter_id)!.name }
  },
  joinCooperate(call) {
    const { type, matter_id, role_id, user_id } = validInvitation(call)
    const { user } = call
    const home = orgs.get(matterTables[type].get(matter_id)!.org_id)!
    if (hasLeft(user, home)) refuse('您已退出该组织，无法参与协作')
    if (memberRole(user, home) === 'client') refuse('客户账号不能参与协作')
    if (workers.find({ type, matter_id, user_id: user.id })) refuse('您已参与该协作')
    workers.insert({ type, matter_id, user_id: user.id, role_id })
    logMatterActivity(call, { type, matter: { id: matter_id } }, '加入了协作')
    const { name, code } = matterLabel(type, matter_id)!
    const codes = { 1: { case_code: code, case_name: name }, 2: { pr_code: code, pr_name: name }, 3: { code, name } }[type]
    notify(user_id, {
      category: 1,
      type,
      typet_text: matterKinds[type].word,
      action: `${user.real_name}${call.org.type === 1 ? '' : `（${call.org.name}）`}加入了协作`,
      data: { id: matter_id, ...codes, type_text: matterKinds[type].word, org_id: home.id },
      user_avatar: user.img_path,
    })
  },
})
