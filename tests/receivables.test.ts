import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { requestAs, setNextAnswer, storedRows } from './app'
import { usePhone } from './browser'
import { button, choose, confirm, goTo, loseAnswer, openMatter, row, sheet, signInOn, textOn, VISIBLE_PAGE, write } from './screen'

const openPhone = usePhone()
const openAs = signInOn(openPhone)
const card = (page: Page, ...texts: string[]) =>
  texts.reduce((cards, hasText) => cards.filter({ hasText }), page.locator(`${VISIBLE_PAGE} .money`).filter({ visible: true }))
const total = (page: Page, name: string) =>
  page
    .locator(`${VISIBLE_PAGE} dl > div`)
    .filter({ visible: true, has: page.getByText(name, { exact: true }) })
    .locator('dd')
    .innerText()
/** The bodies of the requests that change something on this path. */
function recordWrites(page: Page, path: string) {
  const bodies: string[] = []
  page.on('request', (request) => {
    if (request.method() !== 'GET' && new URL(request.url()).pathname.startsWith(`/api/${path}`)) bodies.push(request.postData() ?? '')
  })
  return bodies
}
/** The plan of a receivable that is being written, one payment after the other. */
async function fillPlan(page: Page, ...amounts: string[]) {
  for (const [at, amount] of amounts.entries()) {
    if (at) await button(page, '添加收款计划').tap()
    await row(page, '收款金额：').nth(at).locator('input').fill(amount)
  }
}
const today = () => new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10)

test('a received instalment appears in its receivable, the matter, the ledger and the workbench', async () => {
  const page = await openAs('chenli')
  const income = async () => {
    await textOn(page, '财务信息').tap()
    await textOn(page, '已收金额（万元）').waitFor()
    await expect.poll(() => total(page, '已收金额（万元）')).not.toBe('—')
    return Number(await total(page, '已收金额（万元）'))
  }
  const previousIncome = await income()
  await openMatter(page, 'case', '海川服饰诉博闻文化著作权许可使用合同纠纷案', 'index')
  await textOn(page, '财务情况').tap()
  await textOn(page, '案件收款').tap()
  await button(page, '添加').tap()
  await write(page, '款项名称：', '诉讼保全代理费')
  await write(page, '应收金额：', '10,000')
  await write(page, '可分配金额：', '8000')
  await fillPlan(page, '4000', '6000')
  await row(page, '收款状态：').first().getByText('已收款').tap()
  const writes = recordWrites(page, 'receivables')
  await setNextAnswer('receivables', { do: 'refuse', msg: '请稍后再试' })
  await button(page, '保存').tap()
  await confirm(page, '请稍后再试')
  expect(await row(page, '收款金额：').nth(1).locator('input').inputValue()).toBe('6000')
  await button(page, '保存').dblclick()

  const receivableCard = card(page, '诉讼保全代理费')
  await receivableCard.getByText('部分收回').waitFor()
  expect(writes).toHaveLength(2)
  expect(storedRows('receivables', 'title', '诉讼保全代理费')).toHaveLength(1)
  await expect.poll(() => total(page, '已收金额')).toBe('4000.00')
  await receivableCard.getByRole('button', { name: '收款详情' }).tap()
  await page.waitForURL(/receiptsMydetails/)
  await textOn(page, '部分收回').waitFor()
  expect([await total(page, '已收金额'), await total(page, '待收金额')]).toEqual(['4000.00', '6000.00'])
  const second = card(page, '￥6000.00')
  await second.getByRole('button', { name: '编辑' }).tap()
  await row(page, '收款状态：').getByText('已收款').tap()
  await expect.poll(() => row(page, '收款人：').locator('textarea, input').inputValue()).toBe('陈立')
  await button(page, '保存').tap()
  await textOn(page, '全部已收回').waitFor()

  await second.getByRole('button', { name: '申请收款' }).tap()
  await confirm(page, '尚未成功立案', '去立案')
  await page.waitForURL(/filling\/add\?code=\w+&link_type=1&linkid=\d+/)
  for (let pages = 0; pages < 2; pages++) await page.goBack()
  await receivableCard.getByText('全部已收回').waitFor()
  await expect.poll(() => total(page, '已收金额')).toBe('10000.00')

  await goTo(page, 'packageFinance/report/reportMyfundflow')
  for (const amount of ['+4000.00', '+6000.00']) await card(page, '诉讼保全代理费', amount, today()).waitFor()
  await goTo(page, 'pages/working/index')
  expect(await income()).toBeCloseTo(previousIncome + 1)
  // Under "全部" the user's own figures would be wrong: after a refusal the page shows none.
  await setNextAnswer('analytics/workbench/financeSummary', { do: 'refuse', msg: '请稍后再试' })
  await textOn(page, '筛选').tap()
  await sheet(page).getByText('全部', { exact: true }).tap()
  await sheet(page).getByText('确定', { exact: true }).tap()
  await confirm(page, '请稍后再试')
  expect(await total(page, '已收金额（万元）')).toBe('—')
})

