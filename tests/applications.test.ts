import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { requestAs, setNextAnswer, storedRows } from './app'
import { usePhone } from './browser'
import { button, confirm, goTo, pick, row, sheet, signInOn, textOn, VISIBLE_PAGE, write } from './screen'

const openPhone = usePhone()

const openAs = signInOn(openPhone)
const card = (page: Page, ...texts: string[]) =>
  texts.reduce((cards, hasText) => cards.filter({ hasText }), page.locator(`${VISIBLE_PAGE} .card`))

/** A receivable of a filed case, as 陈立 would write it down. */
async function createReceivable(caseName: string, title: string, effective_amount: string, ...amounts: string[]) {
  const ask = await requestAs('chenli')
  const record_data = JSON.stringify(amounts.map((amount) => ({ amount, kp_amount: amount, status: 1 })))
  const [matter] = storedRows('cases', 'case_name', caseName)
  const r_amount = String(amounts.reduce((sum, amount) => sum + Number(amount), 0).toFixed(2))
  const form = { linktype: '1', linkid: String(matter!.id), title, r_amount, effective_amount, record_data }
  const { id } = await ask('post', 'receivables', form)
  return { id: id as number, code: matter!.case_code as string }
}

test('an invoice request must match the sum of the selected instalments, and keeps its title', async () => {
  const { id, code } = await createReceivable('禾岸诉李思服务合同争议案', '拍照费', '0', '0.10', '0.20')
  const page = await openAs('shenyifan', `packageFinance/receipts/receiptsMydetails?id=${id}&code=${code}`)
  await button(page, '申请开票').first().tap()
  const amount = page.locator(VISIBLE_PAGE).locator('.van-field').filter({ hasText: '开票金额：' }).locator('input')
  await expect.poll(() => amount.inputValue()).toBe('0.10')
  await write(page, '抬头名称：', '云栈科技有限公司第二期')
  await pick(page, '审批流程：', '普通立案审批')
  await button(page, '点击关联').tap()
  await page.getByLabel('实收金额 0.20').tap()
  await button(page, '确认').tap()
  const total = textOn(page, '关联款项中的开票总额：0.30')
  await total.waitFor()
  await setNextAnswer('receivables', { do: 'fail' })
  await button(page, '点击关联').tap()
  await confirm(page, '操作出现异常')
  await textOn(page, '加载失败，下拉重试').waitFor()
  expect(await button(page, '确认').count()).toBe(0)
  await page.goBack()
  await total.waitFor()
  await amount.fill('0.31')
  await button(page, '提交').tap()
  await page.getByText('发票金额不等于案件中关联的发票金额总额，请确认').waitFor()
  await amount.fill('0.30')
  await button(page, '提交').tap()
  await page.waitForURL(/firm-detail\/index\?code=/)
  await page.goBack()
  await expect.poll(() => button(page, '审核中').count()).toBe(2)

  const [request] = storedRows('requests', 'title', '云栈科技有限公司第二期')
  await goTo(page, 'packageFinance/firmbill/firmbillApply?type=1')
  await card(page, '云栈科技有限公司第二期', '0.30').waitFor()
  const accountant = await openAs('qianyun', `packageFinance/firmbill/child/invoice-apply/index?id=${request!.id}&code=${request!.code}`)
  await write(accountant, '备注：', '随合同寄出')
  expect(await row(accountant, '抬头名称：').locator('textarea').inputValue()).toBe('云栈科技有限公司第二期')
  await button(accountant, '提交').tap()
  await row(accountant, '备注：').waitFor({ state: 'detached' })
  expect(storedRows('requests', 'id', request!.id as number)).toMatchObject([{ title: '云栈科技有限公司第二期', amount: 30 }])
})

test('an expense is submitted for reimbursement once, and the form keeps its text while offline', async () => {
  const page = await openAs('chenli', 'packageFinance/expense/my')
  const outlay = card(page, '查档费', '启衡医疗器械诉星澜')
  await outlay.getByRole('button', { name: '立即申请' }).tap()
  await pick(page, '审批流程：', '普通立案审批')
  await write(page, '备注：', '票据已交')
  await page.context().setOffline(true)
  await button(page, '提交').tap()
  await page.getByText('网络不流畅').first().waitFor()
  await page.context().setOffline(false)
  expect(await row(page, '备注：').locator('textarea').inputValue()).toBe('票据已交')
  await button(page, '提交').tap()
  await card(page, '查档费', '审核中').waitFor()
  await goTo(page, 'packageFinance/expense/my')
  await outlay.getByRole('button', { name: '审核中' }).waitFor()
})

