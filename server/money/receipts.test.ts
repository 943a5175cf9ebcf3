import { expect, test } from 'vitest'
import { requests } from '../approvals/requests.ts'
import { type MatterType, workers } from '../matters/matters.ts'
import { createUser } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { startSession } from '../people/sessions.ts'
import { queryRow, queryRows, run } from '../storage/db.ts'
import { useServer } from '../testing.ts'
import { now } from '../time.ts'
import { addReceivable, fillPayeeColumn, instalments } from './receivables.ts'

const { ask, signIn } = useServer()

type Data = Record<string, string>
/** Sends requests as this user. The result is `data` of the answer, or the message of a refusal. */
async function createRequester(name: string) {
  const token = await signIn(name)
  return async (verb: string, path: string, data: Record<string, string | number> = {}) => {
    const sent = Object.fromEntries(Object.entries(data).map(([key, value]) => [key, String(value)]))
    const answer = await ask(verb, path, sent, { token })
    return answer.code ? answer.msg : answer.data
  }
}
const today = now().slice(0, 10)
const dayFrom = (days: number) => now(new Date(Date.now() + days * 86_400_000)).slice(0, 10)
const caseIdOf = (name: string) => String(queryRow<{ id: number }>('SELECT id FROM cases WHERE case_name = ?', [name])!.id)
/** Filed by 陈立, handled by 沈一帆. */
const filedCase = () => ({ linktype: '1', linkid: caseIdOf('海川服饰诉鲲远物流服务合同纠纷案') })
const plan = (...entries: object[]) => JSON.stringify(entries)

const LOCKED_MESSAGE = '该款项已有申请，不能修改金额或删除'
const TAKEN_MESSAGE = '该款项已被申请或认领'

async function newReceivable(ask: Awaited<ReturnType<typeof createRequester>>, ...amounts: number[]) {
  const r_amount = String(amounts.reduce((sum, amount) => sum + Math.round(amount * 100), 0) / 100)
  const record_data = plan(...amounts.map((amount) => ({ amount, status: 1 })))
  const { id } = await ask('post', 'receivables', { ...filedCase(), title: '服务费', r_amount, effective_amount: '0', record_data })
  const { record_list } = await ask('get', 'receivables/detail', { id })
  return { id: String(id), parts: record_list.map((it: { id: number }) => String(it.id)) as string[] }
}

test('the receivable, its matter, the ledger and the workbench show the same received amount', async () => {
  const shen = await createRequester('shenyifan')
  const readFigures = async (id: string) => {
    const { actual_amount, pending_amount, status_text } = await shen('get', 'receivables/detail', { id })
    const [matter, { summary }, flow] = await Promise.all([
      shen('get', 'finance', filedCase()),
      shen('get', 'analytics/workbench/financeSummary', { type: '1' }),
      shen('get', 'fundflow', { type: '1', keyword: '分期服务费' }),
    ])
    return {
      it: [actual_amount, pending_amount, status_text],
      matter: Number(matter.ys_),
      own: Number(summary.amount_yishou),
      flow: flow.total,
    }
  }
  const form = { ...filedCase(), title: '分期服务费', r_amount: '10,000', effective_amount: '0' }
  const receivedInstalment = { amount: '4000', status: 2, date_r: today }
  expect(await shen('post', 'receivables', { ...form, r_amount: '10万' })).toBe('金额必须是数字')
  expect(await shen('post', 'receivables', { ...form, record_data: plan({ ...receivedInstalment, date_r: '' }) })).toMatch(
    '必须选择实际收款日期',
  )
  const { id } = await shen('post', 'receivables', { ...form, record_data: plan(receivedInstalment, { amount: '6000', status: 1 }, {}) })
  const previousFigures = await readFigures(id)
  expect(previousFigures).toMatchObject({ it: ['4000.00', '6000.00', '部分收回'], flow: 1 })

  const [, second] = (await shen('get', 'receivables/detail', { id })).record_list
  await shen('put', `receiverecord/${second.id}`, { status: '2', date_r: today })
  const updatedFigures = await readFigures(id)
  expect(updatedFigures).toMatchObject({ it: ['10000.00', '0.00', '全部已收回'], flow: 2 })
  expect([updatedFigures.matter - previousFigures.matter, updatedFigures.own - previousFigures.own]).toEqual([6000, 6000])
})

