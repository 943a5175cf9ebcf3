import { beforeAll, expect, test } from 'vitest'
import { members, orgs } from '../../organisation/orgs.ts'
import { users } from '../../people/accounts.ts'
import { useServer } from '../../testing.ts'
import { clients, type Project, projects, workers } from '../matters.ts'

const { ask: askAs, signIn } = useServer()
const tokens: Record<string, string> = {}
const ask = (verb: string, path: string, data: Record<string, string> = {}, who = 'chenli') =>
  askAs(verb, path, data, { token: tokens[who] })
const REFUSED = { code: 1, msg: '无权限操作！' }

beforeAll(async () => {
  for (const name of ['chenli', 'luqing', 'qianyun']) tokens[name] = await signIn(name)
})

const lu = () => users.find({ email: 'luqing@example.com' })!.id
const form = () => ({
  pr_name: '',
  pr_type: '313',
  funding: '50,000',
  work_info: JSON.stringify([
    { role_id: 8, uid: [lu()] },
    { role_id: 9, uid: [] },
  ]),
  clcontact_data: '[{"name":"王芳","mobile":"13900000000"},{"name":"","mobile":""}]',
  receive_data: '[{"title":"","r_amount":""},{"title":"合同律师费","r_amount":"20000"}]',
  charge_data: '[{"charge_type":1,"pay_type":1,"contract_amount":20000}]',
})

test('a project is stored with all that its form holds, or nothing of it', async () => {
  const count = () => projects.all({}).length
  const previousCount = count()
  for (const [wrong, msg] of [
    [{ pr_type: '' }, '项目类型必填'],
    [{ funding: '五万' }, '金额必须是数字'],
    [{ clcontact_data: '[{"mobile":"13900000000"}]' }, '姓名不能为空'],
  ] as const)
    expect(await ask('post', 'project', { ...form(), ...wrong })).toMatchObject({ code: 1, msg })
  expect(count()).toBe(previousCount)

  const { data } = await ask('post', 'project', form())
  // Without a name it is called after its type.
  expect((await ask('get', `project/${data.pr_code}`)).data).toMatchObject({
    pr_name: '股权激励',
    funding: '50000.00',
    clcontacts_arr: [{ name: '王芳' }],
  })
  expect((await ask('get', 'charge', { link_type: '2', link_code: data.pr_code })).data).toMatchObject({
    charge_data: [{ contract_amount: '20000' }],
    project_data: { c_amount: '', w_fee: '' },
  })
  // Example data needs the right to add projects.
  expect(await ask('post', 'createDemoData', { action: '2' }, 'qianyun')).toMatchObject(REFUSED)
  // Without the right to file a project, the form is refused too.
  expect(await ask('get', 'firmcase/create', { code: data.pr_code, linktype: '2' }, 'qianyun')).toMatchObject(REFUSED)
})

test('the suggested number of a new client follows the latest one in its organisation', async () => {
  const nextNumber = async () => (await ask('get', 'client/create')).data.num.slice(-4)
  expect(await nextNumber()).toBe('0001')
  const { num } = (await ask('get', 'client/create')).data
  await ask('post', 'client', { name: '有编号的客户', mark: '1', c_num: num.replace('0001', '0041') })
  clients.insert({ name: '其他团队的客户', org_id: 0, c_num: num.replace('0001', '0077') })
  await ask('post', 'client', { name: '编号不是数字的客户', mark: '1', c_num: num.replace('0001', 'VIP') })
  expect(await nextNumber()).toBe('0042')
})

test('a project can be saved unchanged without any right', async () => {
  const project = projects.find({ pr_name: '海川服饰常年法律顾问' })!
  const { pr_data, custom_tag } = (await ask('get', `project/${project.pr_code}/edit`)).data
  const names = 'pr_name pr_type p_num start_time end_time stage_text from_text cl_id funding pr_status mark'
  const fields = Object.fromEntries(names.split(' ').map((name) => [name, String(pr_data[name] ?? '')]))
  const unchangedForm = { ...fields, custom_tag: custom_tag.join(), custom_fields: '{}', assit: '', type: '2' }
  expect(await ask('put', `project/${project.id}`, unchangedForm, 'qianyun')).toMatchObject({ code: 0 })
  expect(projects.get(project.id)).toEqual(project)
  expect(await ask('put', `project/${project.id}`, { ...unchangedForm, mark: '改' }, 'qianyun')).toMatchObject(REFUSED)
})

