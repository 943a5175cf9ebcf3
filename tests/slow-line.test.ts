import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setNextAnswer, storedRows } from './app'
import { swipe, usePhone } from './browser'
import { button, confirm, loseAnswer, signInOn, textOn, VISIBLE_PAGE } from './screen'

const openPhone = usePhone()
const openAs = signInOn(openPhone)
const back = (page: Page) => page.locator(`${VISIBLE_PAGE} .van-nav-bar__left`).tap()

test('a list scrolls to its end, and every swipe moves it', async () => {
  const page = await openAs('chenli')
  await page.locator(`${VISIBLE_PAGE} .tabbar`).getByText('案件').tap()
  await button(page, '我的').tap()
  const answer = page.waitForResponse((response) => response.url().includes('lawcases/list'))
  await page.getByText('全部案件').tap()
  await answer
  await page.locator('.van-dropdown-item').filter({ visible: true }).waitFor({ state: 'hidden' })
  // However busy this machine is, an answer takes longer than two swipes.
  let swipes = 0
  await page.route('**/lawcases/list*', async (route) => {
    const swipesAtRequest = swipes
    await expect.poll(() => swipes, { timeout: 30_000 }).toBeGreaterThan(swipesAtRequest + 1)
    await route.continue()
  })
  const top = () => page.locator(`${VISIBLE_PAGE} > .body`).evaluate((box) => box.scrollTop)
  const end = page.getByText('没有更多数据了')
  for (let previousTop = -1; !(await end.isVisible()); ) {
    const now = await top()
    expect(now).toBeGreaterThan(previousTop)
    previousTop = now
    await swipe(page, [200, 700], [200, 200], 100)
    swipes++
  }
  expect(await page.locator(`${VISIBLE_PAGE} article`).count()).toBeGreaterThan(100)
})

test('a form can be filled in while a document is read, and left while it loads', async () => {
  const page = await openAs('chenli')
  await page.route('**/api/**', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 400))
    await route.continue().catch(() => undefined)
  })
  const openForm = async () => {
    await page.locator(VISIBLE_PAGE).getByText('新建案件').tap()
    await page.waitForURL(/case\/create/)
  }
  await setNextAnswer('lawcases/create', { do: 'delay', ms: 20_000 })
  await openForm()
  await page.getByText('加载中').waitFor()
  await back(page)
  await page.waitForURL(/pages\/working/)

  await openForm()
  await page.locator(VISIBLE_PAGE).getByText('陈立').waitFor()
  await setNextAnswer('aiChat/getFileContent', { do: 'delay', ms: 20_000 })
  await page.getByText('AI智能表单填充').tap()
  await page.getByText('系统文件').tap()
  const upload = page.frameLocator('iframe')
  await upload.locator('input').setInputFiles({ name: '起诉状.txt', mimeType: 'text/plain', buffer: Buffer.from('案由：借款') })
  await upload.getByText('已上传').waitFor()
  await back(page)
  await page.getByText('文字识别中...').waitFor()
  const name = page.locator(`${VISIBLE_PAGE} .van-field`, { hasText: '案件名称' }).locator('textarea, input')
  await name.tap()
  await page.keyboard.type('王磊借款案')
  expect(await name.inputValue()).toBe('王磊借款案')
  expect(await page.getByText('文字识别中...').isVisible()).toBe(true)
  await back(page)
  await page.waitForURL(/pages\/working/)
})

test('a tab of the workbench keeps its content when a load fails, and can repeat a failed first load', async () => {
  const page = await openAs('chenli')
  await setNextAnswer('analytics/workbench/caseSummary', { do: 'refuse', msg: '稍后再试' })
  await textOn(page, '待开庭案件').tap()
  await confirm(page, '稍后再试')
  await button(page, '加载失败，下拉重试').tap()
  await textOn(page, '禾岸家居诉鲲远物流公路货物运输合同纠纷案').waitFor()

  await textOn(page, '事项通知').tap()
  const notices = page.locator(`${VISIBLE_PAGE} .list .item`)
  await notices.first().waitFor()
  const before = await notices.allInnerTexts()
  const chosen = page.locator(`${VISIBLE_PAGE} .chips .on`)
  await setNextAnswer('message', { do: 'refuse', msg: '稍后再试' })
  await textOn(page, '日程通知').tap()
  await confirm(page, '稍后再试')
  expect([await chosen.innerText(), await notices.allInnerTexts()]).toEqual(['协作通知', before])
  await textOn(page, '日程通知').tap()
  await expect.poll(() => notices.allInnerTexts()).not.toEqual(before)
  expect(await chosen.innerText()).toBe('日程通知')
})

