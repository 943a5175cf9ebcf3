import { expect, test } from 'vitest'
import { files, storeFile } from '../files/files.ts'
import { cases, workers } from '../matters/matters.ts'
import { users } from '../people/accounts.ts'
import { useServer } from '../testing.ts'
import { members, orgs } from './orgs.ts'

const { ask, signIn, codeFor } = useServer()
const REFUSED = { code: 1 }
const DONE = { code: 0 }

interface Row {
  id: number
  member_id: number
  uid: number
  real_name: string
  role: string
  member_role_text: string
}
const requesterWith = (token: string) => {
  const requestWith = (verb: string) => (path: string, data?: Record<string, string>) => ask(verb, path, data, { token })
  const get = requestWith('get')
  const findMember = async (name: string): Promise<Row> => (await get('member', { keyword: name })).data.data[0]
  return { token, get, post: requestWith('post'), put: requestWith('put'), del: requestWith('delete'), findMember }
}
const personalSpaceHeaders = (uid: number) => {
  const { id } = orgs.all({ type: 1 }).find((it) => members.find({ org_id: it.id, user_id: uid }))!
  return { cookie: `oa_storage_user_org_id=${id}` }
}
const signInAs = async (name: string) => requesterWith(await signIn(name))
const hasPermission = async ({ get }: ReturnType<typeof requesterWith>, action: string) =>
  (await get('user/permission')).data.action.some((it: { front_name: string }) => it.front_name === action)

test('an invitation to a department lets one person join it and the firm', async () => {
  const chen = await signInAs('chenli')
  const su = await signInAs('suwei')
  const client = await signInAs('client')
  const previousInvitations = (await chen.get('invitations')).data
  const headers = { cookie: `oa_storage_user_org_id=${orgs.find({ name: '诉讼部' })!.id}` }
  const requestInDepartment = async (verb: string, path: string) => (await ask(verb, path, {}, { token: chen.token, headers })).data
  const { token } = await requestInDepartment('post', 'invitation')
  expect((await requestInDepartment('get', 'orgInfo')).members_count).toBe(2)
  expect((await chen.get('invitations')).data.invite_limit).toBe(previousInvitations.invite_limit - 1)
  expect(await chen.post('member', { token })).toMatchObject({ code: 1, msg: '您已是该组织成员' })
  expect(await su.post('member', { token })).toMatchObject(DONE)
  expect(await chen.findMember('苏苇')).toMatchObject({ member_role_text: '律师', member_org_text: '诉讼部' })
  expect((await requestInDepartment('get', 'orgInfo')).members_count).toBe(3)
  for (const spent of [token, '']) expect(await client.post('member', { token: spent })).toMatchObject({ code: 1, msg: '邀请已失效' })
  expect((await chen.get('invitations')).data.data).toHaveLength(previousInvitations.data.length)
})

test('only lawyers and higher roles can invite, because new members become lawyers', async () => {
  const [assistant, ...others] = await Promise.all(['hexiaoyu', 'qianyun', 'chenli', 'zhoumin', 'luqing'].map(signInAs))
  const canInvite = async ({ post }: ReturnType<typeof requesterWith>) => (await post('invitation')).code === 0
  expect([await canInvite(assistant!), ...(await Promise.all(others.map(canInvite)))]).toEqual([false, false, true, true, true])
  expect(await Promise.all([assistant!, others[3]!].map((it) => hasPermission(it, 'inviteMember')))).toEqual([false, true])
  expect(await assistant!.get('invitations')).toMatchObject(DONE)

  // An invitation ends when its sender loses the right to invite.
  const chen = others[1]!
  const zhou = others[2]!
  const { token } = (await zhou.post('invitation')).data
  const { member_id, role } = await chen.findMember('周敏')
  await chen.put('member', { member_id: String(member_id), role_ids: '4' })
  expect(await (await signInAs('client')).post('member', { token })).toMatchObject({ code: 1, msg: '邀请已失效' })
  await chen.put('member', { member_id: String(member_id), role_ids: role })
})

test('the founder of a team is its administrator, and stays in the current space', async () => {
  const lu = await signInAs('luqing')
  const mobile = '13800000004'
  const form = { type: '1', name: '湖滨团队', userRequire: '5', mobile }
  const currentOrgId = users.find({ mobile })!.org_id
  expect(await lu.post('createOrg', { ...form, code: '000' })).toMatchObject(REFUSED)
  await lu.post('sendSms', { type: '1', mobile })
  expect(await lu.post('createOrg', { ...form, name: ' ', code: await codeFor(mobile) })).toMatchObject(REFUSED)
  const { org_id } = (await lu.post('createOrg', { ...form, code: await codeFor(mobile) })).data
  expect(users.find({ mobile })!.org_id).toBe(currentOrgId)
  await lu.post('user/switchspace', { org_id: String(org_id) })
  const teamInfo = await ask('get', 'orgInfo', {}, { token: await signIn('luqing') })
  expect(teamInfo.data).toMatchObject({ name: '湖滨团队', members_count: 1, isAdmin: true })
  await lu.post('user/switchspace', { org_id: String(currentOrgId) })
})

