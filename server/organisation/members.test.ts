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
const as = (token: string) => {
  const asking = (verb: string) => (path: string, data?: Record<string, string>) => ask(verb, path, data, { token })
  const get = asking('get')
  const row = async (name: string): Promise<Row> => (await get('member', { keyword: name })).data.data[0]
  return { token, get, post: asking('post'), put: asking('put'), del: asking('delete'), row }
}
const ownSpace = (uid: number) => {
  const { id } = orgs.all({ type: 1 }).find((it) => members.find({ org_id: it.id, user_id: uid }))!
  return { cookie: `oa_storage_user_org_id=${id}` }
}
const person = async (name: string) => as(await signIn(name))
const permits = async ({ get }: ReturnType<typeof as>, action: string) =>
  (await get('user/permission')).data.action.some((it: { front_name: string }) => it.front_name === action)

test('an invitation from a department lets one person into it and the firm, who is told when it is used up', async () => {
  const chen = await person('chenli')
  const su = await person('suwei')
  const client = await person('client')
  const before = (await chen.get('invitations')).data
  const headers = { cookie: `oa_storage_user_org_id=${orgs.find({ name: '诉讼部' })!.id}` }
  const inDepartment = async (verb: string, path: string) => (await ask(verb, path, {}, { token: chen.token, headers })).data
  const { token } = await inDepartment('post', 'invitation')
  expect((await inDepartment('get', 'orgInfo')).members_count).toBe(2)
  expect((await chen.get('invitations')).data.invite_limit).toBe(before.invite_limit - 1)
  expect(await chen.post('member', { token })).toMatchObject({ code: 1, msg: '您已是该组织成员' })
  expect(await su.post('member', { token })).toMatchObject(DONE)
  expect(await chen.row('苏苇')).toMatchObject({ member_role_text: '律师', member_org_text: '诉讼部' })
  expect((await inDepartment('get', 'orgInfo')).members_count).toBe(3)
  for (const spent of [token, '']) expect(await client.post('member', { token: spent })).toMatchObject({ code: 1, msg: '邀请已失效' })
  expect((await chen.get('invitations')).data.data).toHaveLength(before.data.length)
})

test('who joins becomes a lawyer, so only who is one or more invites', async () => {
  const [assistant, ...others] = await Promise.all(['hexiaoyu', 'qianyun', 'chenli', 'zhoumin', 'luqing'].map(person))
  const invites = async ({ post }: ReturnType<typeof as>) => (await post('invitation')).code === 0
  expect([await invites(assistant!), ...(await Promise.all(others.map(invites)))]).toEqual([false, false, true, true, true])
  expect(await Promise.all([assistant!, others[3]!].map((it) => permits(it, 'inviteMember')))).toEqual([false, true])
  expect(await assistant!.get('invitations')).toMatchObject(DONE)

  // An invitation ends when its sender loses the right to invite.
  const chen = others[1]!
  const zhou = others[2]!
  const { token } = (await zhou.post('invitation')).data
  const { member_id, role } = await chen.row('周敏')
  await chen.put('member', { member_id: String(member_id), role_ids: '4' })
  expect(await (await person('client')).post('member', { token })).toMatchObject({ code: 1, msg: '邀请已失效' })
  await chen.put('member', { member_id: String(member_id), role_ids: role })
})

test('a founder runs the new team, and the present space stays', async () => {
  const lu = await person('luqing')
  const mobile = '13800000004'
  const form = { type: '1', name: '湖滨团队', userRequire: '5', mobile }
  const here = users.find({ mobile })!.org_id
  expect(await lu.post('createOrg', { ...form, code: '000' })).toMatchObject(REFUSED)
  await lu.post('sendSms', { type: '1', mobile })
  expect(await lu.post('createOrg', { ...form, name: ' ', code: await codeFor(mobile) })).toMatchObject(REFUSED)
  const { org_id } = (await lu.post('createOrg', { ...form, code: await codeFor(mobile) })).data
  expect(users.find({ mobile })!.org_id).toBe(here)
  await lu.post('user/switchspace', { org_id: String(org_id) })
  const inTeam = await ask('get', 'orgInfo', {}, { token: await signIn('luqing') })
  expect(inTeam.data).toMatchObject({ name: '湖滨团队', members_count: 1, isAdmin: true })
  await lu.post('user/switchspace', { org_id: String(here) })
})

