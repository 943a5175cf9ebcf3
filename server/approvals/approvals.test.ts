import { beforeAll, describe, expect, test } from 'vitest'
import { files } from '../files/files.ts'
import { logEntries } from '../matters/log/log.ts'
import { cases, clients, projects, workers } from '../matters/matters.ts'
import { expenses } from '../money/expenses.ts'
import { addReceivable, instalments, receivables } from '../money/receivables.ts'
import { orgs } from '../organisation/orgs.ts'
import { spaceList } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { messages } from '../people/notices.ts'
import { runInTransaction } from '../storage/db.ts'
import { useServer } from '../testing.ts'
import { now } from '../time.ts'
import { approvalSettingsOf, saveApprovalSettings } from './caseRequests.ts'
import { filedParties, partiesOfMatter } from './filings.ts'
import { requests, steps } from './requests.ts'
import { rules } from './rules.ts'

const { ask, signIn } = useServer()
const tokens: Record<string, string> = {}
beforeAll(async () => {
  for (const name of ['chenli', 'zhoumin', 'shenyifan', 'luqing']) tokens[name] = await signIn(name)
})
const idOf = (name: string) => users.find({ email: `${name}@example.com` })!.id
const firm = () => orgs.find({ type: 3 })!

/** Levels as "zhoumin,shenyifan:2" with the names and how many of them must agree. */
function createRule(...levels: string[]) {
  const process = levels.map((level) => {
    const [names = '', limit] = level.split(':')
    return { auditor: names.split(',').map(idOf).join(), passLimit: Number(limit ?? 1) }
  })
  return rules.insert({ org_id: firm().id, name: '测试流程', remark: '', process, stopped: 0 }).id
}
const seal = { title: '合同用印', num: '2', type: '1', linktype: '0' }
async function requestSeal(rule_id: number, status = '1') {
  const { code } = (await ask('post', 'firmstamp', { ...seal, rule_id: String(rule_id), status }, { token: tokens.luqing })).data
  return requests.find({ code })!
}
const resultsOf = (request_id: number) => steps.all({ request_id }).map(({ result }) => result)
const decide = (request_id: number, name: string, result: 2 | -1) => {
  const step = steps.all({ request_id, lawyer_id: idOf(name) }).at(-1)
  return ask('put', `firmapproval/${step?.id}`, { result: String(result) }, { token: tokens[name] })
}

test.each<[string, rule: string[], decisions: [name: string, result: 2 | -1][], status: number, results: number[]]>([
  [
    'two of three agree',
    ['chenli,zhoumin,shenyifan:2', 'luqing'],
    [
      ['chenli', 2],
      ['zhoumin', 2],
    ],
    1,
    [2, 2, 0, 1],
  ],
  [
    'one agrees, one does not',
    ['chenli,zhoumin,shenyifan:2', 'luqing'],
    [
      ['chenli', 2],
      ['zhoumin', -1],
    ],
    1,
    [2, -1, 1],
  ],
  [
    'two do not',
    ['chenli,zhoumin,shenyifan:2', 'luqing'],
    [
      ['chenli', -1],
      ['zhoumin', -1],
    ],
    -1,
    [-1, -1, 0],
  ],
  ['one of two does not', ['chenli,zhoumin:2'], [['chenli', -1]], -1, [-1, 0]],
  [
    'the last level agrees',
    ['chenli', 'zhoumin'],
    [
      ['chenli', 2],
      ['zhoumin', 2],
    ],
    2,
    [2, 2],
  ],
])('a level is decided as soon as the other approvers cannot change the result: %s', async (_, rule, decisions, status, expected) => {
  const { id } = await requestSeal(createRule(...rule))
  for (const [name, result] of decisions) expect((await decide(id, name, result)).code).toBe(0)
  expect(requests.get(id)!.status).toBe(status)
  expect(resultsOf(id)).toEqual(expected)
})

test('a second decision is refused once the level is decided', async () => {
  const { id } = await requestSeal(createRule('chenli,zhoumin'))
  expect((await decide(id, 'chenli', 2)).code).toBe(0)
  expect(await decide(id, 'zhoumin', -1)).toMatchObject({ code: 1, msg: '该审批已处理' })
  expect(requests.get(id)!.status).toBe(2)
})