test('a form replaces the instalments that it names, adds new ones and leaves the others alone', async () => {
  const shen = await createRequester('shenyifan')
  const { id, parts } = await newReceivable(shen, 100, 200)
  await shen('put', `receiverecord/${parts[1]}`, { remark: '第二期', kp_amount: '50' })
  await shen('put', `receivables/${id}`, { record_data: plan({ id: parts[0], status: 1 }, { amount: '30' }, {}) })
  const { data, team_lawyers } = await shen('get', `receivables/${id}/edit`)
  expect(data.record_list.map((it: Data) => [it.amount, it.remark, it.kp_amount])).toEqual([
    ['0.00', '', '0.00'],
    ['200.00', '第二期', '50.00'],
    ['30.00', '', '0.00'],
  ])
  expect(data.linkid_info.name).toBe('海川服饰诉鲲远物流服务合同纠纷案')
  expect(team_lawyers).toHaveLength(6)
  // The user who adds an instalment is its payee. An emptied payee keeps the stored one.
  const uid = { shen: data.record_list[0].uid, qian: users.find({ email: 'qianyun@example.com' })!.id }
  const qian = await createRequester('qianyun')
  await qian('put', `receivables/${id}`, { record_data: plan({ id: parts[0] }, { amount: '5', status: 2, date_r: today }) })
  const payees = async () => (await shen('get', 'receivables/detail', { id })).record_list.map((it: { uid: number }) => it.uid)
  expect(await payees()).toEqual([uid.shen, uid.shen, uid.shen, uid.qian])
  expect((await qian('get', 'fundflow', { type: '1', uid: uid.qian })).data).toContainEqual(expect.objectContaining({ amount: '5.00' }))
  run('UPDATE instalments SET uid = 0 WHERE id = ?', [parts[1]])
  fillPayeeColumn()
  expect(await payees()).toEqual([uid.shen, uid.shen, uid.shen, uid.qian])
  const otherReceivable = await newReceivable(shen, 1)
  expect(await shen('put', `receivables/${otherReceivable.id}`, { record_data: plan({ id: parts[0] }) })).toBe('收款计划不存在')
  expect(await shen('post', 'receiverecord', { linkid: '', amount: '1' })).toBe('应收款项不存在')
})

test('an outdated page cannot delete or reduce an instalment that has been received since', async () => {
  const shen = await createRequester('shenyifan')
  const { id, parts } = await newReceivable(shen, 152)
  const entry = `receiverecord/${parts[0]}`
  await shen('put', entry, { status: 2, date_r: today })
  const staleForm = { amount: 100, shown_status: 1 }
  const receivedInstalment = { id: parts[0], amount: 152, status: 2, date_r: today }
  const changes = [
    () => shen('put', entry, staleForm),
    () => shen('put', `receivables/${id}`, { record_data: plan({ ...receivedInstalment, ...staleForm }, { amount: 52 }) }),
    () => shen('delete', entry, { shown_status: 1 }),
    () => shen('delete', `receivables/${id}`, { shown_status: 1 }),
  ]
  for (const change of changes) expect(await change()).toBe('该款项已收款，请重新打开核对')
  expect(queryRows('SELECT amount, status FROM instalments WHERE receivable_id = ?', [id])).toEqual([{ amount: 15_200, status: 2 }])

  await shen('put', `receivables/${id}`, { record_data: plan({ ...receivedInstalment, kp_amount: 5, shown_status: 1 }) })
  await shen('put', entry, { ...staleForm, shown_status: 2 })
  expect(queryRows('SELECT amount, kp_amount FROM instalments WHERE receivable_id = ?', [id])).toEqual([{ amount: 10_000, kp_amount: 500 }])
})