test('several roles count together; the last one, the founder’s and unknown ones stay as they are', async () => {
  const chen = await person('chenli')
  const he = await person('hexiaoyu')
  const { member_id, role } = await chen.row('何晓雨')
  const give = (role_ids: string, to = member_id, by = chen) => by.put('member', { member_id: String(to), role_ids })
  expect(await give(`${role},2`, member_id, he)).toMatchObject(REFUSED)
  expect(await permits(he, 'editMemberRole')).toBe(false)
  expect(await give(`${role},2`)).toMatchObject(DONE)
  expect(await permits(he, 'editMemberRole')).toBe(true)
  expect(await chen.row('何晓雨')).toMatchObject({ member_role_text: '合伙人、助理' })
  for (const wrong of ['', '1', '99']) expect(await give(wrong)).toMatchObject(REFUSED)
  expect(await give('3', (await chen.row('陈立')).member_id, he)).toMatchObject(REFUSED)
  expect(await give(role)).toMatchObject(DONE)
})

test('departments are founded with people who had none, renamed and listed below the firm; who leaves one stays in the firm', async () => {
  const chen = await person('chenli')
  const shen = await person('shenyifan')
  const free: Row[] = (await chen.get('member', { dept_id: '0', page: '1', pageSize: '100' })).data.data
  expect(free.map(({ real_name }) => real_name)).toEqual(expect.arrayContaining(['何晓雨', '钱芸']))
  expect(free.map(({ real_name }) => real_name)).not.toContain('沈一帆')
  const form = { name: '知识产权部', member_uid: String((await chen.row('钱芸')).uid) }
  expect(await shen.post('org', form)).toMatchObject(REFUSED)
  expect(await chen.post('org', { ...form, member_uid: '7' })).toMatchObject(REFUSED)
  expect(await chen.post('org', form)).toMatchObject(DONE)
  const [firm] = (await chen.get('org/tree')).data
  const { id } = firm.children.find((it: { name: string }) => it.name === '知识产权部')
  expect(await chen.put('org', { org_id: String(firm.id), name: 'x' })).toMatchObject(REFUSED)
  expect(await chen.put('org', { org_id: String(id), name: '知产部' })).toMatchObject(DONE)
  const [member] = (await chen.get('member', { org_id: String(id) })).data.data
  expect(member).toMatchObject({ real_name: '钱芸', member_org_text: '知产部' })
  const inDepartment = { token: chen.token, headers: { cookie: `oa_storage_user_org_id=${id}` } }
  expect(await ask('delete', 'member', { member_id: String(member.member_id) }, inDepartment)).toMatchObject(DONE)
  expect(await chen.row('钱芸')).toMatchObject({ member_org_text: firm.name })
})

test('the log tells of the organisation and its matters, by department, person, kind and day', async () => {
  const chen = await person('chenli')
  const log = async (data: Record<string, string>) => (await chen.get('team/log', { pageSize: '10', ...data })).data
  const all = await log({})
  expect((await log({ page: String(all.last_page) })).data).toHaveLength(all.total - 10 * (all.last_page - 1))
  const kinds = await Promise.all(['1', '2', '3'].map(async (linktype) => (await log({ linktype })).total))
  const own = (await log({ pageSize: '1000' })).data.filter(({ action }: { action: { id: number } }) => !action.id)
  expect(own.length).toBeGreaterThan(0)
  expect(kinds.reduce((sum, total) => sum + total)).toBe(all.total - own.length)
  const litigation = orgs.find({ name: '诉讼部' })!
  expect((await log({ org_ids: String(litigation.id) })).total).toBeLessThan(all.total)
  expect((await log({ org_ids: '99999' })).total).toBe(0)
  const { uid } = await chen.row('沈一帆')
  const found = await log({ operator_ids: String(uid), end_time: '2026-01-01' })
  for (const { user_name, time } of found.data) expect([user_name, time < '2026-01-02']).toEqual(['沈一帆', true])
})

