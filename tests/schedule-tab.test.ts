import type { Locator, Page, WebSocketRoute } from 'playwright-core'
import { expect, test } from 'vitest'
import { addDays } from '../src/domain/time/days'
import { weeksOfMonth } from '../src/domain/time/month'
import { dateLabel } from '../src/domain/time/times'
import { APP_URL, setNextAnswer, storedRows } from './app'
import { swipe, usePhone } from './browser'
import { button, confirm, goTo, sheet, signIn, signInOn, textOn, VISIBLE_PAGE } from './screen'

const openPhone = usePhone()
/** Opens the schedule by its address. Without a session the login guide comes first. */
async function openSchedule() {
  const page = await openPhone(`${APP_URL}#/pages/calendar/index`)
  await signIn(page, 'chenli', /pages\/calendar/)
  return page
}
const day = (days: number) => addDays(new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10), days)
const cell = (page: Page, on: string) => page.locator(`${VISIBLE_PAGE} .month`).getByRole('button', { name: dateLabel(on), exact: true })
/** The days of the month that show an item with this title. */
const daysOf = (page: Page, title: string) =>
  page
    .locator(`${VISIBLE_PAGE} .week > button`)
    .filter({ hasText: title })
    .evaluateAll((cells) => cells.map((it) => it.getAttribute('aria-label')))
const item = (page: Page, title: string) => page.locator(`${VISIBLE_PAGE} .slide`).filter({ hasText: title })
const checkbox = (page: Page, title: string) => page.locator(VISIBLE_PAGE).getByRole('checkbox', { name: `完成：${title}` })

/** Slides an item off its buttons and taps one of them. */
async function tapItemButton(page: Page, title: string, name: string) {
  await item(page, title).tap({ trial: true })
  const { x, y, width } = (await item(page, title).boundingBox())!
  await swipe(page, [x + width - 20, y + 20], [x + 20, y + 20])
  await item(page, title).getByRole('button', { name }).tap()
}

/** In the time dialog: another date of the same month in place of the one that is shown. */
async function moveDay(page: Page, from: string, to: string) {
  await sheet(page).getByRole('button', { name: from }).first().tap()
  const wheel = page.locator('.van-picker').filter({ visible: true })
  await wheel.locator('.van-picker-column').last().getByText(to.slice(8), { exact: true }).tap()
  await wheel.getByText('确定').tap()
  await wheel.waitFor({ state: 'hidden' })
}
const finish = (page: Page) => sheet(page).getByRole('button', { name: '完成', exact: true }).tap()

test('days of a series are deleted, moved and completed in the day list, within the chosen scope', async () => {
  const title = '合伙人会议'
  const page = await openSchedule()
  await button(page, '下个月').tap()
  const month = addDays(`${day(0).slice(0, 7)}-28`, 7).slice(0, 7)
  const mondays = weeksOfMonth(month)
    .map((week) => week[1]!)
    .filter((it) => it.startsWith(month))
  const [first, second, third, fourth] = mondays as [string, string, string, string]
  const expectDays = (...days: string[]) =>
    expect
      .poll(async () => (await daysOf(page, title)).filter((it) => it!.startsWith(`${Number(month.slice(5))}月`)))
      .toEqual(days.map(dateLabel))
  await expectDays(...mondays)
  const chooseScope = async (scope: string, question: string, answer?: string) => {
    await page.getByRole('button', { name: scope, exact: true }).filter({ visible: true }).tap()
    await confirm(page, question, answer)
  }

  await cell(page, second).tap()
  await page.context().setOffline(true)
  await tapItemButton(page, title, '删除')
  await chooseScope('此日程', '删除此日程？', '删除')
  await page.getByText('网络不流畅').first().waitFor()
  await page.context().setOffline(false)
  await tapItemButton(page, title, '删除')
  await chooseScope('此日程', '删除此日程？', '删除')
  await item(page, title).waitFor({ state: 'detached' })
  await textOn(page, '收').tap()
  await expectDays(...mondays.filter((it) => it !== second))

  await cell(page, third).tap()
  await tapItemButton(page, title, '时间')
  const tuesday = addDays(third, 1)
  await moveDay(page, third, tuesday)
  await finish(page)
  await confirm(page, '结束时间必须大于办理时间')
  await moveDay(page, third, tuesday)
  await finish(page)
  await item(page, title).waitFor({ state: 'detached' })
  await textOn(page, '收').tap()
  await expectDays(...mondays.flatMap((it) => (it === second ? [] : it === third ? tuesday : it)))

  await cell(page, first).tap()
  const [{ rcode }] = storedRows('schedule_items', 'title', title) as [{ rcode: string }]
  await setNextAnswer(`record/${rcode}`, { do: 'refuse', msg: '稍后再试' })
  await checkbox(page, title).tap()
  await chooseScope('此日程', '修改此日程？')
  await confirm(page, '稍后再试')
  expect(await checkbox(page, title).isChecked()).toBe(false)
  await checkbox(page, title).tap()
  await chooseScope('此日程', '修改此日程？')
  await expect.poll(() => checkbox(page, title).isChecked()).toBe(true)
  await textOn(page, '收').tap()

  await cell(page, fourth).tap()
  expect(await checkbox(page, title).isChecked()).toBe(false)
  await tapItemButton(page, title, '删除')
  await chooseScope('此日程及以后日程', '删除此日程及以后日程？', '删除')
  await item(page, title).waitFor({ state: 'detached' })
  await textOn(page, '收').tap()
  await expectDays(first, tuesday)
  await button(page, '下个月').tap()
  await expect.poll(() => daysOf(page, '周例会')).not.toEqual([])
  expect(await daysOf(page, title)).toEqual([])
})