test('a client can found a firm from the space in which they see their cases', async () => {
  const client = await signInAs('client')
  const mobile = '13800000070'
  await client.post('sendSms', { type: '2', mobile })
  const form = { type: '2', name: '林氏律师事务所', userRequire: '5', mobile, code: await codeFor(mobile) }
  expect(await client.post('createOrg', form)).toMatchObject(DONE)
})

test('a member has the rights of all their roles, and empty, unknown or founder roles are refused', async () => {
  const chen = await signInAs('chenli')
  const he = await signInAs('hexiaoyu')
  const { member_id, role } = await chen.findMember('何晓雨')
  const assignRoles = (role_ids: string, to = member_id, by = chen) => by.put('member', { member_id: String(to), role_ids })
  expect(await assignRoles(`${role},2`, member_id, he)).toMatchObject(REFUSED)
  expect(await hasPermission(he, 'editMemberRole')).toBe(false)
  expect(await assignRoles(`${role},2`)).toMatchObject(DONE)
  expect(await hasPermission(he, 'editMemberRole')).toBe(true)
  expect(await chen.findMember('何晓雨')).toMatchObject({ member_role_text: '合伙人、助理' })
  for (const wrong of ['', '1', '99']) expect(await assignRoles(wrong)).toMatchObject(REFUSED)
  expect(await assignRoles('3', (await chen.findMember('陈立')).member_id, he)).toMatchObject(REFUSED)
  expect(await assignRoles(role)).toMatchObject(DONE)
})

test('a department can be added and renamed, and a member removed from it stays in the firm', async () => {
  const chen = await signInAs('chenli')
  const shen = await signInAs('shenyifan')
  const withoutDepartment: Row[] = (await chen.get('member', { dept_id: '0', page: '1', pageSize: '100' })).data.data
  expect(withoutDepartment.map(({ real_name }) => real_name)).toEqual(expect.arrayContaining(['何晓雨', '钱芸']))
  expect(withoutDepartment.map(({ real_name }) => real_name)).not.toContain('沈一帆')
  const form = { name: '知识产权部', member_uid: String((await chen.findMember('钱芸')).uid) }
  expect(await shen.post('org', form)).toMatchObject(REFUSED)
  expect(await chen.post('org', { ...form, member_uid: '7' })).toMatchObject(REFUSED)
  expect(await chen.post('org', form)).toMatchObject(DONE)
  const [firm] = (await chen.get('org/tree')).data
  const { id } = firm.children.find((it: { name: string }) => it.name === '知识产权部')
  expect(await chen.put('org', { org_id: String(firm.id), name: 'x' })).toMatchObject(REFUSED)
  expect(await chen.put('org', { org_id: String(id), name: '知产部' })).toMatchObject(DONE)
  const [member] = (await chen.get('member', { org_id: String(id) })).data.data
  expect(member).toMatchObject({ real_name: '钱芸', member_org_text: '知产部' })
  const departmentOptions = { token: chen.token, headers: { cookie: `oa_storage_user_org_id=${id}` } }
  expect(await ask('delete', 'member', { member_id: String(member.member_id) }, departmentOptions)).toMatchObject(DONE)
  expect(await chen.findMember('钱芸')).toMatchObject({ member_org_text: firm.name })
})

test('the log can be filtered by department, person, kind of matter and day', async () => {
  const chen = await signInAs('chenli')
  const readLog = async (data: Record<string, string>) => (await chen.get('team/log', { pageSize: '10', ...data })).data
  const wholeLog = await readLog({})
  expect((await readLog({ page: String(wholeLog.last_page) })).data).toHaveLength(wholeLog.total - 10 * (wholeLog.last_page - 1))
  const kinds = await Promise.all(['1', '2', '3'].map(async (linktype) => (await readLog({ linktype })).total))
  const orgEntries = (await readLog({ pageSize: '1000' })).data.filter(({ action }: { action: { id: number } }) => !action.id)
  expect(orgEntries.length).toBeGreaterThan(0)
  expect(kinds.reduce((sum, total) => sum + total)).toBe(wholeLog.total - orgEntries.length)
  const litigation = orgs.find({ name: '诉讼部' })!
  expect((await readLog({ org_ids: String(litigation.id) })).total).toBeLessThan(wholeLog.total)
  expect((await readLog({ org_ids: '99999' })).total).toBe(0)
  const { uid } = await chen.findMember('沈一帆')
  const filteredLog = await readLog({ operator_ids: String(uid), end_time: '2026-01-01' })
  for (const { user_name, time } of filteredLog.data) expect([user_name, time < '2026-01-02']).toEqual(['沈一帆', true])
})

