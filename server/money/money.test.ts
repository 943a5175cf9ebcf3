import { expect, test } from 'vitest'
import { rightsOn } from '../matters/access/door.ts'
import { type MatterType, matterTables, tableNames, workers } from '../matters/matters.ts'
import { members, orgIdsWithin, orgs } from '../organisation/orgs.ts'
import { createUser, rightsIn } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { startSession } from '../people/sessions.ts'
import { queryRows, run } from '../storage/db.ts'
import { useServer } from '../testing.ts'
import { expenses } from './expenses.ts'
import { invoices } from './invoices.ts'
import { yuan } from './money.ts'
import { fillOrgColumn, instalments, receivables } from './receivables.ts'
import { mattersWith, moneyRight } from './scope.ts'
import { canSeeMoney, moneyInSpace } from './space.ts'

const { server, ask, signIn } = useServer()

const idOf = (table: string, column: string, name: string) =>
  String(queryRows<{ id: number }>(`SELECT id FROM ${table} WHERE ${column} = ?`, [name])[0]!.id)
const freight = () => ({ linkid: idOf('cases', 'case_name', '禾岸家居诉鲲远物流公路货物运输合同纠纷案'), linktype: '1' })
const compliance = () => ({ linkid: idOf('projects', 'pr_name', '禾岸家居供应链合同合规专项'), linktype: '2' })
const buyer = () => ({ linkid: idOf('clients', 'name', '杭州禾岸家居有限公司'), linktype: '3' })

type Row = Record<string, string> & { id: number; linktype: number; linkid: number }
const sum = (rows: Row[], name: string) => yuan(rows.reduce((total, row) => total + Math.round(Number(row[name]) * 100), 0))

/** The totals of a matter with its lists, which must agree. */
async function moneyOf(token: string, matter: { linkid: string; linktype: string }) {
  const [totalsAnswer, expenseAnswer, receivableAnswer, shareAnswer] = await Promise.all(
    ['finance', 'expense', 'receivables', 'receiptDistributions/index'].map((path) =>
      ask('get', path, { ...matter, page: '1', pageSize: '50', isdetail: 'true' }, { token }),
    ),
  )
  const expenses: Row[] = expenseAnswer!.data.data
  const receivables: Row[] = receivableAnswer!.data.data
  const shares: Row[] = shareAnswer!.data.data.flatMap((it: { link_receiptDistributions: Row[] }) => it.link_receiptDistributions)
  expect(totalsAnswer!.data).toMatchObject({
    yd_: sum(receivables, 'r_amount'),
    ys_: sum(receivables, 'actual_amount'),
    ds_: sum(receivables, 'pending_amount'),
    distribute_amount: sum(shares, 'amount'),
    zcb: sum(expenses, 'amount'),
    kgcd: sum(
      expenses.filter(({ payer }) => Number(payer) === 2),
      'amount',
    ),
    dbx: sum(
      expenses.filter(({ rstatus }) => rstatus === '待报销'),
      'amount',
    ),
  })
  return { totals: totalsAnswer!.data, expenses, receivables }
}