test('a to-do gets a time and a link, is ticked off and deleted, and the schedule shows each step', async () => {
  const title = '修订委托代理合同模板'
  const name = '禾岸家居诉鲲远物流公路货物运输合同纠纷案'
  const page = await openSchedule()
  const openTodos = async (section: string) => {
    await button(page, '菜单').tap()
    await page.getByText('待办清单').filter({ visible: true }).tap()
    await page.locator(VISIBLE_PAGE).getByRole('tab', { name: section }).tap()
  }
  const back = async () => {
    await button(page, '返回').tap()
    await cell(page, day(0)).waitFor()
  }
  await cell(page, day(0)).tap()
  await openTodos('待计划')
  await tapItemButton(page, title, '时间')
  await sheet(page).getByText('请选择办理时间').tap()
  const wheel = page.locator('.van-picker').filter({ visible: true })
  await wheel.locator('.van-picker-column').first().getByText('10', { exact: true }).tap()
  await wheel.getByText('确定').tap()
  await finish(page)
  await item(page, title).waitFor({ state: 'detached' })
  await back()
  await item(page, title)
    .getByText(`${day(0)} 10:00`)
    .waitFor()

  await openTodos('计划中')
  await tapItemButton(page, title, '关联')
  await sheet(page).getByPlaceholder('请输入关键词搜索').fill('公路货物')
  await sheet(page).getByRole('option', { name }).tap()
  const [{ rcode }] = storedRows('schedule_items', 'title', title) as [{ rcode: string }]
  await setNextAnswer(`record/${rcode}`, { do: 'refuse', msg: '稍后再试' })
  await finish(page)
  await confirm(page, '稍后再试')
  await finish(page)
  await item(page, title).getByRole('button', { name }).waitFor()
  await back()
  await item(page, title).getByText('案件', { exact: true }).waitFor()

  await openTodos('计划中')
  await checkbox(page, title).tap()
  await expect.poll(() => checkbox(page, title).isChecked()).toBe(true)
  await back()
  await expect.poll(() => checkbox(page, title).isChecked()).toBe(true)
  await tapItemButton(page, title, '删除')
  await confirm(page, '确认删除？', '删除')
  await item(page, title).waitFor({ state: 'detached' })
  expect(storedRows('schedule_items', 'title', title)).toEqual([])
})

