import { beforeAll, describe, expect, test } from 'vitest'
import { files, storeFile } from '../../files/files.ts'
import { members } from '../../organisation/orgs.ts'
import { createUser } from '../../organisation/spaces.ts'
import { users } from '../../people/accounts.ts'
import { startSession } from '../../people/sessions.ts'
import { useServer } from '../../testing.ts'
import { now } from '../../time.ts'
import { logEntries } from '../log/log.ts'
import { type Case, cases, clients, projects, workers } from '../matters.ts'

const { ask: askAs, signIn } = useServer()
const tokens: Record<string, string> = {}
const ask = (verb: string, path: string, data: Record<string, string> = {}, who = 'chenli') =>
  askAs(verb, path, data, { token: tokens[who] })
const findCase = (case_name: string) => cases.find({ case_name })!
const saveCase = (it: Case, data: Record<string, string>, who?: string) => ask('put', `lawcases/${it.id}`, data, who)
const REFUSED = { code: 1, msg: '无权限操作！' }
const today = now().slice(0, 10)

const userId: Record<string, number> = {}
let freightCase: Case
let closedCase: Case
beforeAll(async () => {
  for (const name of ['chenli', 'hexiaoyu', 'qianyun']) {
    tokens[name] = await signIn(name)
    userId[name] = users.find({ email: `${name}@example.com` })!.id
  }
  freightCase = findCase('禾岸家居诉鲲远物流公路货物运输合同纠纷案')
  closedCase = findCase('启衡建设诉博闻食品厂房租赁合同纠纷案')
  for (const { id } of [freightCase, closedCase]) workers.insert({ type: 1, matter_id: id, user_id: userId.hexiaoyu!, role_id: 7 })
})