test('a request can be withdrawn and submitted again until it is decided', async () => {
  const request = await requestSeal(createRule('chenli'), '0')
  const sendForm = (status: string, form = {}) => ask('put', `firmstamp/${request.id}`, { ...form, status }, { token: tokens.luqing })
  const status = () => requests.get(request.id)!.status
  expect([request.status, resultsOf(request.id)]).toEqual([0, []])
  expect(await sendForm('1', { linktype: '2', linkid: '0' })).toMatchObject({ code: 1, msg: '请选择关联' })
  await sendForm('1')
  await sendForm('0')
  expect([status(), resultsOf(request.id)]).toEqual([0, []])
  await sendForm('1')
  const decidedOn = async () => (await ask('get', 'firmapply', { page: '1' }, { token: tokens.luqing })).data.data[0].updated_at
  expect(await decidedOn()).toBe('')
  await decide(request.id, 'chenli', -1)
  expect(await decidedOn()).not.toBe('')
  expect([(await sendForm('1')).code, status()]).toEqual([1, -1])
})

test('approvers are told who submitted a request, also when a colleague has changed it', async () => {
  const invoice = requests.find({ kind: 3, status: 2, org_id: firm().id })!
  requests.update(invoice.id, { rule_id: createRule('zhoumin') })
  await ask('put', `firmbill/${invoice.id}`, { mark: '改过的备注' }, { token: await signIn('qianyun') })
  const { action } = messages.all({ user_id: idOf('zhoumin') }).at(-1)!
  expect(action).toMatch(/^钱芸提交了开票申请/)
})

describe('the status that a form sends', () => {
  const forms = {
    firmpayment: { title: '鉴定费', amount: '1', paydate: '2026-01-01', acount_type: '3', acount_name: '鉴定所', acount_num: '330' },
    firmexpense: { title: '差旅费', amount: '1', hdate: '2026-01-01' },
  }
  /** Sends `data` for a request with the status `previousStatus`. The result is its new status and whether the approvers were asked again. */
  async function statusAfter(word: keyof typeof forms, previousStatus: number, data: Record<string, string>) {
    const token = { token: tokens.chenli }
    const rule_id = String(createRule('zhoumin'))
    const { code } = (await ask('post', word, { ...forms[word], rule_id, status: previousStatus ? '1' : '0' }, token)).data
    const { id } = requests.find({ code })!
    if (previousStatus === 2 || previousStatus === -1) await decide(id, 'zhoumin', previousStatus)
    const previousStepId = steps.find({ request_id: id })?.id
    const answer = await ask('put', `${word}/${word === 'firmpayment' ? code : id}`, data, token)
    const step = steps.find({ request_id: id })?.id
    return `${answer.code ? 'refused, ' : ''}${requests.get(id)!.status} ${!step ? 'nobody' : step === previousStepId ? 'goes on' : 'anew'}`
  }
  const form = { title: '改过的事由' }
  test.each([
    [0, ['1 anew', '0 nobody', '1 anew', '0 nobody', '0 nobody', '1 anew']],
    [1, ['1 goes on', '0 nobody', '1 anew', '0 nobody', '1 anew', '1 anew']],
    [2, ['refused, 2 goes on', 'refused, 2 goes on', '1 anew', '0 nobody', '1 anew', '1 anew']],
    [-1, ['refused, -1 goes on', 'refused, -1 goes on', '1 anew', '0 nobody', '1 anew', '1 anew']],
  ])('submits or withdraws a request with status %i, or is refused', async (previousStatus, expected) => {
    const outcomes: string[] = []
    for (const data of [{ status: '1' }, { status: '0' }, { ...form, status: '1' }, { ...form, status: '0' }, form])
      outcomes.push(await statusAfter('firmpayment', previousStatus, data))
    expect([...outcomes, await statusAfter('firmexpense', previousStatus, form)]).toEqual(expected)
  })
})