test('the totals of a matter are those of its rows, also after a deletion', async () => {
  const token = await signIn('chenli')
  const { totals, expenses, receivables } = await moneyOf(token, freight())
  expect(totals).toMatchObject({ kp_: '34000.00', distribute_amount: '36320.00', n_distribute_amount: '75680.00', sjcb: '3659.90' })
  expect(receivables.map(({ status_text }) => status_text)).toEqual(['全部未收回', '部分收回'])
  const byMatterName = { link_keyword: '鲲远物流公路', link_type: '1', page: '1' }
  expect((await ask('get', 'receiptDistributions/index', byMatterName, { token })).data.data).toMatchObject([
    { linkid: Number(freight().linkid) },
  ])

  const freeExpense = expenses.find(({ title }) => title === '差旅费')!
  const appliedExpense = expenses.find(({ title }) => title === '调档交通费')!
  expect(await ask('delete', `expense/${freeExpense.id}`, {}, { token })).toMatchObject({ code: 0 })
  expect(await ask('delete', `expense/${appliedExpense.id}`, {}, { token })).toMatchObject({ msg: '该款项已有申请，不能修改金额或删除' })
  expect(await ask('delete', `receivables/${receivables[0]!.id}`, {}, { token })).toMatchObject({ code: 0 })
  const sharedReceivablePath = `receivables/${idOf('receivables', 'title', '二审律师费')}`
  expect(await ask('delete', sharedReceivablePath, {}, { token })).toMatchObject({ msg: '该款项已有收入分配，请先调整分配' })
  expect((await moneyOf(token, freight())).totals).toMatchObject({ yd_: '68000.00', sjcb: '1799.40' })
  const page = async (token: string) => (await server.request(`/wap/finance?${new URLSearchParams({ ...freight(), token })}`)).text()
  expect(await page(token)).toMatch(/应收金额<\/span><b>68,000.00 元/)
  expect(await page(await signIn('shenyifan'))).toContain('案件不存在或无权限查看')
})

test('a project shows the money of its cases too, a client that of its projects and cases, each once', async () => {
  const token = await signIn('chenli')
  const project = await moneyOf(token, compliance())
  const client = await moneyOf(token, buyer())
  const kinds = (all: Row[]) => [...new Set(all.map(({ linktype }) => linktype))].sort()
  expect([kinds(project.receivables), kinds(client.receivables)]).toEqual([
    [1, 2],
    [1, 2, 3],
  ])
  expect(new Set(client.expenses.map(({ id }) => id)).size).toBe(client.expenses.length)
})

test('money is visible only with the right to see it on its matter', () => {
  const kinds = ['Expense', 'Receive', 'Distribution'] as const
  for (const user of users.all()) {
    for (const type of [1, 2, 3] as MatterType[]) {
      const kind = kinds[type - 1]!
      const { text, values } = mattersWith(kind, type, user)
      const visibleIds = queryRows<{ id: number }>(`SELECT id FROM ${tableNames[type]} WHERE ${text} ORDER BY id`, values).map(
        ({ id }) => id,
      )
      const visibleMatters = matterTables[type].all().filter((matter) => rightsOn(type, matter, user)?.may(moneyRight('view', type, kind)))
      expect(visibleIds, `${user.real_name} ${type}`).toEqual(visibleMatters.map(({ id }) => id))
    }
  }
})

test('a user’s own money is what they collect or spend, and all on the matters that they work on or have recorded', () => {
  // Receivables stored before the `org_id` column existed.
  run('UPDATE receivables SET org_id = NULL')
  fillOrgColumn()
  const firm = orgs.find({ name: '明澄律师事务所' })!
  for (const user of users.all().filter((it) => rightsIn(it, firm).role !== 'client')) {
    const call = { user, org: firm, rights: rightsIn(user, firm) }
    const orgIds = canSeeMoney(call) ? orgIdsWithin(firm) : []
    const isOwn = ({ linktype, linkid, org_id }: { linktype: MatterType; linkid: number; org_id?: number }, isOwnRecord: boolean) => {
      const matter = matterTables[linktype].get(linkid)
      const isHandled = matter?.user_id === user.id || workers.find({ type: linktype, matter_id: linkid, user_id: user.id })
      return orgIds.includes((matter ?? { org_id }).org_id ?? 0) && (isOwnRecord || Boolean(isHandled))
    }
    const expected = {
      receivables: receivables.all().filter((it) => isOwn(it, Boolean(instalments.find({ receivable_id: it.id, uid: user.id })))),
      instalments: instalments.all().filter((it) => isOwn(receivables.get(it.receivable_id)!, it.uid === user.id)),
      expenses: expenses.all().filter((it) => isOwn(it, it.uid === user.id)),
    }
    for (const kind of ['receivables', 'instalments', 'expenses'] as const) {
      const { text, values } = moneyInSpace(call, false)[kind]
      const found = queryRows<{ id: number }>(`SELECT id FROM ${kind} WHERE ${text} ORDER BY id`, values)
      expect(found, `${user.real_name} ${kind}`).toEqual(expected[kind].map(({ id }) => ({ id })))
    }
  }
})