test('the form of a receivable merges what colleagues have changed in its instalments meanwhile', async () => {
  const page = await openAs('chenli')
  const linkid = await openMatter(page, 'case', '禾岸家居诉鲲远物流公路货物运输合同纠纷案', 'index')
  await textOn(page, '财务情况').tap()
  await textOn(page, '案件收款').tap()
  await card(page, '风险收费').getByRole('button', { name: '编辑收款' }).tap()
  const receivable = storedRows('receivables', 'linkid', linkid).find(({ title }) => title === '风险收费')!
  const amounts = row(page, '收款金额：').locator('input')
  await expect.poll(() => amounts.first().inputValue()).not.toBe('')
  await fillPlan(page, '100', '200')
  const requestAsColleague = await requestAs('zhoumin')
  for (const { id } of storedRows('instalments', 'receivable_id', Number(receivable.id)))
    await requestAsColleague('delete', `receiverecord/${id}`)
  await button(page, '保存').tap()
  await confirm(page, '收款计划不存在')
  await expect.poll(() => amounts.count()).toBe(1)
  expect(await amounts.inputValue()).toBe('200')
  await button(page, '保存').tap()
  await card(page, '风险收费').waitFor()
  const instalments = () => storedRows('instalments', 'receivable_id', Number(receivable.id))
  expect(instalments().map(({ amount }) => amount)).toEqual([20_000])

  await card(page, '风险收费').getByRole('button', { name: '编辑收款' }).tap()
  await expect.poll(() => amounts.inputValue()).toBe('200.00')
  await requestAsColleague('put', `receiverecord/${instalments()[0]!.id}`, { status: '2', date_r: today() })
  await write(page, '开票金额：', '50')
  await button(page, '保存').tap()
  await card(page, '风险收费', '全部已收回')
    .or(card(page, '风险收费', '部分收回'))
    .waitFor()
  expect(instalments()).toMatchObject([{ status: 2, date_r: today(), kp_amount: 5_000 }])

  await card(page, '风险收费').getByRole('button', { name: '编辑收款' }).tap()
  await button(page, '添加收款计划').tap()
  await amounts.nth(1).fill('300')
  await loseAnswer(page, `api/receivables/${receivable.id}`)
  await button(page, '保存').tap()
  await page.getByText('网络不流畅，请稍后再试').waitFor()
  await amounts.nth(1).fill('400')
  await button(page, '保存').tap()
  await card(page, '风险收费').waitFor()
  expect(instalments().map(({ amount }) => amount)).toEqual([20_000, 40_000])

  await card(page, '风险收费').getByRole('button', { name: '编辑收款' }).tap()
  await expect.poll(() => amounts.count()).toBe(2)
  await requestAsColleague('put', `receiverecord/${instalments()[1]!.id}`, { status: '2', date_r: today() })
  await amounts.nth(1).fill('100')
  await button(page, '保存').tap()
  await confirm(page, '该款项已收款，请重新打开核对')
  await expect.poll(() => amounts.nth(1).inputValue()).toBe('400.00')
  expect(instalments()[1]).toMatchObject({ amount: 40_000, status: 2 })
})

test('a lawyer reports a payment, finance staff confirm it, and its amount cannot change any more', async () => {
  const lawyer = await openAs('shenyifan')
  await openMatter(lawyer, 'case', '海川服饰诉鲲远物流服务合同纠纷案', 'index')
  await textOn(lawyer, '财务情况').tap()
  await textOn(lawyer, '案件收款').tap()
  await card(lawyer, '分期律师费').getByRole('button', { name: '收款详情' }).tap()
  const payment = card(lawyer, '￥12000.00')
  await payment.getByRole('button', { name: '申请收款' }).tap()
  await expect.poll(() => row(lawyer, '案件：').locator('textarea').inputValue()).toBe('海川服饰诉鲲远物流服务合同纠纷案')
  await write(lawyer, '支付方:', '云栈科技有限公司')
  await button(lawyer, '保存').tap()
  await payment.getByText('待确认').waitFor()

  const accountant = await openAs('qianyun', 'packageFinance/receipts/receiptsApply?type=1')
  await textOn(accountant, '全部申请').tap()
  await card(accountant, '分期律师费', '12000.00').getByRole('button', { name: '更多操作' }).tap()
  await textOn(accountant, '确认到账').tap()
  await card(accountant, '分期律师费', '12000.00').getByText('已确认').waitFor()

  await lawyer.reload()
  await payment.getByText('已收款').waitFor()
  await payment.getByText(today()).waitFor()
  await payment.getByRole('button', { name: '编辑' }).tap()
  await write(lawyer, '收款金额：', '13000')
  await button(lawyer, '保存').tap()
  await confirm(lawyer, '该款项已有申请，不能修改金额或删除')
  expect(await row(lawyer, '收款金额：').locator('input').inputValue()).toBe('13000')
})