test('approvers cannot decide on an outdated request, and outdated forms cannot undo a decision', async () => {
  const token = { token: tokens.chenli }
  const step = (request_id: number) => steps.find({ request_id, lawyer_id: idOf('zhoumin') })!.id
  const pass = (id: number) => ask('put', `firmapproval/${id}`, { result: '2' }, { token: tokens.zhoumin })
  const filing = requests.find({ kind: 1, status: 2, org_id: firm().id, linktype: 1 })!
  requests.update(filing.id, { status: 0, rule_id: createRule('zhoumin') })
  await ask('put', `firmcase/${filing.id}`, { status: '1' }, token)
  const fees = { link_type: '6', link_id: String(filing.id) }
  const party = { cid: String(filing.id), name: '南溪公司', dsr_type: '2', type: '2', c_type: '1' }
  const file = files.insert({ file_type: 'firmfile', linktype: 1, linkid: filing.id, file_name: '合同', save_path: '', is_tem_file: 0 })
  for (const change of [
    () => ask('post', 'charge', { ...fees, contract_amount: '9' }, token),
    () => ask('post', 'firmprivyc', party, token),
    () => ask('put', `firmcase/${filing.id}`, { remark: '改' }, token),
    () => ask('delete', `firmfile/${file.id}`, {}, token),
  ]) {
    const previousStepId = step(filing.id)
    expect(await change()).toMatchObject({ code: 0 })
    expect(await pass(previousStepId)).toMatchObject({ code: 1, msg: '该申请已被修改、撤回或删除，请重新打开' })
  }
  const currentStepId = step(filing.id)
  await ask('put', `firmcase/${filing.id}`, { seen_status: '1' }, token)
  expect(await pass(currentStepId)).toMatchObject({ code: 0 })
  const refusal = { code: 1, msg: '当前状态：已通过，请重新打开' }
  expect(await ask('put', `firmcase/${filing.id}`, { remark: '晚', seen_status: '1' }, token)).toMatchObject(refusal)
  expect(await ask('post', 'charge', { ...fees, contract_amount: '8', seen_status: '1' }, token)).toMatchObject(refusal)
  await ask('put', `firmcase/${filing.id}`, { remark: '更正', seen_status: '2' }, token)
  expect(requests.get(filing.id)).toMatchObject({ status: 2, form: { remark: '更正', contract_amount: '9' } })
})