test('a receipt application locks its instalment, and marks it as received when it is confirmed', async () => {
  const [shen, qian] = await Promise.all(['shenyifan', 'qianyun'].map(createRequester))
  const { id, parts } = await newReceivable(shen!, 100, 50)
  const [receiverecord_id] = parts as [string]
  const [filing] = (await shen!('get', 'firmreciept/create', filedCase())).link_arr
  const form = { title: '服务费', amount: '90', sk_date: dayFrom(-3), linktype: '1', linkid: String(filing.id), receiverecord_id }
  const { id: application } = await shen!('post', 'firmreciept', form)
  expect(await shen!('post', 'firmreciept', form)).toBe(TAKEN_MESSAGE)

  const entry = `receiverecord/${receiverecord_id}`
  const lockedChanges = [
    () => shen!('put', entry, { amount: '99' }),
    () => shen!('delete', entry),
    () => shen!('delete', `receivables/${id}`),
    () => shen!('put', `receivables/${id}`, { linktype: '1', linkid: caseIdOf('海川服饰不服市场监管行政处罚案') }),
  ]
  for (const change of lockedChanges) expect(await change()).toBe(LOCKED_MESSAGE)
  expect(await shen!('put', entry, { amount: '100.00', kp_amount: '20' })).toBeNull()

  expect(await shen!('put', `firmreciept/${application}`, { status: '1' })).toBe('无权限操作！')
  await qian!('put', `firmreciept/${application}`, { status: '1' })
  const instalment = async () => (await shen!('get', `${entry}/edit`)).data
  expect(await instalment()).toMatchObject({ status: 2, amount: '90.00', date_r: dayFrom(-3), firm_apply: { frid_status_text: '已确认' } })
  expect(await shen!('put', entry, { status: '1' })).toBe(LOCKED_MESSAGE)
  expect(await shen!('delete', `firmreciept/${application}`)).toMatch('请在全部申请中删除')
  await qian!('delete', `firmreciept/${application}`)
  expect(await instalment()).toMatchObject({ status: 2, frid: 0 })
})

test('a receipt application is refused in a space other than that of its matter', async () => {
  const { parts } = await newReceivable(await createRequester('shenyifan'), 100)
  const { id } = users.find({ email: 'shenyifan@example.com' })!
  const personalOrg = queryRow<{ id: number }>(
    'SELECT o.id FROM orgs o JOIN members m ON m.org_id = o.id WHERE o.type = 1 AND m.user_id = ?',
    [id],
  )!
  const personalSession = { token: await signIn('shenyifan'), headers: { cookie: `oa_storage_user_org_id=${personalOrg.id}` } }
  const form = { title: '服务费', amount: '1', sk_date: today, receiverecord_id: parts[0]! }
  expect(await ask('post', 'firmreciept', form, personalSession)).toMatchObject({ code: 1, msg: '该款项属于其他组织，请切换空间后再申请' })
  const { id: linkid } = requests.find({ kind: 1, linktype: 1, status: 2, add_uid: id })!
  const aboutFiling = { title: '服务费', amount: '1', sk_date: today, linktype: '1', linkid: String(linkid) }
  expect(await ask('post', 'firmreciept', aboutFiling, personalSession)).toMatchObject({ code: 1, msg: '申请不存在或无权限查看' })
})

test('a payment can name only the filing of its own matter or of a related one', async () => {
  const shen = await createRequester('shenyifan')
  const payment = { title: '服务费', amount: '1', sk_date: today }
  const [ownFiling, otherFiling] = queryRows<{ id: number; linkid: number }>(
    'SELECT r.id, r.linkid FROM requests r WHERE kind = 1 AND linktype = 1 AND status = 2 AND latest = 1 ORDER BY linkid = ? DESC, id',
    [filedCase().linkid],
  ) as [{ id: number; linkid: number }, { id: number; linkid: number }]
  const { parts } = await newReceivable(shen, 1)
  const toFilingLink = (filing: { id: number }) => ({ linktype: '1', linkid: String(filing.id) })
  const chen = await createRequester('chenli')
  const form = { ...payment, receiverecord_id: parts[0]! }
  expect(await chen('post', 'firmreciept', { ...form, ...toFilingLink(otherFiling) })).toBe('该款项不属于所关联的案件或项目')
  const expense = {
    title: '差旅',
    amount: '5',
    hdate: today,
    payer: '3',
    uid: users.find({ email: 'chenli@example.com' })!.id,
    ...filedCase(),
  }
  const expense_id = (await chen('post', 'expense', expense)).id
  const claim = { title: '差旅', amount: '5', hdate: today, expense_id, rule_id: queryRow<{ id: number }>('SELECT id FROM rules')!.id }
  expect(await chen('post', 'firmexpense', { ...claim, ...toFilingLink(otherFiling) })).toBe('该款项不属于所关联的案件或项目')
  expect(await chen('post', 'firmexpense', { ...claim, ...toFilingLink(ownFiling) })).toHaveProperty('code')

  // A payment of the client may name the filing of one of its cases.
  const { id: client } = queryRow<{ id: number }>('SELECT id FROM clients')!
  run('UPDATE cases SET cl_id = ? WHERE id = ?', [client, ownFiling.linkid])
  run('UPDATE receivables SET linktype = 3, linkid = ? WHERE id = (SELECT receivable_id FROM instalments WHERE id = ?)', [client, parts[0]])
  expect(await chen('post', 'firmreciept', { ...form, ...toFilingLink(ownFiling) })).toHaveProperty('id')
})

