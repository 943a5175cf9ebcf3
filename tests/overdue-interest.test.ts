import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { APP_URL } from './app'
import { usePhone } from './browser'

const openPhone = usePhone()

const row = (page: Page, label: string) => page.locator('.van-field', { has: page.getByText(label, { exact: true }) })

/** Turns the wheels of the open picker. */
async function pick(page: Page, ...choices: string[]) {
  const picker = page.locator('.van-popup:visible')
  for (const [at, choice] of choices.entries()) {
    const wheel = picker.locator('.van-picker-column').nth(at)
    await wheel.getByText(choice, { exact: true }).dispatchEvent('click')
    await wheel.locator('.van-picker-column__item--selected', { hasText: choice }).waitFor()
  }
  await picker.getByText('确定').tap()
  await picker.waitFor({ state: 'hidden' })
}
async function choose(page: Page, label: string, choice: string) {
  await row(page, label).tap()
  await pick(page, choice)
}
const calculate = (page: Page) => page.getByRole('button', { name: '计算', exact: true }).tap()
const results = async (page: Page) => (await page.locator('.card').innerText()).replace(/\s+/g, ' ')

test('a guest can calculate overdue interest at the benchmark rate and then at the LPR', async () => {
  const page = await openPhone(`${APP_URL}#/packageTool/break-fee/index`)
  await page.addStyleTag({ content: '* { transition-duration: 0s !important; animation-duration: 0s !important }' })
  await row(page, '标的额/元').locator('input').fill('100000')
  await page.keyboard.press('Enter')
  await page.getByText('请选择开始时间').waitFor()
  await page.getByPlaceholder('请选择开始日期').tap()
  await pick(page, '2019', '08', '01')
  await page.getByPlaceholder('请选择结束日期').tap()
  await pick(page, '2019', '09', '30')

  await choose(page, '利率方式', 'LPR利率')
  await calculate(page)
  await page.getByText('LPR首次发布时间2019-08-20， 开始时间不可小于首次发布时间').waitFor()
  await page.getByText('LPR首次发布时间').waitFor({ state: 'hidden' })

  await choose(page, '利率方式', '基准利率+LPR利率')
  await choose(page, '贷款的计算方式', '分段利率')
  await choose(page, '贷款基准利率档次', '六个月以内')
  await choose(page, 'LPR的计算方式', '分段利率')
  await choose(page, 'LPR档次', '一年期LPR')
  await calculate(page)
  await page.getByText('723.88').waitFor()
  expect(await results(page)).toContain('逾期天数： 61 总额： 723.88元')
  expect(await results(page)).toContain('2019-08-20 2019-09-19 31 4.25% 100000*(4.25%÷360)*31 = 365.97')

  // From 2014-11-22 on there are three terms instead of five: the term has to be chosen again.
  await choose(page, '贷款的计算方式', '指定利率')
  await choose(page, '基准利率公布日期', '2015-10-24')
  expect(await row(page, '贷款基准利率档次').innerText()).not.toContain('六个月以内')
  await choose(page, '贷款基准利率档次', '一年以内')
  await choose(page, '贷款的计算方式', '分段利率')
  expect(await row(page, '贷款基准利率档次').innerText()).not.toContain('一年以内')

  await page.getByRole('button', { name: '重置' }).tap()
  await page.getByText('723.88').waitFor({ state: 'hidden' })
  await choose(page, '利率方式', '基准利率+LPR利率')
  expect(await results(page)).toContain('总计 0 0.00')
  expect(await row(page, 'LPR档次').innerText()).toContain('一年期LPR')
})