test('a project of the firm keeps its staff when it is saved from a team’s space', async () => {
  const { id: team } = orgs.find({ type: 2 })!
  const { id: project } = projects.find({ pr_name: '海川服饰常年法律顾问' })!
  const staff = () => workers.all({ type: 2, matter_id: project }).length
  const previousCount = staff()
  const headers = { cookie: `oa_storage_user_org_id=${team}` }
  expect(await askAs('put', `project/${project}`, { assit: '', type: '2' }, { token: tokens.chenli, headers })).toMatchObject({ code: 0 })
  expect(staff()).toBe(previousCount)
})

test('a project that is linked to a client cannot be linked to another one', async () => {
  const [first, second] = clients.all({}, 'ORDER BY id LIMIT 2').map(({ id }) => id) as [number, number]
  const { id } = (await ask('post', 'project', form())).data
  const link = (cl_id: number) => ask('put', `project/${id}`, { cl_id: String(cl_id) })
  const owner = () => (projects.get(id) as Project).cl_id
  expect(await link(first)).toMatchObject({ code: 0 })
  expect(await link(second)).toMatchObject({ code: 1, msg: '该项目已关联其他客户' })
  expect(owner()).toBe(first)
  await link(0)
  expect(owner()).toBe(null)
})

test('a client needs a name, and its industry is shown with the group above it', async () => {
  expect(await ask('post', 'client', { name: ' ', mark: '1' })).toMatchObject({ code: 1, msg: '客户名称不可为空' })
  expect(await ask('post', 'client', { name: '新客户', mark: '1' }, 'qianyun')).toMatchObject(REFUSED)
  const { data } = await ask('post', 'client', { name: '新客户', mark: '2', type: '', degree: '4', industry: '102' })
  expect((await ask('get', `client/${data.code}`)).data).toMatchObject({
    mark_text: '个人',
    industry: '100,102',
    industry_text: '制造业-家具制造',
  })
  expect((await ask('get', 'client', { sdata: '{"keyword":"新客户"}' })).data.total).toBe(1)
})

test('the list of clients names their staff, but not their observers', async () => {
  const chen = users.find({ email: 'chenli@example.com' })!.id
  const work_info = JSON.stringify([10, 27].map((role_id, at) => ({ role_id, uid: [[chen, lu()][at]] })))
  await ask('post', 'client', { name: '有人观察的客户', work_info })
  const { data } = await ask('get', 'client', { sdata: '{"keyword":"有人观察"}' })
  expect(data.data).toMatchObject([{ related_worker: '陈立' }])
})

test.each([
  ['project', { pr_name: '海外架构', pr_type: '301' }, '海外架构'],
  ['client', { name: '远山科技' }, '远山科技'],
])('the user leads a new %s if the request names no staff', async (path, form, keyword) => {
  await ask('post', path, form)
  expect((await ask('get', path, { sdata: JSON.stringify({ keyword }) })).data.data).toMatchObject([{ related_worker: '陈立' }])
})

test('a matter can be linked only within its own organisation, whatever space the user works in', async () => {
  const user_id = lu()
  const personalOrg = orgs.insert({ type: 1, pid: 0, name: '个人空间' })
  members.insert({ org_id: personalOrg.id, user_id, role: 'owner' })
  const personalSession = { token: tokens.luqing, headers: { cookie: `oa_storage_user_org_id=${personalOrg.id}` } }
  const get = async (path: string, data: Record<string, string> = {}) => (await askAs('get', path, data, personalSession)).data
  const ownClient = (await askAs('post', 'client', { name: '自己的客户' }, personalSession)).data
  await askAs('post', 'lawcases', { case_name: '自己的案件', type: '1' }, personalSession)
  const { id, cl_id, pr_code } = projects.find({ pr_name: '禾岸家居供应链合同合规专项' })!

  const clientChoices: { id: number }[] = (await get(`project/${pr_code}/edit`)).client_arr
  expect(clientChoices.map((it) => it.id)).toContain(cl_id)
  expect(clientChoices.map((it) => it.id)).not.toContain(ownClient.id)
  const cases: { case_name: string }[] = (await get('getProjectsLawcase', { linkid: String(id), pageSize: '1000' })).data
  expect(cases.length).toBeGreaterThan(0)
  expect(cases.map((it) => it.case_name)).not.toContain('自己的案件')
  expect((await get('project/create')).client_arr).toMatchObject([{ id: ownClient.id }])
})