describe('requests about cases and money', () => {
  const token = () => tokens.chenli!
  /** A case of the firm, filed or not. */
  async function newCase(isFiled = true) {
    const { id } = (await ask('post', 'lawcases', { case_name: '用印案', type: '1' }, { token: token() })).data
    if (isFiled) {
      const form = { linktype: '1', linkid: String(id), rule_id: String(createRule('chenli')), case_name: '用印案', type: '1', status: '1' }
      const { code } = (await ask('post', 'firmcase', form, { token: token() })).data
      await decide(requests.find({ code })!.id, 'chenli', 2)
    }
    return cases.get(id)!
  }

  test('a case is closed and archived when its request passes, and keeps remarks written meanwhile', async () => {
    const home = firm()
    const previousSettings = approvalSettingsOf(home)
    saveApprovalSettings(home, { case_done_apply_status: '1' })
    const close = (id: number) =>
      ask(
        'post',
        'firmcasedone',
        { linkid: String(id), linktype: '1', rule_id: String(createRule('chenli')), ja_status: '1', remark: '已履行' },
        { token: token() },
      )
    expect(await close((await newCase(false)).id)).toMatchObject({ code: 1, msg: '该案件尚未成功立案，请先进行立案操作' })
    const { id, case_code } = await newCase()
    const { code } = (await close(id)).data
    expect(await close(id)).toMatchObject({ code: 1, msg: '该案件已有结案审批申请' })
    expect(cases.get(id)!.g_status).toBe(1)
    expect(await ask('put', `lawcases/${case_code}`, { j_time: '2026-01-01' }, { token: token() })).toMatchObject({ code: 1 })
    await decide(requests.find({ code })!.id, 'chenli', 2)
    const today = now().slice(0, 10)
    expect(cases.get(id)).toMatchObject({ g_status: 2, j_time: today, ja_status: 1, case_mark: '已履行' })

    const form = { linkid: String(id), linktype: '1', rule_id: String(createRule('chenli')), g_address: '档案室', remark: '已归档' }
    const archivingCode = (await ask('post', 'firmcasearchive', form, { token: token() })).data.code
    await ask('put', `lawcases/${case_code}`, { case_mark: '原件在保险柜' }, { token: token() })
    await decide(requests.find({ code: archivingCode })!.id, 'chenli', 2)
    expect(cases.get(id)).toMatchObject({ g_status: 3, g_time: today, g_address: '档案室', case_mark: '原件在保险柜' })
    const archivingDetails = (await ask('get', `firmcasearchive/${archivingCode}`, {}, { token: token() })).data.firmcasearchive
    expect(archivingDetails).toMatchObject({ g_time: today, remark: '已归档' })
    saveApprovalSettings(home, previousSettings as never)
  })

  test('a filing refuses fees that are not amounts, and keeps its name when the form sends none', async () => {
    const { id } = await newCase(false)
    const form = { linktype: '1', linkid: String(id), rule_id: String(createRule('chenli')), case_name: '用印案', type: '1', status: '0' }
    const file = (contract_amount: string) => ask('post', 'firmcase', { ...form, contract_amount }, { token: token() })
    expect(await file('-1e9')).toMatchObject({ code: 1, msg: '金额必须是数字' })
    const filing = requests.find({ code: (await file('1,200.00')).data.code })!
    const fees = { link_type: '6', link_id: String(filing.id), c_amount: '0.005' }
    expect(await ask('post', 'charge', fees, { token: token() })).toMatchObject({ code: 1, msg: '金额最多两位小数' })
    await ask('put', `firmcase/${filing.id}`, { case_name: ' ', remark: '' }, { token: token() })
    expect(requests.get(filing.id)).toMatchObject({ title: '用印案', form: { contract_amount: '1,200.00' } })
  })

  test('an invoice request must match the sum of its instalments, and frees them when it is deleted', async () => {
    const { id } = await newCase()
    const plan = [
      { amount: 10, kp_amount: 10, kp_date: '2026-01-02' },
      { amount: 20, kp_amount: 20 },
    ]
    const { id: receivable_id } = addReceivable({ linktype: 1, linkid: id, title: '律师费', r_amount: 30 }, idOf('chenli'), plan)
    const instalmentIds = instalments.all({ receivable_id }).map((it) => it.id)
    const filing = requests.find({ kind: 1, linktype: 1, linkid: id })!
    const form = {
      title: '甲公司',
      rule_id: String(createRule('chenli')),
      linktype: '1',
      linkid: String(filing.id),
      receiverecord_id: instalmentIds.join(),
      status: '1',
    }
    const apply = (amount: string, more = {}) => ask('post', 'firmbill', { ...form, ...more, amount }, { token: token() })
    const secondId = instalmentIds[1]
    expect(await apply('0.40', { receiverecord_id: `${secondId},0${secondId}` })).toMatchObject({ code: 1 })
    expect(await apply('0.31')).toMatchObject({ code: 1, msg: '发票金额不等于案件中关联的发票金额总额，请确认' })
    const { code } = (await apply('0.30')).data
    expect(await apply('0.30')).toMatchObject({ code: 1, msg: '该款项已有申请' })
    const deeds = logEntries.all({ linktype: 1, linkid: id, money: 'Invioce' })
    expect(deeds.map(({ name }) => name)).toEqual(['提交了开票申请'])
    const days = () => instalments.all({ receivable_id }).map(({ kp_date }) => kp_date)
    const fbids = () => instalments.all({ receivable_id }).map(({ fbid }) => fbid)
    const { id: invoice } = requests.find({ code })!
    expect(new Set(fbids())).toEqual(new Set([invoice]))
    await decide(invoice, 'chenli', 2)
    expect(days()).toEqual(['2026-01-02', now().slice(0, 10)])
    await ask('delete', `firmbill/${code}`, {}, { token: token() })
    expect(fbids()).toEqual([0, 0])
    expect(days()).toEqual(['2026-01-02', ''])
  })

  test('an expense has one reimbursement request at a time, and none once it is reimbursed', async () => {
    const { id } = expenses.insert({
      org_id: firm().id,
      linkid: 0,
      title: '差旅费',
      amount: 100,
      payer: 3,
      rstatus: 1,
      uid: idOf('chenli'),
      feid: 0,
    })
    const form = { title: '差旅费', amount: '1', hdate: '2026-01-01', rule_id: String(createRule('chenli')), expense_id: String(id) }
    const apply = () => ask('post', 'firmexpense', form, { token: token() })
    const send = (request: string, status: string) => ask('put', `firmexpense/${request}`, { status }, { token: token() })
    const { code: firstCode } = (await apply()).data
    expect(requests.find({ code: firstCode })).toMatchObject({ status: 1, id: expenses.get(id)!.feid })
    expect(await apply()).toMatchObject({ code: 1, msg: '该款项已有申请' })
    await ask('put', `firmexpense/${firstCode}`, { amount: '1.50' }, { token: token() })
    expect(expenses.get(id)!.amount).toBe(150)
    await send(firstCode, '0')
    await ask('put', `expense/${id}`, { amount: '2' }, { token: token() })
    expect(requests.find({ code: firstCode })).toMatchObject({ status: 0, amount: 200 })
    expect(await apply()).toMatchObject({ code: 0 })
    expect(await send(firstCode, '1')).toMatchObject({ code: 1, msg: '该款项已删除或重新申请' })
    await decide(expenses.get(id)!.feid, 'chenli', -1)
    const { code: thirdCode } = (await apply()).data
    await decide(expenses.get(id)!.feid, 'chenli', 2)
    expect(await apply()).toMatchObject({ code: 1, msg: '该款项已有申请' })
    expect(expenses.get(id)!.rstatus).toBe(1)

    expenses.update(id, { rstatus: 2 })
    await ask('put', `firmexpense/${thirdCode}`, { mark: '已付现金', status: '0' }, { token: token() })
    expect(await apply()).toMatchObject({ code: 1, msg: '该款项已报销' })
    expect(await send(thirdCode, '1')).toMatchObject({ code: 1, msg: '该款项已报销' })
    expect(expenses.get(id)).toMatchObject({ rstatus: 2, feid: requests.find({ code: thirdCode })!.id })

    await ask('delete', `expense/${id}`, {}, { token: token() })
    expect(await send(thirdCode, '1')).toMatchObject({ code: 1, msg: '该款项已删除或重新申请' })
  })
})