describe('the base data of a case', () => {
  test('can be saved unchanged without any right', async () => {
    for (const { id, case_code } of [freightCase, closedCase]) {
      const previousCase = cases.get(id)
      const { case_data, custom_fields, custom_tag } = (await ask('get', `lawcases/${case_code}/edit`, {}, 'hexiaoyu')).data
      const names =
        'case_name anyou pr_time stage_text from_text cl_id link_pr suc_amount case_mark process trail anhao la_time cj_time w_fee fee_mark actual_receipt j_time g_time ja_status g_address g_user unit_type unit_name unit_area'
      const form = Object.fromEntries(names.split(' ').map((name) => [name, String(case_data[name] ?? '')]))
      const values = custom_fields.map((field: { id: number }) => [field.id, case_data[field.id] ?? ''])
      const unchangedForm = { ...form, custom_tag: custom_tag.join(), custom_fields: JSON.stringify(Object.fromEntries(values)) }
      for (const who of ['hexiaoyu', 'qianyun']) expect(await saveCase(cases.get(id)!, unchangedForm, who)).toMatchObject({ code: 0 })
      expect(cases.get(id)).toEqual(previousCase)
    }
  })

  test.each<[string, Record<string, string>, object, Partial<Case>]>([
    ['hexiaoyu', { anyou: '保管合同纠纷' }, { code: 0 }, { anyou: '保管合同纠纷' }],
    ['hexiaoyu', { suc_amount: '0.00', case_mark: '已付' }, { code: 0 }, { suc_amount: 0, case_mark: '已付' }],
    ['hexiaoyu', { suc_amount: '' }, { code: 0 }, { suc_amount: null }],
    ['hexiaoyu', { suc_amount: '许多' }, { code: 1, msg: '金额必须是数字' }, {}],
    ['hexiaoyu', { case_name: ' ' }, { code: 1, msg: '案件名称不能为空' }, {}],
    ['hexiaoyu', { j_time: '2026-03-05', anyou: '改' }, REFUSED, {}],
    ['hexiaoyu', { g_time: '2026-03-05' }, REFUSED, {}],
    ['hexiaoyu', { fee_subject: '货款' }, { code: 0 }, { fee_subject: '货款' }],
    ['qianyun', { anyou: '改' }, REFUSED, {}],
    ['qianyun', { fee_subject: '改' }, REFUSED, {}],
    ['qianyun', { case_name: '改' }, REFUSED, {}],
    ['chenli', { ja_status: '0', j_time: '2026-03-05' }, { code: 0 }, { ja_status: 0, j_time: '2026-03-05', g_status: 2 }],
    ['chenli', { g_time: '2026-03-06', g_address: '库房' }, { code: 0 }, { g_time: '2026-03-06', g_address: '库房', g_status: 3 }],
    ['chenli', { g_time: '', j_time: '', ja_status: '' }, { code: 0 }, { g_time: '', j_time: '', ja_status: null, g_status: 1 }],
    ['chenli', { j_time: '', ja_status: '0' }, { code: 0 }, { ja_status: 0, j_time: today, g_status: 2 }],
    ['chenli', { g_address: 'A柜' }, { code: 0 }, { g_address: 'A柜', g_time: today, g_status: 3 }],
    ['chenli', { g_time: '' }, { code: 0 }, { g_time: '', g_status: 2 }],
    ['chenli', { g_address: '' }, { code: 0 }, { g_address: '', g_status: 2 }],
  ])('change only with the right and with valid values: %s, %o', async (who, data, answer, changes) => {
    const previousCase = cases.get(freightCase.id)!
    expect(await saveCase(freightCase, data, who)).toMatchObject(answer)
    const { updated_at: _then, ...previousFields } = previousCase
    expect(cases.get(freightCase.id)).toMatchObject({ ...previousFields, ...changes })
  })

  test('include the firm’s custom fields, which change one by one and are logged', async () => {
    const { custom_fields } = (await ask('get', `lawcases/${freightCase.case_code}`)).data
    const lawyer = custom_fields.find((it: { field_name: string }) => it.field_name === '对方律师').id
    const previousValues = cases.get(freightCase.id)!.custom
    expect(await saveCase(freightCase, { custom_fields: JSON.stringify({ [lawyer]: '严律师', 9999: 'x' }) })).toMatchObject({ code: 0 })
    expect(cases.get(freightCase.id)!.custom).toEqual({ ...previousValues, [lawyer]: '严律师' })
    expect(logEntries.all({ linktype: 1, linkid: freightCase.id }).at(-1)).toMatchObject({ name: '修改了基础信息' })
  })

  test('keep the picture of a custom field until it is replaced', async () => {
    const { custom_fields } = (await ask('get', `lawcases/${freightCase.case_code}`)).data
    const field = custom_fields.find((it: { field_type: string }) => it.field_type === 'IMAGE').id
    const [first, second] = ['a', 'b'].map((name) =>
      storeFile({ file_type: 'pass', is_tem_file: 1, ext: 'png', save_path: `pass/${name}.png` }, Buffer.from(name)),
    )
    const savePicture = (path: string) => saveCase(freightCase, { custom_fields: JSON.stringify({ [field]: path }) })
    const temporaryFlags = () => [first, second].map((it) => files.get(it!.id)?.is_tem_file)
    await savePicture(first!.save_path)
    expect(temporaryFlags()).toEqual([0, 1])
    await savePicture(second!.save_path)
    expect(temporaryFlags()).toEqual([undefined, 0])
  })

  test('cannot be used to close a case if closing needs approval', async () => {
    const setClosingApproval = (to: string) => ask('put', 'orgInfo', { case_done_apply_status: to })
    await setClosingApproval('1')
    expect(await saveCase(freightCase, { j_time: '2026-03-05' })).toMatchObject({ code: 1, msg: '结案需要先申请，请重新打开页面' })
    expect(await saveCase(freightCase, { anyou: '运输合同纠纷' })).toMatchObject({ code: 0 })
    await setClosingApproval('0')
  })
})