test('a removed member is signed out everywhere, loses every matter and cannot use old invitations', async () => {
  const chen = await signInAs('chenli')
  const shen = await signInAs('shenyifan')
  const { member_id, uid } = await chen.findMember('沈一帆')
  const { token } = (await shen.post('invitation')).data
  const matter = cases.get(workers.find({ type: 1, user_id: uid })!.matter_id)!
  expect(await shen.get(`lawcases/${matter.case_code}`)).toMatchObject(DONE)

  // A record for the firm's case belongs to the firm, even if added in a personal space.
  const form = { title: '开庭', type: '1', linkid: String(matter.id), htime: '2099-05-05 09:00' }
  const { rcode } = (await ask('post', 'record', form, { token: shen.token, headers: personalSpaceHeaders(uid) })).data
  const template = { type: '1', name: '本所流程', stages: '[{"name":"立案"}]', is_team: '1' }
  expect(await shen.post('stagetpl', template)).toMatchObject(DONE)
  const readSharedTemplate = async () => (await chen.get('stagetpl', { type: '1', is_public: '1' })).data.at(-1)
  const { id: templateId } = await readSharedTemplate()
  const place = { file_type: 'casefile', linktype: 1, linkid: matter.id } as const
  const file = storeFile({ ...place, user_id: uid, ext: 'txt', save_path: 'casefile/own.txt', is_tem_file: 0 }, Buffer.from('x'))

  const noticesOf = async (reader: typeof shen) => {
    const lists = await Promise.all(['1', '2', '3', '4'].map((type) => reader.get('message', { type })))
    return lists.flatMap(({ data }) => data.msg.data.map(({ action }: { action: string }) => action))
  }
  expect(await chen.post('comment', { linktype: '5', linkid: String(matter.id), content: '@沈一帆', atuids: String(uid) })).toMatchObject(
    DONE,
  )
  expect(await noticesOf(shen)).toEqual(
    expect.arrayContaining([expect.stringContaining('元旦'), expect.stringContaining(matter.case_name)]),
  )

  const remove = (receiver: number | string, leavingId = member_id) =>
    chen.del('member', { member_id: String(leavingId), audit_receiver: String(receiver) })
  const chenRow = await chen.findMember('陈立')
  const zhouRow = await chen.findMember('周敏')
  for (const wrong of ['', member_id, zhouRow.id]) expect(await remove(wrong)).toMatchObject(REFUSED)
  expect(await remove(zhouRow.member_id, chenRow.member_id)).toMatchObject(REFUSED)
  const ownRemoval = { member_id: String(zhouRow.member_id), audit_receiver: String(chenRow.member_id) }
  expect(await (await signInAs('zhoumin')).del('member', ownRemoval)).toMatchObject({ code: 1, msg: '不能移出自己' })
  expect(await shen.get('user/me')).toMatchObject(DONE)
  expect(await remove(zhouRow.member_id)).toMatchObject(DONE)

  expect(await shen.get('user/me')).toMatchObject({ code: 2 })
  const formerMember = await signInAs('shenyifan')
  expect(await formerMember.get(`lawcases/${matter.case_code}`)).toMatchObject(REFUSED)
  expect((await formerMember.get('lawcases/list')).data.total).toBe(0)
  expect(await noticesOf(formerMember)).toEqual([])
  const ownCase = (await formerMember.post('lawcases', { case_name: '自己的案件', type: '1' })).data
  await formerMember.post('caseProcess', { case_id: String(ownCase.id), process_code: 'first', file_ids: String(file.id) })
  expect(files.find({ ...place, linkid: ownCase.id })).toBeUndefined()
  expect(await formerMember.post('member', { token })).toMatchObject({ code: 1, msg: '邀请已失效' })
  expect(await formerMember.put(`record/${rcode}`, { htime: '2099-06-06 09:00' })).toMatchObject(REFUSED)
  expect(await formerMember.put(`stagetpl/${templateId}`, { ...template, name: '改' })).toMatchObject(REFUSED)
  expect(await readSharedTemplate()).toMatchObject({ name: '本所流程' })
  expect((await chen.get('team/member')).data.find((it: Row) => it.real_name === '沈一帆')).toMatchObject({ uid: 0 })
})
