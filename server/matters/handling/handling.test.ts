import { expect, test } from 'vitest'
import { files, storeFile } from '../../files/files.ts'
import { formerMembers, members, orgs } from '../../organisation/orgs.ts'
import { createUser } from '../../organisation/spaces.ts'
import { users } from '../../people/accounts.ts'
import { startSession } from '../../people/sessions.ts'
import { useServer } from '../../testing.ts'
import { clients, projects, workers } from '../matters.ts'
import { contacts } from './contacts.ts'
import { contracts } from './contracts.ts'

const { ask, signIn } = useServer()
const idOf = (real_name: string) => users.find({ real_name })!.id
const project = () => projects.find({ pr_name: '禾岸家居供应链合同合规专项' })!

test('only members of the firm, and helpers who have joined already, can be staff of a matter', async () => {
  const { id, pr_code } = project()
  const matterLink = { link_type: '2', link_id: pr_code }
  const token = await signIn('chenli')
  const { data: people } = await ask('get', 'user/getRelatedMembers', matterLink, { token })
  const names = people.map(({ real_name }: { real_name: string }) => real_name)
  expect(names.at(-1)).toBe('苏苇')
  expect(names).not.toContain('林晓峰')

  const [lu, zhou, su, client] = ['陆青', '周敏', '苏苇', '林晓峰'].map(idOf)
  const save = (roles: object[], as = token) => ask('post', 'worker', { ...matterLink, work_info: JSON.stringify(roles) }, { token: as })
  const staff = () => workers.all({ type: 2, matter_id: id }).map(({ role_id, user_id }) => [role_id, user_id])
  await save([{ role_id: 9, uid: [zhou, su] }])
  const rolesWithOutsider = [
    { role_id: 9, uid: [zhou] },
    { role_id: 26, uid: [client] },
  ]
  expect(await save(rolesWithOutsider)).toMatchObject({ code: 1, msg: '办理人员不属于该组织' })
  expect(staff()).toEqual([
    [8, lu],
    [9, zhou],
    [9, su],
  ])
  expect(await save([{ role_id: 8, uid: [] }], await signIn('qianyun'))).toMatchObject({ code: 1 })
  expect(staff()).toHaveLength(3)
})

test('a contact needs a name, and can be linked only to an account of one of the firm’s clients', async () => {
  const token = await signIn('chenli')
  const owner = { pr_id: String(project().id), cl_id: '0' }
  expect(await ask('post', 'clcontact', { ...owner, name: ' ' }, { token })).toMatchObject({ code: 1, msg: '姓名不能为空' })
  const { data: accounts } = await ask(
    'get',
    'user/getRelatedMembers',
    { link_type: '3', link_id: '', contact_client_role: '1' },
    { token },
  )
  expect(accounts.map(({ real_name }: { real_name: string }) => real_name)).toEqual(['林晓峰'])
  const { data } = await ask('post', 'clcontact', { ...owner, name: '林晓峰', sex: '', client_uid: String(accounts[0].uid) }, { token })
  expect(await ask('put', `clcontact/${data.id}`, { client_uid: String(idOf('陆青')) }, { token })).toMatchObject({ code: 1 })
  expect(contacts.get(data.id)).toMatchObject({ linktype: 2, sex: null, client_uid: accounts[0].uid })

  // The project opens to no client of another firm.
  const { id: foreignClientId } = createUser({ real_name: '其他律所的客户' })
  members.insert({ org_id: users.get(idOf('苏苇'))!.org_id, user_id: foreignClientId, role: 'client' })
  expect(await ask('post', 'clcontact', { ...owner, name: '联系人', client_uid: String(foreignClientId) }, { token })).toMatchObject({
    msg: '联系人账号有误',
  })
})