test('the workbench includes expenses without a matter: a user’s own, or all with the right to see them', async () => {
  const [chen, shen] = await Promise.all(['chenli', 'shenyifan'].map(signIn))
  const spentAmount = async (token: string, type: string) =>
    Number((await ask('get', 'analytics/workbench/financeSummary', { type }, { token })).data.summary.amount_zhichu)
  const spentAmounts = () =>
    Promise.all([spentAmount(chen!, '1'), spentAmount(chen!, '2'), spentAmount(shen!, '1'), spentAmount(shen!, '2')])
  const previousAmounts = await spentAmounts()
  const { id: uid, org_id } = users.find({ email: 'chenli@example.com' })!
  expenses.insert({ org_id, uid, linktype: 1, linkid: 0, title: '书籍', amount: 10_000, payer: 3, rstatus: 1 })
  expect((await spentAmounts()).map((sum, at) => Math.round(sum - previousAmounts[at]!))).toEqual([100, 100, 0, 0])
})

test('an expense without a matter is listed among all types of matters, but not among cases', async () => {
  const token = await signIn('chenli')
  const { id: uid, org_id } = users.find({ email: 'chenli@example.com' })!
  expenses.insert({ org_id, uid, linktype: 1, linkid: 0, title: '办公室租金', amount: 10_000, hdate: '2026-01-01', payer: 3, rstatus: 0 })
  for (const path of ['expense', 'fundflow'])
    for (const [linktype, count] of Object.entries({ '': 1, '1,2,3': 1, '1': 0 }))
      expect((await ask('get', path, { linktype, keyword: '办公室租金' }, { token })).data.data, `${path} ${linktype}`).toHaveLength(count)
})

test('an assistant cannot see or delete the money of a matter', async () => {
  const token = await signIn('hexiaoyu')
  const plant = { linkid: idOf('cases', 'case_name', '禾岸家居诉宏图建设厂房施工合同纠纷案'), linktype: '1' }
  expect((await ask('get', 'finance', plant, { token })).data).toMatchObject({ yd_: '—', zcb: '—' })
  const page = await server.request(`/wap/finance?${new URLSearchParams({ ...plant, token })}`)
  expect(await page.text()).toContain('抱歉，无权限查看')
  const { summary } = (await ask('get', 'analytics/workbench/financeSummary', { type: '1' }, { token })).data
  expect(summary).toMatchObject({ amount_yingshou: '—', amount_zhichu: '—' })
  for (const path of ['expense', 'receivables', 'receiptDistributions/create'])
    expect((await ask('get', path, plant, { token })).code).toBe(1)

  const { id: user_id } = users.find({ email: 'hexiaoyu@example.com' })!
  workers.insert({ type: 2, matter_id: Number(compliance().linkid), user_id, role_id: 9 })
  const expense = expenses.insert({ linktype: 1, linkid: Number(plant.linkid), title: '打印费', amount: 100, feid: 0 })
  const { id, code } = invoices.find({ linktype: 2 })!
  const refusedRequests = [`get invoice/${code}/edit`, `delete invoice/${id}`, `delete expense/${expense.id}`].map((it) => it.split(' '))
  for (const [verb, path] of refusedRequests) expect(await ask(verb!, path!, {}, { token })).toMatchObject({ msg: '无权限操作！' })
})