test('the filing form of a project names its client, and warns when the firm has a case against them', async () => {
  const client = clients.find({ mark: 2 })!
  const project = projects.find({ pr_name: '海川服饰常年法律顾问' })!
  projects.update(project.id, { cl_id: client.id })
  const form = async () => (await ask('get', 'firmcase/create', { code: project.pr_code, linktype: '2' }, { token: tokens.chenli })).data
  expect(await form()).toMatchObject({ link_info: { plist_c: [{ name: client.name }] }, conflict_status: 0 })
  expect(partiesOfMatter(2, project.id)).toMatchObject([{ name: client.name, phone: client.contact }])
  filedParties.insert({ cid: requests.find({ kind: 1, linktype: 1, status: 2 })!.id, name: client.name, type: 2, dsr_type: 1 })
  expect(await form()).toMatchObject({ conflict_status: 1 })
})

test('the parties of a filing without assistants name only its host', async () => {
  const isUnfiled = ({ id }: { id: number }) => !requests.find({ kind: 1, linktype: 1, linkid: id })
  const hasNoAssistants = ({ id }: { id: number }) => !workers.find({ type: 1, matter_id: id, role_id: 7 })
  const { id, case_code } = cases.all().find((it) => isUnfiled(it) && hasNoAssistants(it))!
  const { link_info } = (await ask('get', 'firmcase/create', { code: case_code, linktype: '1' }, { token: tokens.chenli })).data
  const { case_name, host, assit } = link_info
  const form = { case_name, host, assit, linktype: '1', linkid: String(id), rule_id: String(createRule('chenli')) }
  await ask('post', 'firmcase', form, { token: tokens.chenli })
  const { data } = (await ask('get', 'firmPrinvyList', { case_name }, { token: tokens.chenli })).data
  expect(data[0]).toMatchObject({ case_name, host, assit: '' })
})