test('shares cannot exceed the income, and a refused form keeps its values', async () => {
  const matter = '禾岸家居诉星澜新材料买卖合同纠纷案'
  await createReceivable(matter, '顾问费', '300', '300')
  const openShareForm = async () => {
    const page = await openAs('zhoumin', 'packageFinance/distribution/distributionAll')
    await button(page, '新建收入分配').tap()
    await row(page, '案件：').tap()
    await sheet(page).getByText(matter, { exact: true }).tap()
    await sheet(page).getByText('完成', { exact: true }).tap()
    await pick(page, '关联收款：', '可分配金额(300.00元)')
    await write(page, '分配类型：', '承办')
    return page
  }
  const [page, other] = await Promise.all([openShareForm(), openShareForm()])
  await write(page, '分配金额：', '100')
  expect(await row(page, '分配比例：').locator('input').inputValue()).toBe('33.33')
  await write(other, '分配比例：', '80')
  await button(page, '提交').tap()
  await card(page, '顾问费', '100.00').waitFor()
  await button(other, '提交').tap()
  await confirm(other, '分配金额不能大于待分配金额')
  await write(other, '分配金额：', '200')
  await row(other, '分配律师：').tap()
  await sheet(other).getByText('陈立', { exact: true }).tap()
  await sheet(other).getByText('完成', { exact: true }).tap()
  await button(other, '提交').tap()
  await card(other, '顾问费', '200.00', '陈立').waitFor()
  const colleague = await openAs('chenli', 'packageFinance/distribution/distributionMy')
  await card(colleague, '顾问费', '200.00').waitFor()
  expect(await card(colleague, '顾问费').count()).toBe(1)
})

test('changing a choice clears the fields that depend on it', async () => {
  const caseName = '禾岸诉李思服务合同争议案'
  await createReceivable(caseName, '复印费', '500', '7')
  const choose = async (label: string, name: string) => {
    await row(page, label).tap()
    await sheet(page).getByText(name, { exact: true }).tap()
    await sheet(page).getByText('完成', { exact: true }).tap()
    await sheet(page).waitFor({ state: 'hidden' })
  }
  const value = (label: string) => row(page, label).locator('input').inputValue()

  const page = await openAs('shenyifan', 'packageFinance/receipts/component/saveFirmClaimed?type=2')
  await choose('合同名称：', caseName)
  await row(page, '关联收款记录：').tap()
  await page.getByLabel('实收金额 7.00').tap()
  await button(page, '确认').tap()
  const sum = () => row(page, '关联款项实收金额：').innerText()
  await expect.poll(sum).toContain('7.00')
  await pick(page, '合同类型：', '项目合同')
  await expect.poll(sum).toContain('0.00')

  await goTo(page, 'packageFinance/distribution/child/distribution-edit/index?source=finance')
  await choose('案件：', caseName)
  await pick(page, '关联收款：', '可分配金额(500.00元)')
  await write(page, '分配金额：', '100')
  await pick(page, '关联类型：', '项目')
  await row(page, '关联收款：').getByPlaceholder('请先选择关联对象').waitFor()
  expect(await value('分配金额：')).toBe('')
})

test('a lawyer submits, withdraws and deletes a request in its list, and finance staff see all requests', async () => {
  const page = await openAs('luqing', 'packageFinance/expense/firmexpense')
  const draft = card(page, '公证处调档费')
  const choose = async (action: string) => {
    await draft.getByRole('button', { name: '更多操作' }).tap()
    await sheet(page).getByRole('button', { name: action, exact: true }).tap()
  }
  await draft.getByText('待提交').waitFor()
  expect(await textOn(page, '全部申请').count()).toBe(0)
  const [request] = storedRows('requests', 'title', '公证处调档费')
  await setNextAnswer(`firmexpense/${request!.id}`, { do: 'refuse', msg: '稍后再试' })
  await choose('立即申请')
  await confirm(page, '稍后再试')
  await draft.getByText('待提交').waitFor()
  await choose('立即申请')
  await draft.getByText('审核中').waitFor()

  const accountant = await openAs('qianyun', 'packageFinance/expense/firmexpense')
  await textOn(accountant, '全部申请').tap()
  await card(accountant, '公证处调档费', '陆青').waitFor()
  await choose('撤回')
  await draft.getByText('待提交').waitFor()
  await choose('删除')
  await confirm(page, '删除', '删除')
  await draft.waitFor({ state: 'detached' })
})

test('a filing is found by its party and locked by a partner, not by a lawyer', async () => {
  const page = await openAs('zhoumin', 'packageFinance/contract/contractCase')
  await textOn(page, '全部合同').tap()
  await textOn(page, '筛选').tap()
  await page.locator('h3:text("当事人名称") + .van-field input').fill('韩子云')
  await button(page, '确定').tap()
  const filing = card(page, '韩子云诉上海市市场监督管理局行政强制案')
  const lock = async (action: string) => {
    await filing.getByRole('button', { name: '更多操作' }).tap()
    await sheet(page).getByRole('button', { name: action, exact: true }).tap()
  }
  await filing.waitFor()
  await expect.poll(() => card(page).count()).toBe(1)
  // A filter that was typed and not confirmed has no effect, not even after the return from another page.
  await textOn(page, '筛选').tap()
  await page.locator('h3:text("当事人名称") + .van-field input').fill('无此人')
  await page.touchscreen.tap(10, 400)
  await filing.tap()
  await page.waitForURL(/firm-detail/)
  const reloadedList = page.waitForResponse(/firmcase\?/)
  await page.goBack()
  expect(new URL((await reloadedList).url()).searchParams.get('privyc_name')).toBe('韩子云')
  await lock('锁定')
  await filing.getByLabel('已锁定').waitFor()
  await lock('解锁')
  await filing.getByLabel('未锁定').waitFor()
  const other = await openAs('shenyifan', 'packageFinance/contract/contractCase')
  await card(other, '申请人：沈一帆').first().waitFor()
  expect(await textOn(other, '全部合同').count()).toBe(0)
})