test('an arrival is claimed once, for instalments of the same sum, and is open again if the claim ends', async () => {
  const [shen, lu, qian] = await Promise.all(['shenyifan', 'luqing', 'qianyun'].map(createRequester))
  const { parts } = await newReceivable(shen!, 0.1, 0.2)
  const payment = { amount: '0.30', sk_date: dayFrom(-1), charge_type: '转账', payer: '云栈科技有限公司' }
  expect(await shen!('post', 'FinanceReceipt', payment)).toBe('无权限操作！')
  const { id } = await qian!('post', 'FinanceReceipt', { ...payment, status: '1' })
  const claim = { id, status: '2', receive_record_ids: parts.join() }
  const arrival = () => qian!('get', 'FinanceReceipt/detail', { id })

  expect(await shen!('put', 'FinanceReceipt', { ...claim, receive_record_ids: parts[0]! })).toBe('待认领款项金额和关联收款金额对不上')
  const answers = await Promise.all([shen!('put', 'FinanceReceipt', { ...claim, payer: '别人' }), qian!('put', 'FinanceReceipt', claim)])
  expect(answers.filter((answer) => answer === TAKEN_MESSAGE)).toHaveLength(1)
  expect(await arrival()).toMatchObject({ status: 2, status_text: '待审核', payer: '云栈科技有限公司', amount: '0.30' })
  expect(await qian!('put', 'FinanceReceipt', { id, mark: '更正' })).toBe(TAKEN_MESSAGE)
  expect(await lu!('put', 'FinanceReceipt', { id, status: '1' })).toBe('只能取消本人的认领')
  await shen!('put', 'FinanceReceipt', { id, status: '1' })
  expect(await arrival()).toMatchObject({ status: 1, confirm_uid: 0, confirm_time: '' })

  await shen!('put', 'FinanceReceipt', claim)
  const [application] = (await qian!('get', 'firmreciept', { status: '0' })).data
  expect(application).toMatchObject({ title: '服务费', amount: '0.30', uid_text: '沈一帆', case_name: '海川服饰诉鲲远物流服务合同纠纷案' })
  await qian!('put', `firmreciept/${application.id}`, { status: '1' })
  expect((await arrival()).status).toBe(3)
  const paidInstalments = () => queryRows(`SELECT amount, status, date_r FROM instalments WHERE id IN (${parts.join()})`)
  expect(paidInstalments()).toEqual([10, 20].map((amount) => ({ amount, status: 2, date_r: dayFrom(-1) })))
  await qian!('delete', `firmreciept/${application.id}`)
  expect(paidInstalments()).toEqual([10, 20].map((amount) => ({ amount, status: 1, date_r: '' })))

  await shen!('put', 'FinanceReceipt', claim)
  const chen = await createRequester('chenli')
  const [{ case_code }] = queryRows<{ case_code: string }>('SELECT case_code FROM cases WHERE id = ?', [filedCase().linkid]) as [
    { case_code: string },
  ]
  await chen('post', 'lawcases/batchDelete', { codes: case_code })
  expect((await arrival()).status).toBe(1)
  expect(await qian!('delete', 'FinanceReceipt', { id })).toBeNull()
})

test('only users who may change an arrival can add or delete its files', async () => {
  const [shen, qian] = await Promise.all(['shenyifan', 'qianyun'].map(createRequester))
  const arrivals = (await shen!('get', 'FinanceReceipt', { status: 1 })).data
  const { id, file_info } = arrivals.find((it: { file_info: object[] }) => it.file_info.length)
  const upload = { file_type: 'firmfile', linkid: id, linktype: 7, ext: 'png', size: 7 }
  expect(await shen!('get', 'getOssPolicy', upload)).toBe('无权限操作！')
  expect(await qian!('get', 'getOssPolicy', upload)).toHaveProperty('signature')
  expect(await shen!('delete', `firmfile/${file_info[0].file_id}`)).toBe('无权限操作！')
  await qian!('delete', `firmfile/${file_info[0].file_id}`, { is_tem_file: 0 })
  expect((await shen!('get', 'FinanceReceipt/detail', { id })).file_info).toEqual([])
})