test('a receivable names the filing of its matter, except a refused one', async () => {
  const filingInfoOf = async (status: -1 | 1) => {
    const { linkid } = requests.find({ kind: 1, linktype: 1, status, latest: 1 })!
    const { id } = receivables.find({ linktype: 1, linkid })!
    return (await ask('get', 'receivables/detail', { id: String(id) }, { token: tokens.chenli })).data.firmcase_info
  }
  expect([await filingInfoOf(1), await filingInfoOf(-1)]).toMatchObject([{ status: 1 }, undefined])
})

test('a filing shows conflicts of interest with filings that were added later', async () => {
  const [filing, otherFiling] = requests.all({ kind: 1, linktype: 1, status: 2 })
  filedParties.remove({ cid: filing!.id })
  const readConflictStatus = async () =>
    (await ask('get', `firmcase/${filing!.code}`, {}, { token: tokens.chenli })).data.case_data.conflict_status_text as string
  const party = { name: '澜石船舶有限公司', dsr_type: 2 } as const
  filedParties.insert({ ...party, cid: filing!.id, type: 1 })
  expect(await readConflictStatus()).toBe('未发现利益冲突')
  const { id } = filedParties.insert({ ...party, cid: otherFiling!.id, type: 1 })
  expect(await readConflictStatus()).toBe('有同名当事人，请核对')
  filedParties.update(id, { type: 2 })
  expect(await readConflictStatus()).toBe('发现1条可能的利益冲突')
})

test('a conflict search for 999 names among 20,000 parties takes less than a second', async () => {
  const { id: cid } = requests.find({ kind: 1, linktype: 1, status: 2 })!
  const names = (count: number) => Array.from({ length: count }, (_, at) => `第${at}建设公司`).join()
  const search = (count: number) => ask('get', 'checkConflict', { privyc_names: names(count) }, { token: tokens.chenli })
  runInTransaction(() => {
    for (let at = 0; at < 20_000; at++) filedParties.insert({ cid, name: `杭州某某工程有限公司${at}`, type: 2 })
  })
  const cpuAtStart = process.cpuUsage()
  expect(await search(999)).toMatchObject({ code: 0, data: { case_conflict_arr: [] } })
  expect(process.cpuUsage(cpuAtStart).user / 1000).toBeLessThan(1000)
  filedParties.insert({ cid, name: '浙江第998建设公司杭州分公司', type: 2 })
  expect((await search(999)).data.case_conflict_arr).toHaveLength(1)
  expect(await search(1001)).toMatchObject({ code: 1 })
})

test('conflicts are searched for in the firm that decides, whatever space the user works in', async () => {
  const personal = spaceList(users.get(idOf('chenli'))!).find(({ type }) => type === 1)!
  const personalSession = { token: tokens.chenli, headers: { cookie: `oa_storage_user_org_id=${personal.id}` } }
  const filing = requests.find({ kind: 1, linktype: 1, status: 2, org_id: firm().id })!
  const [party] = filedParties.all({ cid: filing.id })
  const search = async (code: string) => {
    const { data } = await ask('get', 'checkConflict', { privyc_names: party!.name, code }, personalSession)
    return data.case_conflict_arr.map((found: { code: string }) => found.code)
  }
  for (const code of [filing.code, cases.get(filing.linkid)!.case_code]) expect(await search(code)).toContain(filing.code)
  expect(await search('')).toEqual([])
})