test('a user can find and read their share of a matter’s income, but not change it', async () => {
  const [zhou, shen, he] = await Promise.all(['zhoumin', 'shenyifan', 'hexiaoyu'].map(signIn))
  const [receivable] = receivables.all({ linktype: 2, linkid: Number(compliance().linkid) })
  const uid = String(users.find({ email: 'shenyifan@example.com' })!.id)
  const share = { receivable_id: String(receivable!.id), type: '案源', amount: '10', ratio: '0.01', uid }
  expect(await ask('post', 'receiptDistributions', share, { token: zhou })).toMatchObject({ code: 0 })
  const [listedReceivable] = (await ask('get', 'receiptDistributions/index', { uid, page: '1' }, { token: shen })).data.data
  expect(listedReceivable.link_type_name).toBe('【项目】禾岸家居供应链合同合规专项')
  const shareKey = { receiptDistribution_id: String(listedReceivable.link_receiptDistributions[0].receiptDistribution_id) }
  expect((await ask('get', 'receiptDistributions/edit', shareKey, { token: shen })).data).toMatchObject({
    may_edit: 0,
    may_delete: 0,
    data: { type: '案源', amount: '10.00' },
  })
  expect((await ask('get', 'receiptDistributions/edit', shareKey, { token: zhou })).data).toMatchObject({ may_edit: 1, may_delete: 1 })
  expect((await ask('put', 'receiptDistributions', { ...share, ...shareKey, amount: '20' }, { token: shen })).code).toBe(1)
  expect((await ask('get', 'receiptDistributions/edit', shareKey, { token: he })).code).toBe(1)
})

test('income can be shared only among members of its own firm, whatever space the user works in', async () => {
  const token = await signIn('luqing')
  const idOfUser = (name: string) => users.find({ email: `${name}@example.com` })!.id
  const { id: org_id } = orgs.insert({ type: 2, pid: 0, name: '另一个团队' })
  members.insert({ org_id, user_id: idOfUser('luqing'), role: 'owner' })
  members.insert({ org_id, user_id: idOfUser('suwei'), role: 'lawyer' })
  const { id } = receivables.find({ linktype: 2, linkid: Number(compliance().linkid) })!
  const giveShare = (name: string) => {
    const share = { receivable_id: String(id), type: '案源', amount: '1', uid: String(idOfUser(name)) }
    return ask('post', 'receiptDistributions', share, { token, headers: { cookie: `oa_storage_user_org_id=${org_id}` } })
  }
  expect(await giveShare('suwei')).toMatchObject({ code: 1, msg: '该成员不属于本组织' })
  expect(await giveShare('zhoumin')).toMatchObject({ code: 0 })

  // The receivable cannot move to another organisation either.
  const teamSession = { token, headers: { cookie: `oa_storage_user_org_id=${org_id}` } }
  const { id: linkid } = (await ask('post', 'lawcases', { case_name: '团队案件', type: '1' }, teamSession)).data
  const moved = await ask('put', `receivables/${id}`, { linktype: '1', linkid: String(linkid) }, teamSession)
  expect(moved).toMatchObject({ code: 1, msg: '该案件属于其他组织，不能关联' })
})