test('the lists of money contain only what matches their filters', async () => {
  const user = createUser({ real_name: '独立律师' })
  const token = startSession(user)
  const get = async (path: string, data: Data) => (await ask('get', path, data, { token })).data
  const post = async (path: string, data: Data): Promise<string> => String((await ask('post', path, data, { token })).data.id)
  const trial = await post('lawcases', { case_name: '一审案', type: '1' })
  const appeal = await post('lawcases', { case_name: '二审案', type: '1' })
  const postReceivable = (title: string, linkid: string, r_amount: string, ...entries: object[]) =>
    post('receivables', { title, linkid, linktype: '1', r_amount, effective_amount: '0', record_data: plan(...entries) })
  const overdueInstalment = { amount: '300', status: 1, r_date: dayFrom(-2), uid: user.id }
  await postReceivable('未收', trial, '300', overdueInstalment)
  await postReceivable(
    '部分',
    appeal,
    '500',
    { amount: '200', status: 2, date_r: dayFrom(-9), r_date: dayFrom(-9) },
    { amount: '300', r_date: dayFrom(0) },
  )
  await postReceivable('收齐', trial, '100', { amount: '100', status: 2, date_r: dayFrom(-1), kp_date: dayFrom(-1), uid: user.id })
  const expense = { amount: '20', payer: '3', uid: String(user.id), rstatus: '1' }
  await post('expense', { ...expense, title: '差旅', hdate: dayFrom(-5), linktype: '1', linkid: trial })
  await post('expense', { ...expense, title: '书籍', hdate: dayFrom(0) })

  const range = (start: string | number, end: string | number) => JSON.stringify({ start, end })
  const cases: [path: string, filter: Data, titles: string][] = [
    ['receivables', {}, '收齐 部分 未收'],
    ['receivables', { receivable_status: '1,2' }, '部分 未收'],
    ['receivables', { receivable_status: '3' }, '收齐'],
    ['receivables', { orderBy: 'recent_date' }, '收齐 部分 未收'],
    ['receivables', { link_keyword: '二审' }, '部分'],
    ['receivables', { uid: String(user.id) }, '收齐 部分 未收'],
    ['receivables', { uid: '1' }, ''],
    ['receivables', { work_uid: '1' }, ''],
    ['receivables', { amount_ys: range('', 300) }, '收齐 未收'],
    ['receivables', { amount_ss: range(150, '') }, '部分'],
    ['receivables', { yd_time_range: range(dayFrom(-1), dayFrom(1)) }, '部分'],
    ['receivables', { ss_time_range: range(dayFrom(-2), dayFrom(0)) }, '收齐'],
    ['receivables', { linktype: '2' }, ''],
    ['receivables', { title: '未', keyword: '收' }, '未收'],
    ['receivables', { select_org_id: '1' }, ''],
    ['receivables', { select_org_id: '' }, '收齐 部分 未收'],
    ['receiverecord', { record_status: '1' }, '部分 未收'],
    ['receiverecord', { record_status: '1', overdue_status: '2' }, '未收'],
    ['receiverecord', { record_status: '1', overdue_status: '1' }, '部分'],
    ['receiverecord', { record_status: '2' }, '收齐 部分'],
    ['receiverecord', { amount_ss: range(250, '') }, '部分 未收'],
    ['receiverecord', { kp_date: range(dayFrom(-3), dayFrom(0)) }, '收齐'],
    ['receiverecord', { link_keyword: '一审', uid: String(user.id) }, '收齐 未收'],
    ['fundflow', {}, '书籍 收齐 差旅 部分'],
    ['fundflow', { type: '2' }, '书籍 差旅'],
    ['fundflow', { type: '1', time_range: range(dayFrom(-2), dayFrom(0)) }, '收齐'],
    ['fundflow', { pageSize: '2', page: '2' }, '差旅 部分'],
    ['expense', { linktype: '1,2,3' }, '书籍 差旅'],
    ['expense', { hdate: range('', dayFrom(-1)) }, '差旅'],
    ['expense', { link_keyword: '一审', keyword: '差' }, '差旅'],
  ]
  for (const [path, filter, titles] of cases) {
    const { data } = await get(path, filter)
    expect(data.map((it: Data) => it.title).join(' '), `${path} ${JSON.stringify(filter)}`).toBe(titles)
  }
})