test('somebody registered with the number of a contact becomes a client by it, is told, and remains one as long as a contact has the account', async () => {
  const token = await signIn('chenli')
  const hotel = clients.find({ name: '杭州云帆酒店管理有限公司' })!
  const house = clients.find({ name: '杭州禾岸家居有限公司' })!
  const register = (real_name: string, mobile: string) => createUser({ real_name, mobile, bind_mobile: 1, email: `${mobile}@example.com` })
  const wang = register('王敏之', '13911112222')
  const formerColleague = register('离任律师', '13911113333')
  formerMembers.insert({ org_id: 1, user_id: formerColleague.id })
  const saveContact = async (data: object, id?: number) => {
    const path = id ? `clcontact/${id}` : 'clcontact'
    return ask(id ? 'put' : 'post', path, { ...(!id && { pr_id: '0', cl_id: String(house.id) }), ...data }, { token })
  }
  const choicesFor = async (link_id: string, headers = {}) => {
    const { data } = await ask('get', 'user/getRelatedMembers', { link_type: '3', link_id, contact_client_role: '1' }, { token, headers })
    return data.map(({ real_name }: { real_name: string }) => real_name)
  }

  const { id } = (await saveContact({ name: '王经理', mobile: '139 1111 2222' })).data
  await saveContact({ name: '同一号码', mobile: wang.mobile })
  for (const mobile of [formerColleague.mobile, users.find({ real_name: '陆青' })!.mobile, users.find({ real_name: '苏苇' })!.mobile])
    await saveContact({ name: '不提供', mobile })
  expect(await choicesFor(house.code)).toEqual(['王经理', '林晓峰'])
  for (const code of [hotel.code, '']) expect(await choicesFor(code)).toEqual(['林晓峰'])
  // Assistants may not let others into a matter: a second phone of their own would open all cases of the client.
  workers.insert({ type: 3, matter_id: house.id, user_id: idOf('何晓雨'), role_id: 10 })
  const assistant = { token: await signIn('hexiaoyu') }
  expect(await ask('put', `clcontact/${id}`, { client_uid: String(wang.id) }, assistant)).toMatchObject({ msg: '联系人账号有误' })
  const hotelContact = contacts.find({ linktype: 3, linkid: hotel.id })!
  for (const [contact, account] of [
    [hotelContact.id, wang],
    [id, formerColleague],
  ] as const)
    expect(await saveContact({ client_uid: String(account.id) }, contact)).toMatchObject({ msg: '联系人账号有误' })

  // Anybody can write any number into a personal space, so nobody is offered there.
  const headers = { cookie: `oa_storage_user_org_id=${orgs.find({ type: 1 })!.id}` }
  const clcontact_data = JSON.stringify([{ name: '王经理', mobile: wang.mobile }])
  const { data: ownClient } = await ask('post', 'client', { name: '自己的客户', clcontact_data }, { token, headers })
  expect(await choicesFor(ownClient.code, headers)).toEqual([])

  const session = { token: startSession(wang) }
  const spaces = async () => (await ask('get', 'user/spacelist', {}, session)).data.map(({ name }: { name: string }) => name)
  const countCases = async () => (await ask('get', 'lawcases/list', { sdata: '{"contact_client":1}' }, session)).data.total
  const notices = async () => (await ask('get', 'message', { type: '1' }, session)).data.msg.data.length
  expect([await spaces(), await countCases(), await notices()]).toEqual([['个人空间'], 0, 0])
  await saveContact({ client_uid: String(wang.id) }, id)
  const { data: otherClient } = await ask('post', 'client', { name: '另一个客户' }, { token })
  await saveContact({ cl_id: String(otherClient.id), name: '王敏之', client_uid: String(wang.id) })
  expect([await spaces(), (await countCases()) > 0, await notices()]).toEqual([['个人空间', '明澄律师事务所'], true, 1])

  await ask('post', 'user/switchspace', { org_id: '1' }, session)
  await saveContact({ client_uid: '' }, id)
  expect([await spaces(), await countCases()]).toEqual([['个人空间', '明澄律师事务所'], 0])
  await ask('post', 'client/batchDelete', { codes: otherClient.code }, { token })
  expect([await spaces(), await notices()]).toEqual([['个人空间'], 0])
  expect(await ask('get', 'user/me', {}, session)).toMatchObject({ code: 0 })
})

test('a contract keeps its pictures, and is shown only to users who may open its client', async () => {
  const { id: cl_id } = clients.find({ name: '杭州禾岸家居有限公司' })!
  const token = await signIn('chenli')
  const guest = await signIn('suwei')
  const links = { cl_id: String(cl_id), pr_id: String(project().id) }
  const picture = storeFile(
    { file_type: 'casefile', linktype: 5, linkid: 0, is_tem_file: 1, user_id: idOf('陈立'), ext: 'png' },
    Buffer.from('x'),
  )
  const { data } = await ask('post', 'contract', { ...links, title: '续签合同', file_tem_ids: String(picture.id) }, { token })
  const { code } = contracts.get(data.id)!
  expect((await ask('get', `contract/${code}/edit`, {}, { token })).data).toMatchObject({
    contract_arr: { status_text: '未执行', pr_data: { pr_name: project().pr_name }, file_arr: [{ id: picture.id, is_tem_file: 0 }] },
  })

  const titles = async (as: string) =>
    (await ask('get', 'contract', { pr_id: links.pr_id }, { token: as })).data.data.map(({ title }: { title: string }) => title)
  expect(await titles(token)).toEqual(['续签合同', '供应链合同合规专项服务合同', '常年法律顾问合同'])
  expect(await titles(guest)).toEqual(['供应链合同合规专项服务合同'])
  expect(await ask('put', `contract/${data.id}`, { title: 'x' }, { token: guest })).toMatchObject({ code: 1 })

  await ask('delete', `contract/${data.id}`, {}, { token })
  expect(files.get(picture.id)).toBeUndefined()
})