test('the team’s week shows only the chosen members, and opens no item to users who may only read', async () => {
  const week = 'packageOther/teamCalendar/index'
  const names = async (page: Page) => (await page.locator(`${VISIBLE_PAGE} .name`).allInnerTexts()).map((it) => it.trim())
  const entries = (page: Page) => page.locator(`${VISIBLE_PAGE} .entry`)
  const page = await openSchedule()
  await goTo(page, week)
  await entries(page).first().waitFor()
  await button(page, '成员选择').tap()
  await sheet(page).getByText('成员列表').tap()
  await sheet(page).getByPlaceholder('请输入关键词搜索').fill('陆')
  await sheet(page).getByText('陆青').tap()
  await finish(page)
  await expect.poll(() => names(page)).toEqual(['陆青'])
  await goTo(page, week)
  await entries(page).first().waitFor()
  expect(await names(page)).toEqual(['陆青'])

  await setNextAnswer('calendar', { do: 'refuse', msg: '稍后再试' })
  await page.locator(`${VISIBLE_PAGE} .week`).tap()
  await sheet(page).locator('.van-picker-column__item--selected + li').tap()
  await sheet(page).getByRole('button', { name: '确定' }).tap()
  await confirm(page, '稍后再试')
  await textOn(page, '加载失败，下拉重试').tap()
  await entries(page).first().waitFor()

  const viewer = await signInOn(openPhone)('qianyun', week)
  await entries(viewer).first().tap()
  await viewer.getByText('无此操作权限').waitFor()
  expect(viewer.url()).toContain(week)
})

test('the schedule’s menu opens beside its button on a wide screen, and a turned phone covers no bar with its status bar', async () => {
  const page = await openSchedule()
  await page.setViewportSize({ width: 1366, height: 1024 })
  await button(page, '菜单').tap()
  const leftEdge = async (it: Locator) => (await it.boundingBox())!.x
  await expect
    .poll(async () => Math.abs((await leftEdge(page.locator('.van-popover'))) - (await leftEdge(button(page, '菜单')))))
    .toBeLessThan(20)
  await page.getByText('团队日程').tap()
  await page.locator(`${VISIBLE_PAGE} .entry`).first().waitFor()
  const phone = await page.context().newCDPSession(page)
  await phone.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: 59 } })
  await page.setViewportSize({ width: 390, height: 844 })
  await expect.poll(async () => (await button(page, '返回').boundingBox())!.y).toBeGreaterThanOrEqual(59)
})

/** Opens a page of chenli whose live channel can be cut. */
async function openWithChannel(path: string) {
  const page = await signInOn(openPhone)('chenli')
  let channel: WebSocketRoute | undefined
  await page.routeWebSocket(/socket\.io/, (line) => {
    const server = line.connectToServer()
    line.onMessage((message) => {
      server.send(message)
      // The channel begins with plain requests and moves to this line with "5".
      if (message === '5') channel = line
    })
  })
  await goTo(page, path)
  await expect.poll(() => channel).toBeDefined()
  return { page, cutChannel: () => channel!.close() }
}

test.each([
  ['schedule', 'pages/calendar/index'],
  ['workbench', 'pages/working/index'],
  ['list of to-dos', 'packageOther/todo-introduce/list'],
])('the %s loads again when the live channel is back, as on a phone that has slept', async (name, path) => {
  const { page, cutChannel } = await openWithChannel(path)
  const countItems = (title: string) => page.locator(VISIBLE_PAGE).getByText(title).count()
  await expect.poll(() => countItems('周例会')).toBeGreaterThan(0)

  const title = `夜间新增 ${name}`
  const otherPhone = await signInOn(openPhone)('chenli', 'packageOther/calendar/create')
  await otherPhone.locator(VISIBLE_PAGE).getByPlaceholder('请输入工作摘要').fill(title)
  await button(otherPhone, '立即创建').tap()
  await textOn(otherPhone, '工作台').waitFor()
  expect(await countItems(title)).toBe(0)
  await cutChannel()
  await expect.poll(() => countItems(title)).toBeGreaterThan(0)
})

test('an item of the workbench is ticked off, also if the list was loaded again meanwhile', async () => {
  const { page, cutChannel } = await openWithChannel('pages/working/index')
  const meeting = checkbox(page, '周例会').first()
  await meeting.tap()
  const loaded = page.waitForResponse(/api\/calendar/)
  await cutChannel()
  await loaded
  await sheet(page).getByText('此日程', { exact: true }).tap()
  await confirm(page, '修改此日程？')
  await expect.poll(() => meeting.getAttribute('aria-checked')).toBe('true')
})