test('a request uses the rules and rights of its own organisation, not of the user’s current space', async () => {
  const { id } = await requestSeal(createRule('chenli'), '0')
  const personal = spaceList(users.get(idOf('luqing'))!).find(({ type }) => type === 1)!
  const { id: personalRuleId } = rules.insert({
    org_id: personal.id,
    name: '自己批',
    remark: '',
    process: [{ auditor: String(idOf('luqing')), passLimit: 1 }],
    stopped: 0,
  })
  const personalSession = { token: tokens.luqing, headers: { cookie: `oa_storage_user_org_id=${personal.id}` } }
  expect(await ask('put', `firmstamp/${id}`, { ...seal, rule_id: String(personalRuleId), status: '1' }, personalSession)).toMatchObject({
    code: 1,
    msg: '审批流程不能为空',
  })
  const expense = {
    org_id: firm().id,
    linkid: 0,
    title: '差旅费',
    amount: 100,
    payer: 3,
    rstatus: 1,
    uid: idOf('luqing'),
    feid: 0,
  } as const
  const outlay = {
    title: '差旅费',
    amount: '1',
    hdate: '2026-01-01',
    rule_id: String(personalRuleId),
    expense_id: String(expenses.insert(expense).id),
  }
  expect(await ask('post', 'firmexpense', outlay, personalSession)).toMatchObject({
    code: 1,
    msg: '该款项属于其他组织，请切换空间后再申请',
  })
  // An expense with an application in the personal space cannot move to a case of the firm.
  const personalExpense = {
    title: '差旅费',
    amount: '1',
    hdate: '2026-01-01',
    payer: '1',
    uid: String(idOf('luqing')),
    linktype: '1',
    linkid: '0',
  }
  const { id: expense_id } = (await ask('post', 'expense', personalExpense, personalSession)).data
  expect(await ask('post', 'firmexpense', { ...outlay, expense_id: String(expense_id) }, personalSession)).toMatchObject({ code: 0 })
  const { id: linkid } = (await ask('post', 'lawcases', { case_name: '本所案件', type: '1' }, { token: tokens.luqing })).data
  expect(await ask('put', `expense/${expense_id}`, { linktype: '1', linkid: String(linkid) }, personalSession)).toMatchObject({ code: 1 })
  const personalFiling = requests.insert({
    kind: 1,
    org_id: personal.id,
    add_uid: idOf('luqing'),
    linktype: 1,
    linkid,
    status: 2,
    title: '私案',
  })
  const sealForm = { ...seal, linktype: '1', linkid: String(personalFiling.id), rule_id: String(createRule('chenli')) }
  expect(await ask('post', 'firmstamp', sealForm, { token: tokens.luqing })).toMatchObject({
    code: 1,
    msg: '关联的案件或项目属于其他组织，请切换空间后再申请',
  })

  const filing = requests.find({ kind: 1, status: 2, org_id: firm().id })!
  requests.update(filing.id, { add_uid: idOf('luqing') })
  expect(await ask('put', `firmcase/${filing.id}`, { is_lock: '1' }, personalSession)).toMatchObject({ code: 1, msg: '无权限操作！' })
})

test('a colleague who is not involved cannot read, change or delete a request', async () => {
  const { code, id } = await requestSeal(createRule('chenli'))
  const requestAsOutsider = (verb: 'get' | 'put' | 'delete', key: string | number, data = {}) =>
    ask(verb, `firmstamp/${key}`, data, { token: tokens.shenyifan })
  for (const answer of [
    await requestAsOutsider('get', code),
    await requestAsOutsider('put', id, { status: '0' }),
    await requestAsOutsider('delete', code),
  ])
    expect(answer).toMatchObject({ code: 1, msg: '申请不存在或无权限查看' })
  expect(requests.get(id)!.status).toBe(1)
  // With a filing of a matter on which the user works, the request is open.
  const works = (linkid: number) => workers.find({ type: 1, matter_id: linkid, user_id: idOf('shenyifan') })
  const filing = requests.all({ kind: 1, linktype: 1, status: 2 }).find(({ linkid }) => works(linkid))!
  requests.update(id, { filing_id: filing.id })
  expect(await requestAsOutsider('get', code)).toMatchObject({ code: 0 })
  expect(await requestAsOutsider('delete', code)).toMatchObject({ code: 1, msg: '无权限操作！' })
})