test('an arrival is claimed once, for exactly its amount, and is free again if the claim is cancelled', async () => {
  const accountant = await openAs('qianyun', 'packageFinance/receipts/receiptsCollection')
  await button(accountant, '新建认领款项').tap()
  await write(accountant, '收款金额：', '0.30')
  await row(accountant, '收款日期：').tap()
  await sheet(accountant).getByRole('button', { name: '确定' }).tap()
  await write(accountant, '收款方式：', '转账')
  await write(accountant, '支付方:', '零钱付款人')
  await button(accountant, '上传图片').tap()
  const [chooser] = await Promise.all([accountant.waitForEvent('filechooser'), confirm(accountant, '收款认领')])
  await chooser.setFiles({ name: '回单.png', mimeType: 'image/png', buffer: Buffer.from('picture') })
  await textOn(accountant, '回单.png').waitFor()
  await button(accountant, '提交').tap()
  await card(accountant, '零钱付款人').getByText('回单.png').waitFor()

  /** Opens the claim, with a receivable of the user's own for it. */
  async function prepare(user: string) {
    const { id: add_uid } = storedRows('users', 'email', `${user}@example.com`)[0]!
    const filing = storedRows('requests', 'add_uid', Number(add_uid)).find((it) => it.kind === 1 && it.linktype === 1 && it.status === 2)!
    const page = await openAs(user, 'packageFinance/receipts/receiptsCollection')
    await card(page, '零钱付款人').getByRole('button', { name: '去认领' }).tap()
    await choose(page, '合同名称：', String(filing.title))
    await row(page, '关联收款记录：').tap()
    await button(page, '新建收款').tap()
    await write(page, '款项名称：', '零钱')
    await write(page, '应收金额：', '0.30')
    await write(page, '可分配金额：', '0')
    await fillPlan(page, '0.10', '0.20')
    await button(page, '保存').tap()
    return page
  }
  const tick = async (page: Page, ...amounts: string[]) => {
    for (const amount of amounts)
      await page
        .locator(VISIBLE_PAGE)
        .getByRole('checkbox', { name: `实收金额 ${amount}` })
        .first()
        .tap()
    await button(page, '确认').tap()
  }
  const lawyer = await prepare('shenyifan')
  const writes = recordWrites(lawyer, 'FinanceReceipt')
  await tick(lawyer, '0.10')
  await button(lawyer, '提交').tap()
  await lawyer.getByText('待认领款项金额和关联收款金额对不上').waitFor()
  expect(writes).toEqual([])
  await row(lawyer, '关联收款记录：').tap()
  await tick(lawyer, '0.20')

  const colleague = await prepare('luqing')
  await tick(colleague, '0.10', '0.20')
  await button(lawyer, '提交').tap()
  await button(lawyer, '新建认领款项')
    .or(lawyer.locator(`${VISIBLE_PAGE} .bar`))
    .first()
    .waitFor()
  await button(colleague, '提交').tap()
  await confirm(colleague, '该款项已被申请或认领')

  await lawyer.locator(`${VISIBLE_PAGE} .van-dropdown-menu`).tap()
  await lawyer.getByRole('menuitem', { name: '已认领' }).tap()
  await card(lawyer, '零钱付款人').getByRole('button', { name: '取消认领' }).tap()
  await confirm(lawyer, '取消后该条数据将回到待认领状态')
  await card(lawyer, '零钱付款人').waitFor({ state: 'detached' })
  await button(colleague, '提交').tap()
  await colleague.locator(`${VISIBLE_PAGE} .van-dropdown-menu`).tap()
  await colleague.getByRole('menuitem', { name: '已认领' }).tap()
  await card(colleague, '零钱付款人').getByText('待审核').waitFor()

  await goTo(accountant, 'packageFinance/receipts/receiptsApply?type=1')
  await textOn(accountant, '全部申请').tap()
  await card(accountant, '零钱', '0.30', '陆青').getByRole('button', { name: '更多操作' }).tap()
  await textOn(accountant, '确认到账').tap()
  await card(accountant, '零钱', '0.30', '陆青').getByText('已确认').waitFor()
  // The colleague's card still offers to cancel the claim.
  await card(colleague, '零钱付款人').getByRole('button', { name: '取消认领' }).tap()
  await confirm(colleague, '取消后该条数据将回到待认领状态')
  await confirm(colleague, '该认领已审核通过，不能取消')
  await card(colleague, '零钱付款人').getByText('审核通过').waitFor()
  const [arrival] = storedRows('arrivals', 'payer', '零钱付款人')
  expect(storedRows('instalments', 'frid', Number(arrival!.frid)).map(({ amount, status, date_r }) => [amount, status, date_r])).toEqual([
    [10, 2, today()],
    [20, 2, today()],
  ])
})