test('money moves only between matters of one organisation, and both matters log it', async () => {
  const chen = await signIn('chenli')
  const qian = await signIn('qianyun')
  const { id: uid } = users.find({ email: 'chenli@example.com' })!
  const { id: personalOrgId } = orgs.insert({ type: 1, pid: 0, name: '个人空间' })
  members.insert({ org_id: personalOrgId, user_id: uid, role: 'owner' })
  const personalSession = { token: chen, headers: { cookie: `oa_storage_user_org_id=${personalOrgId}` } }
  const otherCase = { linktype: '1', linkid: idOf('cases', 'case_name', '海川服饰诉博闻文化著作权许可使用合同纠纷案') }
  const ownCase = {
    linktype: '1',
    linkid: String((await ask('post', 'lawcases', { case_name: '自己的案件', type: '1' }, personalSession)).data.id),
  }
  const latestLogName = ({ linkid }: { linkid: string }) =>
    queryRows<{ name: string }>('SELECT name FROM log_entries WHERE linktype = 1 AND linkid = ? ORDER BY id DESC LIMIT 1', [linkid])[0]!
      .name

  const expense = { title: '翻译费', amount: '80', hdate: '2026-03-05', payer: '3', uid: String(uid) }
  const { id } = (await ask('post', 'expense', expense, personalSession)).data
  const changeExpense = (data: object, options: object = { token: chen }) =>
    ask('put', `expense/${id}`, data as Record<string, string>, options)
  expect(await changeExpense(freight(), personalSession)).toMatchObject({ code: 0 })
  expect(await changeExpense(ownCase, personalSession)).toMatchObject({ code: 1, msg: '该案件属于其他组织，不能关联' })
  expect(await changeExpense(otherCase)).toMatchObject({ code: 0 })
  expect([latestLogName(freight()), latestLogName(otherCase)]).toEqual(['移出了支出', '添加了支出'])
  expect(await changeExpense({ amount: '81' }, { token: qian })).toMatchObject({ code: 0 })
  // Unlinked from the case, the expense still belongs to the firm.
  expect(await changeExpense({ linktype: '1', linkid: '0' })).toMatchObject({ code: 0 })
  expect(expenses.get(id)).toMatchObject({ linkid: 0, org_id: matterTables[1].get(otherCase.linkid)!.org_id, amount: 8100 })

  const receivable = { ...freight(), title: '加急费', r_amount: '10', effective_amount: '0' }
  const { id: receivableId } = (await ask('post', 'receivables', receivable, { token: chen })).data
  expect(await ask('put', `receivables/${receivableId}`, ownCase, personalSession)).toMatchObject({
    code: 1,
    msg: '该案件属于其他组织，不能关联',
  })
  expect(await ask('put', `receivables/${receivableId}`, otherCase, { token: chen })).toMatchObject({ code: 0 })
  expect([latestLogName(freight()), latestLogName(otherCase)]).toEqual(['移出了收款', '添加了收款'])
  expect(await ask('put', `receivables/${receivableId}`, compliance(), { token: chen })).toMatchObject({ code: 0 })
  expect(receivables.get(receivableId)!.org_id).toBe(matterTables[2].get(compliance().linkid)!.org_id)
})

test('the workbench still loads when a sum is larger than a number can hold exactly', async () => {
  const { id: receivable_id } = receivables.insert({
    org_id: orgs.find({ name: '明澄律师事务所' })!.id,
    linktype: 1,
    linkid: Number(freight().linkid),
    title: '律师费',
    r_amount: 1,
    effective_amount: 0,
  })
  for (let n = 0; n < 2; n++) instalments.insert({ receivable_id, amount: Number.MAX_SAFE_INTEGER * 1000, status: 2 })
  expect(await ask('get', 'analytics/workbench/financeSummary', { type: '2' }, { token: await signIn('chenli') })).toMatchObject({
    code: 0,
  })
  instalments.remove({ receivable_id })
  receivables.remove({ id: receivable_id })
})