test('who is removed loses every phone and every matter, and takes no invitation back in', async () => {
  const chen = await person('chenli')
  const shen = await person('shenyifan')
  const { member_id, uid } = await chen.row('沈一帆')
  const { token } = (await shen.post('invitation')).data
  const matter = cases.get(workers.find({ type: 1, user_id: uid })!.matter_id)!
  expect(await shen.get(`lawcases/${matter.case_code}`)).toMatchObject(DONE)

  // A record for the firm's case belongs to the firm, even if added in a personal space.
  const form = { title: '开庭', type: '1', linkid: String(matter.id), htime: '2099-05-05 09:00' }
  const { rcode } = (await ask('post', 'record', form, { token: shen.token, headers: ownSpace(uid) })).data
  const template = { type: '1', name: '本所流程', stages: '[{"name":"立案"}]', is_team: '1' }
  expect(await shen.post('stagetpl', template)).toMatchObject(DONE)
  const shared = async () => (await chen.get('stagetpl', { type: '1', is_public: '1' })).data.at(-1)
  const { id: shared_id } = await shared()
  const place = { file_type: 'casefile', linktype: 1, linkid: matter.id } as const
  const file = storeFile({ ...place, user_id: uid, ext: 'txt', save_path: 'casefile/own.txt', is_tem_file: 0 }, Buffer.from('x'))

  const notices = async (reader: typeof shen) => {
    const lists = await Promise.all(['1', '2', '3', '4'].map((type) => reader.get('message', { type })))
    return lists.flatMap(({ data }) => data.msg.data.map(({ action }: { action: string }) => action))
  }
  expect(await chen.post('comment', { linktype: '5', linkid: String(matter.id), content: '@沈一帆', atuids: String(uid) })).toMatchObject(
    DONE,
  )
  expect(await notices(shen)).toEqual(expect.arrayContaining([expect.stringContaining('元旦'), expect.stringContaining(matter.case_name)]))

  const remove = (receiver: number | string, leaving = member_id) =>
    chen.del('member', { member_id: String(leaving), audit_receiver: String(receiver) })
  const self = await chen.row('陈立')
  const zhou = await chen.row('周敏')
  for (const wrong of ['', member_id, zhou.id]) expect(await remove(wrong)).toMatchObject(REFUSED)
  expect(await remove(zhou.member_id, self.member_id)).toMatchObject(REFUSED)
  const herself = { member_id: String(zhou.member_id), audit_receiver: String(self.member_id) }
  expect(await (await person('zhoumin')).del('member', herself)).toMatchObject({ code: 1, msg: '不能移出自己' })
  expect(await shen.get('user/me')).toMatchObject(DONE)
  expect(await remove(zhou.member_id)).toMatchObject(DONE)

  expect(await shen.get('user/me')).toMatchObject({ code: 2 })
  const again = await person('shenyifan')
  expect(await again.get(`lawcases/${matter.case_code}`)).toMatchObject(REFUSED)
  expect((await again.get('lawcases/list')).data.total).toBe(0)
  expect(await notices(again)).toEqual([])
  const own = (await again.post('lawcases', { case_name: '自己的案件', type: '1' })).data
  await again.post('caseProcess', { case_id: String(own.id), process_code: 'first', file_ids: String(file.id) })
  expect(files.find({ ...place, linkid: own.id })).toBeUndefined()
  expect(await again.post('member', { token })).toMatchObject({ code: 1, msg: '邀请已失效' })
  expect(await again.put(`record/${rcode}`, { htime: '2099-06-06 09:00' })).toMatchObject(REFUSED)
  expect(await again.put(`stagetpl/${shared_id}`, { ...template, name: '改' })).toMatchObject(REFUSED)
  expect(await shared()).toMatchObject({ name: '本所流程' })
  expect((await chen.get('team/member')).data.find((it: Row) => it.real_name === '沈一帆')).toMatchObject({ uid: 0 })
})