test('the list shows every receivable once, even after a deletion and a failed page', async () => {
  const page = await openAs('qianyun', 'packageFinance/receipts/receiptsMy')
  const end = page.locator(`${VISIBLE_PAGE} .more`)
  const scroll = async () => {
    const box = page.locator(`${VISIBLE_PAGE} .body`)
    for (const by of [-400, 10_000]) {
      await box.evaluate((it, by) => it.scrollBy(0, by), by)
      await page.waitForTimeout(20)
    }
  }
  await card(page).nth(9).waitFor()
  await card(page).nth(3).getByRole('button', { name: '删除' }).tap()
  await confirm(page, '此操作将删除该记录', '删除')
  await setNextAnswer('receivables', { do: 'refuse', msg: '请稍后再试' })
  await scroll()
  await confirm(page, '请稍后再试')
  while (await end.count()) await scroll()

  const { data } = await (await requestAs('qianyun'))('get', 'receivables', { receivable_status: '1,2', pageSize: '1000' })
  const receivables: Record<string, string>[] = data
  expect(receivables.length).toBeGreaterThan(50)
  const visibleReceivables = (await card(page).allInnerTexts()).map((text) => /应收金额：(.+)[\s\S]*】(.+)/.exec(text)!.slice(1))
  expect(visibleReceivables).toEqual(receivables.map(({ r_amount, linkid_text }) => [r_amount, linkid_text]))

  await card(page).last().getByRole('button', { name: '编辑收款' }).tap()
  const matter = row(page, '案件：').locator('textarea')
  await expect.poll(() => matter.inputValue()).toBe(receivables.at(-1)!.linkid_text)
  await write(page, '备注：', '已核对')
  await button(page, '保存').tap()
  await card(page, receivables.at(-1)!.linkid_text!, '已核对').waitFor()
})

test('users without the right to the team’s money see only their own, in the lists that they may open', async () => {
  const page = await openAs('luqing', 'pages/me/index')
  await button(page, '切换空间').tap()
  await page.locator('.spaces').getByText('运河商事团队').tap()
  await page.locator(`${VISIBLE_PAGE} .head`).getByText('运河商事团队').waitFor()
  await goTo(page, 'pages/finance/index')
  const expectOnlyOwn = async () => {
    await card(page, '差旅费').waitFor()
    expect(await card(page).filter({ hasNotText: '发生人：陆青' }).count()).toBe(0)
  }
  await expectOnlyOwn()
  await textOn(page, '筛选').tap()
  await sheet(page).getByText('陈立', { exact: true }).tap()
  await page.getByText('抱歉，无权限操作！').waitFor()
  for (const name of ['重置', '确定']) await sheet(page).getByRole('button', { name }).tap()
  await expectOnlyOwn()
  await textOn(page, '应收款项').tap()
  await card(page, '合同律师费').waitFor()
  expect(await card(page).allInnerTexts()).toEqual([expect.stringContaining('恒昱医疗诉星澜科技买卖合同纠纷案')])

  await page.evaluate(() => {
    const rights = JSON.parse(localStorage.getItem('oa_storage_aca')!) as Record<'page', { front_name: string }[]>
    const left = { ...rights, page: rights.page.filter(({ front_name }) => front_name !== 'fundflow') }
    localStorage.setItem('oa_storage_aca', JSON.stringify(left))
  })
  await goTo(page, 'pages/finance/index')
  const selectedTab = page.locator(VISIBLE_PAGE).getByRole('tab', { selected: true })
  await expect.poll(() => selectedTab.innerText()).toBe('费用支出')
  await textOn(page, '工作台').tap()
  await page.locator(`${VISIBLE_PAGE} .shortcuts`).first().waitFor()
  await button(page, '实收记录').tap()
  await expect.poll(() => selectedTab.innerText()).toBe('实收记录')
  await card(page, '合同律师费').waitFor()
})