test('a long list of receivables begins with the latest receipts, those of the same day by id', async () => {
  const user = createUser({ real_name: '独立律师' })
  const token = startSession(user)
  const linkid: number = (await ask('post', 'lawcases', { case_name: '分期案', type: '1' }, { token })).data.id
  const addOne = () => addReceivable({ linktype: 1, linkid, title: '月费', r_amount: 1 }, user.id).id
  const ids = Array.from({ length: 1200 }, addOne).reverse()
  for (const [at, receivable_id] of ids.entries()) instalments.insert({ receivable_id, amount: 1, status: 2, date_r: dayFrom(-(at % 2)) })
  const listedIds: number[] = []
  for (const page of ['1', '2', '3', '4', '5']) {
    const { data } = await ask('get', 'receivables', { orderBy: 'recent_date', page, pageSize: '250' }, { token })
    listedIds.push(...data.data.map(({ id }: { id: number }) => id))
  }
  expect(listedIds).toEqual([0, 1].flatMap((day) => ids.filter((_, at) => at % 2 === day)))
})

test('users without the right to all money see only their own, whatever filter they send', async () => {
  const [lu, chen] = await Promise.all(['luqing', 'chenli'].map(createRequester))
  const { id: me } = users.find({ email: 'luqing@example.com' })!
  const works = (it: { linktype: MatterType; linkid: number }) =>
    Boolean(workers.find({ type: it.linktype, matter_id: it.linkid, user_id: me })) ||
    queryRow('SELECT 1 FROM cases WHERE id = ? AND user_id = ?', [it.linkid, me])
  for (const filter of [{}, { uid: '' }, { uid: '2' }, { select_org_id: '' }] as Data[]) {
    const receivables = (await lu!('get', 'receivables', { ...filter, pageSize: '1000' })).data
    for (const it of receivables)
      expect(works(it) || queryRow('SELECT 1 FROM instalments WHERE receivable_id = ? AND uid = ?', [it.id, me])).toBeTruthy()
    const movements = (await lu!('get', 'fundflow', { ...filter, pageSize: '1000' })).data
    for (const it of movements) expect(it.uid === me || works(it)).toBeTruthy()
  }
  const allReceivables = (await chen!('get', 'receivables', { pageSize: '1000' })).data
  const ownIds = new Set((await lu!('get', 'receivables', { pageSize: '1000' })).data.map(({ id }: Data) => id))
  const foreignReceivable = allReceivables.find(({ id }: Data) => !ownIds.has(id))
  expect(ownIds.size).toBeGreaterThan(20)
  expect(await lu!('put', `receivables/${foreignReceivable.id}`, { title: '改' })).toBe('记录不存在或无权限查看')
  expect(await (await createRequester('hexiaoyu'))('get', 'receivables')).toBe('抱歉，无权限查看')
})

test('a newly registered user can see and change only their own money', async () => {
  const newcomer = createUser({ real_name: '路人' })
  const token = startSession(newcomer)
  const sendRequest = (verb: string, path: string, data: Data = {}) => ask(verb, path, data, { token })
  const expense = { title: '书籍', amount: '10', hdate: today, payer: '1', uid: String(newcomer.id) }
  const { id: expenseId } = (await sendRequest('post', 'expense', expense)).data
  expect((await sendRequest('get', `expense/${expenseId}/edit`)).data.data).toMatchObject({ title: '书籍' })
  for (const { id } of queryRows<{ id: number }>('SELECT id FROM expenses WHERE id <> ?', [expenseId]))
    for (const [verb, path] of [
      ['get', `expense/${id}/edit`],
      ['put', `expense/${id}`],
      ['delete', `expense/${id}`],
    ] as const)
      expect((await sendRequest(verb, path)).code, `${verb} ${path}`).toBe(1)
  for (const select_org_id of ['', '1', '999999'])
    for (const path of ['firmreciept', 'receivables', 'receiverecord'])
      expect((await sendRequest('get', path, { select_org_id })).data.data, `${path} ${select_org_id}`).toEqual([])
})