test('a save with a lost answer is stored once, and a late answer does not change the open page', async () => {
  const page = await openAs('chenli')
  const planItem = async (title: string) => {
    await page.locator(VISIBLE_PAGE).getByText('新建日程').tap()
    await page.getByPlaceholder('请输入工作摘要').fill(title)
    await button(page, '立即创建').tap()
  }
  const itemCount = storedRows('schedule_items', 'repeat_id', 0).length
  for (const title of ['电话回访', '电话回访（客户）']) {
    await loseAnswer(page, 'api/record')
    await planItem('电话回访')
    await page.getByText('网络不流畅，请稍后再试').waitFor()
    await page.getByPlaceholder('请输入工作摘要').fill(title)
    await button(page, '立即创建').tap()
    await page.waitForURL(/pages\/working/)
    expect(storedRows('schedule_items', 'title', title)).toHaveLength(1)
  }
  expect(storedRows('schedule_items', 'repeat_id', 0)).toHaveLength(itemCount + 2)

  await setNextAnswer('record', { do: 'delay', ms: 3000 })
  const successMessage = page.getByText('新建成功').filter({ visible: true }).waitFor()
  await planItem('寄送材料')
  await back(page)
  await page.waitForURL(/pages\/working/)
  await page.locator(VISIBLE_PAGE).getByText('新建案件').tap()
  await page.waitForURL(/case\/create/)
  await successMessage
  expect(page.url()).toMatch(/case\/create/)
  await back(page)
  await page.locator(VISIBLE_PAGE).getByText('寄送材料').waitFor()
})

test('an app that was started without a connection gets live notices as soon as there is one', async () => {
  const page = await openAs('zhoumin')
  await page.route('**/getAppVersion/*', (route) => route.abort(), { times: 1 })
  const failure = page.waitForEvent('requestfailed', (request) => request.url().includes('getAppVersion'))
  await page.reload()
  await failure
  const channel = page.waitForResponse(/getUserVinfo/)
  await page.context().setOffline(true)
  await page.context().setOffline(false)
  await channel
})

test.each([
  ['a page opens', 'packageOther/searchRecord/index', /searchRecord/, (page: Page) => page.reload(), '日程搜索'],
  ['the filter of the workbench opens', 'pages/working/index', /FilterPanel/, (page: Page) => textOn(page, '筛选').tap(), '今日'],
])('%s as soon as there is a connection, if its file was lost at first', async (_, path, file, open, text) => {
  const page = await openAs('zhoumin', path)
  await page.route(file, (route) => route.abort(), { times: 1 })
  const failure = page.waitForEvent('requestfailed')
  await open(page)
  await failure
  await page.getByText(text, { exact: true }).filter({ visible: true }).first().waitFor()
})

test('the user can go back while the file of the page on which the app starts is lost', async () => {
  const page = await openAs('zhoumin')
  await textOn(page, '新建案件').tap()
  await page.waitForURL(/case\/create/)
  await page.route(/assets\/create-/, (route) => route.abort())
  const failure = page.waitForEvent('requestfailed', (request) => request.url().includes('create-'))
  await page.reload()
  await failure
  await page.goBack()
  await textOn(page, '新建案件').waitFor()
})

test('an address that the user opens while the app still waits for a connection is the one that opens', async () => {
  const page = await openAs('zhoumin')
  await textOn(page, '新建案件').tap()
  await page.waitForURL(/case\/create/)
  const isPageFile = /assets\/(create|day-count)/
  await page.route(isPageFile, (route) => route.abort())
  const failure = (name: string) => page.waitForEvent('requestfailed', (request) => request.url().includes(name))
  await Promise.all([failure('create-'), page.reload()])
  await Promise.all([failure('day-count'), page.evaluate(() => (location.hash = '#/packageTool/day-count/index'))])
  await page.unroute(isPageFile)
  await textOn(page, '天数计算').first().waitFor()
})
