import { expect, test } from 'vitest'
import { files, storeFile } from '../../files/files.ts'
import { members } from '../../organisation/orgs.ts'
import { createUser } from '../../organisation/spaces.ts'
import { users } from '../../people/accounts.ts'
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
