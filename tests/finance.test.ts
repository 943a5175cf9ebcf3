import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setNextAnswer, storedRows } from './app'
import { swipe, usePhone } from './browser'
import { button, confirm, openMatter, row, signInOn, textOn, VISIBLE_PAGE, write } from './screen'

const openPhone = usePhone()

const card = (page: Page, title: string) => page.locator(`${VISIBLE_PAGE} .card`).filter({ hasText: title })
const openAs = signInOn(openPhone)
async function openMoney(page: Page, kind: 'case' | 'project', name: string) {
  await openMatter(page, kind, name, 'index')
  await textOn(page, '财务情况').tap()
  await textOn(page, '财务概览').waitFor()
}
const total = (page: Page, name: string) => page.locator(`${VISIBLE_PAGE} dl > div`).filter({ hasText: name }).locator('dd').innerText()

const freightCase = '禾岸家居诉鲲远物流公路货物运输合同纠纷案'

test('the totals of a case change only after the server has deleted an expense', async () => {
  const page = await openAs('chenli')
  await openMoney(page, 'case', freightCase)
  await expect.poll(() => total(page, '总支出')).toBe('32037.90')
  const outlay = card(page, '差旅费')
  await outlay.tap({ trial: true })
  const { x, y, width } = (await outlay.boundingBox())!
  const remove = async () => {
    await swipe(page, [x + width - 20, y + 20], [x + 20, y + 20])
    await outlay.getByRole('button', { name: '删除' }).tap()
    await confirm(page, '此操作将删除该记录', '删除')
  }
  const [{ id }] = storedRows('expenses', 'title', '差旅费') as [{ id: number }]
  await setNextAnswer(`expense/${id}`, { do: 'refuse', msg: '稍后再试' })
  await remove()
  await confirm(page, '稍后再试')
  expect(await outlay.count()).toBe(1)
  await remove()
  await outlay.waitFor({ state: 'detached' })
  await expect.poll(() => total(page, '总支出')).toBe('30177.40')
})

test('an expense can be submitted for reimbursement only when its case is filed', async () => {
  const page = await openAs('chenli')
  const apply = async (name: string) => {
    await openMoney(page, 'case', name)
    await button(page, '立即申请').tap()
  }
  await apply('海川服饰诉博闻文化著作权许可使用合同纠纷案')
  await confirm(page, '该记录对应的案件尚未成功立案，请先进行立案操作~', '去立案')
  await page.waitForURL(/filling\/add\?code=\w+&link_type=1&linkid=\d+/)
  await apply('恒昱新材料诉拓野科技承揽合同纠纷案')
  await confirm(page, '该记录对应的案件正在立案审核过程中~', '去查看')
  await page.waitForURL(/firm-detail\/index\?code=\w+&type=1/)
  await apply('启衡医疗器械诉星澜科技买卖合同纠纷案')
  await page.waitForURL(/expense\/child\/reimbur\/index\?.*financeType=finance/)
})

test('a case does not show the shares of another case whose name begins the same', async () => {
  const page = await openAs('chenli')
  await openMoney(page, 'case', '启衡医疗器械诉星澜科技买卖合同纠纷案')
  await textOn(page, '收入分配').tap()
  await textOn(page, '一审律师费').waitFor()
  expect(await card(page, '二审律师费').count()).toBe(0)
})

test('an invoice is stored with its picture, and its form keeps its values when it is refused', async () => {
  const page = await openAs('luqing')
  await openMoney(page, 'project', '禾岸家居供应链合同合规专项')
  await textOn(page, '发票管理').tap()
  await button(page, '添加').tap()
  expect(await row(page, '关联项目：').locator('textarea').inputValue()).toBe('禾岸家居供应链合同合规专项')
  await write(page, '发票抬头：', '杭州禾岸家居有限公司第三期')
  await write(page, '发票金额：', '6万')
  await button(page, '上传图片').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), confirm(page, '为了【上传发票】功能')])
  await chooser.setFiles({ name: '发票.png', mimeType: 'image/png', buffer: Buffer.from('picture') })
  await textOn(page, '发票.png').waitFor()
  await button(page, '保存').tap()
  await confirm(page, '金额必须是数字')
  await write(page, '发票金额：', '60,000')
  await button(page, '保存').tap()

  await textOn(page, '杭州禾岸家居有限公司第三期').tap()
  await textOn(page, '发票.png').waitFor()
  expect(await row(page, '发票金额：').locator('input').inputValue()).toBe('60000.00')
  // Nothing has changed, so the first tap sends nothing.
  const sentChanges: string[] = []
  page.on('request', (request) => request.method() === 'PUT' && sentChanges.push(request.postData()!))
  await button(page, '保存').tap()
  await write(page, '发票申请人：', '陆青')
  await button(page, '保存').tap()
  await card(page, '杭州禾岸家居有限公司第三期').getByText('陆青').waitFor()
  expect(sentChanges).toHaveLength(1)
})