describe('cases', () => {
  const linkedIds = async (it: Case, who?: string): Promise<number[]> =>
    (await ask('get', 'getLinkCaseByCasecode', { case_code: it.case_code }, who)).data.map(({ id }: Case) => id)

  test('are linked and unlinked from either side; what cannot be linked changes nothing', async () => {
    const [a, b, c] = ['启衡医疗器械诉星澜科技买卖合同纠纷案', '许静与许峰继承纠纷案', '冯海波与萧涛民间借贷纠纷案'].map(findCase) as [
      Case,
      Case,
      Case,
    ]
    expect(await saveCase(a, { link_cases: `${b.id},0${b.id},${c.id}`, case_name: a.case_name, process: 'first' })).toMatchObject({
      code: 0,
    })
    expect([await linkedIds(a), await linkedIds(b), await linkedIds(c)]).toEqual([[b.id, c.id], [a.id], [a.id]])
    for (const ids of [`${b.id},${a.id}`, `${b.id},99999`]) expect(await saveCase(a, { link_cases: ids })).toMatchObject({ code: 1 })
    expect(await saveCase(a, { link_cases: '' }, 'hexiaoyu')).toMatchObject({ code: 1 })
    expect(await linkedIds(a)).toEqual([b.id, c.id])

    // A user who may open only one of the linked cases sees and changes only that link.
    workers.insert({ type: 1, matter_id: a.id, user_id: userId.hexiaoyu!, role_id: 7 })
    workers.insert({ type: 1, matter_id: b.id, user_id: userId.hexiaoyu!, role_id: 7 })
    expect(await linkedIds(a, 'hexiaoyu')).toEqual([b.id])
    expect(await saveCase(a, { link_cases: '' }, 'hexiaoyu')).toMatchObject({ code: 0 })
    expect([await linkedIds(a), await linkedIds(b)]).toEqual([[c.id], []])

    expect(await ask('post', 'lawcases/batchDelete', { codes: c.case_code })).toMatchObject({ code: 0 })
    expect(await linkedIds(a)).toEqual([])
  })

  test('can be linked only to clients and projects of their organisation that the user may open', async () => {
    const lawcase = findCase('海川服饰诉博闻文化著作权许可使用合同纠纷案')
    const client = clients.find({ name: '杭州禾岸家居有限公司' })!
    const project = projects.find({ pr_name: '禾岸家居供应链合同合规专项' })!
    expect(await saveCase(lawcase, { cl_id: String(client.id) }, 'qianyun')).toMatchObject(REFUSED)
    // The user has all rights on a client in a personal space, but cannot link a firm's case to it.
    const { id: user_id, org_id } = createUser({ real_name: '钱芸' })
    members.insert({ org_id: lawcase.org_id, user_id, role: 'finance' })
    const personalClient = clients.insert({ org_id, user_id, name: '自己的客户', code: 'own' })
    const token = startSession(users.get(user_id)!)
    const answer = await askAs('put', `lawcases/${lawcase.id}`, { cl_id: String(personalClient.id) }, { token })
    expect(answer).toMatchObject({ code: 1, msg: '该客户属于其他组织，不能关联' })
    expect(await saveCase(lawcase, { link_pr: '99999' })).toMatchObject({ code: 1, msg: '项目不存在或无权限查看' })
    expect(await saveCase(lawcase, { cl_id: String(client.id), link_pr: String(project.id) })).toMatchObject({ code: 0 })
    const { data } = await ask('get', `lawcases/${lawcase.case_code}`)
    expect(data).toMatchObject({ link_cl_arr: { cl_name: client.name }, link_pr_arr: { pr_name: project.pr_name } })
    // Another client's page may still offer the case from an older list.
    const otherClient = clients.find({ name: '韩静' })!
    expect(await saveCase(lawcase, { cl_id: String(otherClient.id) })).toMatchObject({ code: 1, msg: '该案件已关联其他客户' })
    expect(await saveCase(lawcase, { cl_id: '0', link_pr: '' })).toMatchObject({ code: 0 })
    expect(cases.get(lawcase.id)).toMatchObject({ cl_id: null, link_pr: null })
  })

  test.each([{ dsr_type: 7 }, { sex: 5 }, { c_type: '' }])('are not created with an invalid party: %o', async (wrong) => {
    const privyc_data = JSON.stringify([{ name: '甲', c_type: 111, ...wrong }])
    expect(await ask('post', 'lawcases', { type: '1', privyc_data })).toMatchObject({ code: 1 })
  })

  test('keep a number that was cut within an emoji, of which SQL reads the rest', async () => {
    const process_data = '[{"process_code":"first","process_text":"一审","anhao":"民初1号\\ud83d"}]'
    const { id } = (await ask('post', 'lawcases', { case_name: '新案件', type: '1', process_data })).data
    expect(cases.get(id)!.search).toContain('民初1号�')
  })

  test('are open when they are created, even with an archive location', async () => {
    const { id } = (await ask('post', 'lawcases', { case_name: '新案件', type: '1', g_address: 'A柜' })).data
    expect(cases.get(id)).toMatchObject({ g_address: 'A柜', g_time: null, g_status: 1 })
  })

  test('list every role with its staff, also an empty one', async () => {
    const lawcase = findCase('海川服饰不服市场监管行政处罚案')
    const { data } = await ask('get', 'worker', { link_type: '1', link_id: lawcase.case_code })
    expect(data).toMatchObject([
      { role_id_text: '案件主办', uid_text: '沈一帆' },
      { role_id_text: '案件协办', uid: [], uid_text: '' },
    ])
  })
})
