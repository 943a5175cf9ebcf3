import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { APP_URL, setNextAnswer } from './app'
import { usePhone } from './browser'
import { button, confirm, loseAnswer, sheet, signIn, VISIBLE_PAGE, waitForRoute } from './screen'

const openPhone = usePhone()
const cards = (page: Page) => page.locator(`${VISIBLE_PAGE} article`)
const card = (page: Page, name: string) => cards(page).filter({ has: page.getByRole('heading', { name, exact: true }) })
const scrollBox = (page: Page) => page.locator(`${VISIBLE_PAGE} .body`)

/** Signs in and ends on the matters tab. */
async function openMatters(user: string, query = '') {
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index${query}`)
  await signIn(page, user, query ? /pages\/home/ : undefined)
  if (!query) await page.locator(`${VISIBLE_PAGE} .tabbar`).getByText('案件').tap()
  await page.waitForURL(/pages\/home/)
  return page
}
async function choose(page: Page, name: string, entry: string) {
  await card(page, name).getByRole('button', { name: '更多' }).tap()
  await sheet(page).getByText(entry, { exact: true }).tap()
}

test('the list shows every case once, even after a failed page, and keeps its scroll position', async () => {
  const page = await openMatters('chenli')
  await cards(page).first().waitFor()
  const answer = page.waitForResponse((response) => response.url().includes('lawcases/list'))
  await button(page, '我的').tap()
  await page.getByText('全部案件').tap()
  const { total } = (await (await answer).json()).data
  expect(total).toBeGreaterThan(200)

  await setNextAnswer('lawcases/list', { do: 'refuse', msg: '请稍后再试' })
  await scrollBox(page).evaluate((box) => box.scrollTo(0, box.scrollHeight))
  await confirm(page, '请稍后再试')
  const end = page.getByText('没有更多数据了')
  while (!(await end.isVisible())) {
    await scrollBox(page).evaluate((box) => box.scrollBy(0, -400))
    await page.waitForTimeout(20)
    await scrollBox(page).evaluate((box) => box.scrollTo(0, box.scrollHeight))
    await page.waitForTimeout(20)
  }
  expect(await cards(page).count()).toBe(total)

  await end.waitFor({ state: 'hidden' })
  const middle = cards(page).nth(90)
  await middle.scrollIntoViewIfNeeded()
  const name = await middle.getByRole('heading').innerText()
  await middle.getByRole('heading').tap()
  await page.waitForURL(/case\/details/)
  const fresh = page.waitForResponse((response) => response.url().includes('lawcases/list'))
  await page.goBack()
  await fresh
  expect(await cards(page).getByRole('heading', { name, exact: true }).first().isVisible()).toBe(true)
})

test('cases can be searched from the workbench and in the filter, with the keyboard’s enter key', async () => {
  const page = await openMatters('chenli')
  await button(page, '项目').tap()
  await card(page, '海川服饰常年法律顾问').waitFor()
  await page.locator(`${VISIBLE_PAGE} .tabbar`).getByText('工作台').tap()
  await page.getByPlaceholder('案号, 案件/项目/客户名称, 当事人').fill('鲲远物流')
  await page.keyboard.press('Enter')
  await card(page, '禾岸家居诉鲲远物流公路货物运输合同纠纷案').waitFor()

  await page.locator(VISIBLE_PAGE).getByText('筛选').tap()
  await page.getByPlaceholder('案号/案件名称/当事人').fill('吴某')
  await page.keyboard.press('Enter')
  await card(page, '吴某涉嫌职务侵占罪案').waitFor()
  expect(await cards(page).count()).toBe(1)
})

test('a mark, a new name and a deletion appear in the list only after the server accepts them', async () => {
  const page = await openMatters('chenli')
  const name = '吴某涉嫌职务侵占罪案'
  await page.locator(VISIBLE_PAGE).getByText('筛选').tap()
  await page.getByPlaceholder('案号/案件名称/当事人').fill(name)
  const answer = page.waitForResponse((response) => response.url().includes('lawcases/list'))
  await button(page, '确定').tap()
  const { id } = (await (await answer).json()).data.data[0]
  await expect.poll(() => cards(page).count()).toBe(1)
  const refuseNext = (path: string) => setNextAnswer(path, { do: 'refuse', msg: '稍后再试' })

  await refuseNext(`lawcases/${id}`)
  await button(page, '标记').tap()
  await confirm(page, '稍后再试')
  await button(page, '标记').tap()
  await button(page, '取消标记').waitFor()

  await refuseNext(`lawcases/${id}`)
  await choose(page, name, '修改名称')
  const field = page.getByPlaceholder('请输入案件名称')
  await field.fill('改过的案件名称')
  await sheet(page).getByRole('button', { name: '确定' }).tap()
  await confirm(page, '稍后再试')
  expect(await card(page, name).count()).toBe(1)
  await sheet(page).getByRole('button', { name: '确定' }).tap()
  await card(page, '改过的案件名称').waitFor()

  await refuseNext('lawcases/batchDelete')
  await choose(page, '改过的案件名称', '删除案件')
  await confirm(page, '此操作将删除该条数据, 确认删除?', '删除')
  await confirm(page, '稍后再试')
  expect(await cards(page).count()).toBe(1)
  await choose(page, '改过的案件名称', '删除案件')
  await confirm(page, '此操作将删除该条数据, 确认删除?', '删除')
  await page.getByText('未查询到相关信息').waitFor()
})

test('a shared project is joined by a lawyer who signs in with the invitation', async () => {
  const page = await openMatters('chenli')
  await button(page, '项目').tap()
  const name = await cards(page).getByRole('heading').first().innerText()
  const built = page.waitForResponse((response) => response.url().endsWith('cooperate/build'))
  await choose(page, name, '跨组织合作共享')
  const { token } = (await (await built).json()).data
  await page.getByRole('radio', { name: '一小时' }).tap()
  await page.getByRole('radio', { name: '一小时', checked: true }).waitFor()

  const guest = await openMatters('hexiaoyu', `?inviteType=2&inviteToken=${token}`)
  await confirm(guest, `陈立邀请您加入项目【${name}】进行协作`, '确认加入')
  await card(guest, name).waitFor()
  await guest.waitForURL(/#\/pages\/home\/index$/)
})

test('a helper has the rights in their own firm again when they return to the workbench', async () => {
  const page = await openMatters('suwei')
  await button(page, '项目').tap()
  await cards(page).first().getByRole('heading').tap()
  await page.waitForURL(/project\/details/)
  await page.goBack()
  const rights = page.waitForResponse(/user\/permission$/)
  await page.locator(`${VISIBLE_PAGE} .tabbar`).getByText('工作台').tap()
  await rights
  await button(page, '新建收款').tap()
  await page.waitForURL(/receivable-edit/)
})

test('a filed case leads to its filing, though the first answer about it was lost', async () => {
  const page = await openMatters('chenli')
  await loseAnswer(page, 'getFirmcaseCode*')
  await choose(page, '韩晓敏涉嫌职务侵占罪案', '立案申请')
  await waitForRoute(page, 'packageFirm/firm-detail')
})