test('an invoice keeps the values of its form, and its picture is deleted with it', async () => {
  const token = await signIn('luqing')
  const { linkid: pr_id } = compliance()
  const policy = { file_type: 'casefile', linkid: '0', type: '6', ext: 'png', size: '7' }
  const { data: permit } = await ask('get', 'getOssPolicy', policy, { token })
  const form = new FormData()
  const key = permit.dir + permit['callback-var']['x:uniqid_filename']
  for (const [name, value] of Object.entries({ policy: permit.policy, signature: permit.signature, key })) form.append(name, value)
  form.append('file', new File(['picture'], '发票.png'))
  const uploadedFile = await (
    await server.request('/oss/', { method: 'POST', headers: { authorization: `Bearer ${token}` }, body: form })
  ).json()

  const invoice = { title: '禾岸', type: '2', date: '2026-03-05', money: '1,000.5', apply_uid_text: '陆青', pr_id, cl_id: '0', mark: '' }
  const wrong = await ask('post', 'invoice', { ...invoice, money: '1.005' }, { token })
  expect(wrong).toMatchObject({ code: 1, msg: '金额最多两位小数' })
  const { data } = await ask('post', 'invoice', { ...invoice, file_tem_ids: String(uploadedFile.data.file_id) }, { token })
  const listedInvoices: Row[] = (await ask('get', 'invoice', { pr_id }, { token })).data.data
  expect(listedInvoices[0]).toMatchObject({ id: data.id, type_text: '增值税普通', money: '1000.50' })
  expect(listedInvoices).toHaveLength(4)
  // A client's invoice is listed with its project only if the user may see the client's invoices.
  workers.remove({ type: 3, matter_id: Number(buyer().linkid) })
  expect((await ask('get', 'invoice', { pr_id }, { token })).data.data).toHaveLength(3)

  await ask('put', `invoice/${data.id}`, { title: '禾岸家居' }, { token })
  const { invoice_arr } = (await ask('get', `invoice/${listedInvoices[0]!.code}/edit`, {}, { token })).data
  expect(invoice_arr).toMatchObject({ title: '禾岸家居', money: '1000.50', pr_data: { pr_name: '禾岸家居供应链合同合规专项' } })
  expect(invoice_arr.file_arr).toMatchObject([{ file_name: '发票', is_tem_file: 0 }])
  await ask('delete', `invoice/${data.id}`, {}, { token })
  expect(queryRows('SELECT id FROM files WHERE id = ?', [uploadedFile.data.file_id])).toEqual([])
})

test('a deleted matter takes its money along', async () => {
  const token = await signIn('chenli')
  const { linkid } = compliance()
  const [{ pr_code }] = queryRows<{ pr_code: string }>('SELECT pr_code FROM projects WHERE id = ?', [linkid]) as [{ pr_code: string }]
  expect(await ask('post', 'project/batchDelete', { codes: pr_code }, { token })).toMatchObject({ code: 0 })
  expect(queryRows('SELECT id FROM receivables WHERE linktype = 2 AND linkid = ?', [linkid])).toEqual([])
  for (const table of ['instalments', 'shares'])
    expect(queryRows(`SELECT id FROM ${table} WHERE receivable_id NOT IN (SELECT id FROM receivables)`)).toEqual([])
  expect(queryRows('SELECT pr_id FROM invoices')).toEqual([{ pr_id: 0 }])
})

test('the fee that was entered with a new case can be shared out', async () => {
  const token = await signIn('chenli')
  const form = { case_name: '新收案件', type: '1', receive_data: JSON.stringify([{ title: '合同律师费', r_amount: '30000' }]) }
  const { id } = (await ask('post', 'lawcases', form, { token })).data
  const { link_receivables } = (await ask('get', 'receiptDistributions/create', { linktype: '1', linkid: String(id) }, { token })).data
  expect(link_receivables).toMatchObject([{ effective_amount: '30000.00' }])
})

test('amounts are stored, added up and shown without losing a fen', async () => {
  const token = startSession(createUser({ real_name: '独立律师' }))
  // In floating point, each of these amounts times 100 is slightly below a whole number.
  const fees = ['0.29', '8.54', '1,234,567.13'].map((r_amount) => ({ title: '律师费', r_amount }))
  const form = { case_name: '案件', type: '1', c_amount: '1.15', w_fee: '4.35', receive_data: JSON.stringify(fees) }
  const { id } = (await ask('post', 'lawcases', form, { token })).data

  expect((await ask('get', `lawcases/${id}`, {}, { token })).data).toMatchObject({ c_amount: '1.15', w_fee: '4.35' })
  const { summary, receivables } = (await ask('get', 'analytics/workbench/financeSummary', { type: '1' }, { token })).data
  expect(summary).toMatchObject({ amount_yingshou: '1234575.96', amount_daishou: '1234575.96' })
  expect(receivables.map((it: { yingshou_amount: string }) => it.yingshou_amount)).toEqual(['1234567.13', '8.54', '0.29'])
})
