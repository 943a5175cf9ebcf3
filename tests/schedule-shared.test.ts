import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addDays } from '../src/domain/time/days'
import { dateLabel } from '../src/domain/time/times'
import { requestAs, storedRows } from './app'
import { usePhone } from './browser'
import { button, confirm, goTo, pick, row, signInOn, textOn, VISIBLE_PAGE } from './screen'

const openPhone = usePhone()
const day = (days: number) => addDays(new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10), days)
const cells = (page: Page) => page.locator(`${VISIBLE_PAGE} .week > button`)

// At any hour, one of these two time zones has another date than the firm.
test.each(['Pacific/Pago_Pago', 'Pacific/Kiritimati'])('a phone in %s shows the day and the times of the firm', async (timezoneId) => {
  const page = await signInOn((address) => openPhone(address, { timezoneId }))('chenli')
  await goTo(page, 'pages/calendar/index')
  await expect.poll(() => cells(page).and(page.locator('[aria-current]')).getAttribute('aria-label')).toBe(dateLabel(day(0)))

  const title = `去法院 ${timezoneId.slice(8)}`
  const summaryField = page.locator(VISIBLE_PAGE).getByPlaceholder('请输入工作摘要')
  await goTo(page, `packageOther/calendar/create?computedDate=${day(1)}&type=0`)
  await summaryField.fill(title)
  await button(page, '立即创建').tap()
  await expect.poll(() => storedRows('schedule_items', 'title', title)).toMatchObject([{ htime: `${day(1)} 09:00` }])

  const [{ rcode }] = storedRows('schedule_items', 'title', title) as [{ rcode: string }]
  await goTo(page, `packageOther/calendar/create?code=${rcode}`)
  await expect.poll(() => summaryField.inputValue()).toBe(title)
  await textOn(page, '09:00').waitFor()
  await page.locator(VISIBLE_PAGE).getByRole('switch', { name: '全天' }).tap()
  await button(page, '保存修改').tap()
  await expect
    .poll(() => storedRows('schedule_items', 'title', title))
    .toMatchObject([{ htime: `${day(1)} 00:00`, endtime: `${day(1)} 23:59` }])
})

test('the schedule shows a colleague’s changes at once, and notices do not open a deleted item', async () => {
  const page = await signInOn(openPhone)('zhoumin')
  // The channel of the page before must not count.
  await page.goto('about:blank')
  const connection = page.waitForResponse(/getUserVinfo/)
  await goTo(page, 'pages/calendar/index')
  await connection
  const requestAsColleague = await requestAs('chenli')
  const entry = cells(page).getByText('临时会议')
  await cells(page).first().waitFor()
  const [{ id }] = storedRows('users', 'email', 'zhoumin@example.com') as [{ id: number }]
  const { rcode } = await requestAsColleague('post', 'record', { title: '临时会议', htime: `${day(0)} 00:10`, huser: String(id) })
  await confirm(page, '邀请您参与日程：临时会议', '取消')
  await entry.first().waitFor()

  await requestAsColleague('delete', `record/${rcode}`, {})
  await confirm(page, '删除了日程：临时会议')
  await entry.first().waitFor({ state: 'detached' })

  await goTo(page, 'packageOther/message/index')
  await textOn(page, '日程通知').tap()
  await textOn(page, '删除了日程：临时会议').first().tap()
  await page.getByText('该条日程已被删除').waitFor()
  await goTo(page, `packageOther/calendar/create?code=${rcode}`)
  await confirm(page, '日程不存在或无权限操作')
  expect(await page.locator(VISIBLE_PAGE).getByPlaceholder('请输入工作摘要').filter({ visible: true }).count()).toBe(0)
  // The page offers the way back and no retry: the item is gone for good.
  await page.locator(VISIBLE_PAGE).getByRole('button', { name: '返回', exact: true }).last().tap()
  await page.waitForURL(/pages\/working/)
})

test('an item keeps the day to which a colleague has moved it while the user changes its end', async () => {
  const requestAsColleague = await requestAs('zhoumin')
  const times = (days: number, end: string) => ({ htime: `${day(days)} 14:00`, endtime: `${day(days)} ${end}` })
  const { id, rcode } = await requestAsColleague('post', 'record', { title: '质证', ...times(9, '17:00') })
  const page = await signInOn(openPhone)('zhoumin', `packageOther/calendar/create?code=${rcode}`)
  await textOn(page, '17:00').tap()
  await requestAsColleague('put', `record/${rcode}`, times(4, '17:00'))
  const wheels = page.locator('.van-picker').filter({ visible: true })
  await wheels.getByText('18', { exact: true }).first().tap()
  await wheels.getByText('确定').tap()
  await button(page, '保存修改').tap()
  await expect.poll(() => storedRows('schedule_items', 'id', id)).toMatchObject([times(4, '18:00')])
})

test('a participant of a hearing sees its procedure, even without access to the case', async () => {
  const requestAsColleague = await requestAs('chenli')
  const [[{ id: linkid }], [{ id: assit }]] = [
    storedRows('cases', 'case_name', '吴某涉嫌职务侵占罪案'),
    storedRows('users', 'real_name', '何晓雨'),
  ] as [[{ id: number }], [{ id: number }]]
  const [procedure] = (await requestAsColleague('get', 'caseProcess', { cid: String(linkid) })).process
  const hearing = { type: '1', linkid: String(linkid), related_process_id: String(procedure.id), assit: String(assit) }
  const { rcode } = await requestAsColleague('post', 'record', { title: '开庭', htime: `${day(2)} 10:00`, ...hearing })
  const page = await signInOn(openPhone)('hexiaoyu', `packageOther/calendar/create?code=${rcode}`)
  await expect.poll(() => row(page, '案件程序：').locator('input, textarea').inputValue()).toBe(procedure.process_text)
  await page.waitForLoadState('networkidle')
  expect(await page.getByRole('dialog').filter({ visible: true }).count()).toBe(0)
})

test('a user who may only read an item cannot change anything on its page', async () => {
  const [{ rcode }] = storedRows('schedule_items', 'title', '提交补充证据清单') as [{ rcode: string }]
  const page = await signInOn(openPhone)('qianyun', `packageOther/calendar/create?code=${rcode}`)
  const title = page.getByPlaceholder('请输入工作摘要')
  await expect.poll(() => title.inputValue()).toBe('提交补充证据清单')
  await title.tap()
  await page.keyboard.type('改')
  await row(page, '提醒时间').tap()
  await page.getByRole('button', { name: '日程颜色' }).tap()
  expect([await title.inputValue(), await page.getByRole('dialog').filter({ visible: true }).count()]).toEqual(['提交补充证据清单', 0])
})

test('an item gets its matter back when the user chooses a repetition and removes it again', async () => {
  const page = await signInOn(openPhone)('chenli')
  const item = storedRows('schedule_items', 'type', 1).find(
    ({ assit, repeat_rule }) => assit && !String(assit).includes(',') && !repeat_rule,
  )!
  await goTo(page, `packageOther/calendar/create?code=${item.rcode}`)
  const linkType = row(page, '关联类型：').locator('input, textarea')
  await expect.poll(() => linkType.inputValue()).toBe('案件')
  await pick(page, '日程重复', '每天')
  await expect.poll(() => linkType.inputValue()).toBe('不关联')
  await pick(page, '日程重复', '永不')
  await expect.poll(() => linkType.inputValue()).toBe('案件')

  await button(page, '设为私密').tap()
  const secret = page.locator(VISIBLE_PAGE).getByRole('switch', { name: '设为私密' })
  for (const on of [true, false]) {
    await secret.tap()
    await expect.poll(() => secret.isChecked()).toBe(on)
  }
  await button(page, '保存修改').tap()
  await page.getByText('保存成功').waitFor()
  expect(storedRows('schedule_items', 'id', Number(item.id))).toMatchObject([{ type: 1, linkid: item.linkid, is_private: 0 }])
})

test('an item of the firm keeps its people and its organisation when it is edited from a team', async () => {
  const requestAsColleague = await requestAs('luqing')
  const [[firm], [team], [assistant]] = [
    storedRows('orgs', 'name', '明澄律师事务所'),
    storedRows('orgs', 'name', '运河商事团队'),
    storedRows('users', 'email', 'zhoumin@example.com'),
  ] as [{ id: number }[], { id: number }[], { id: number }[]]
  const { id, rcode } = await requestAsColleague('post', 'record', {
    title: '跨组织会议',
    htime: `${day(2)} 10:00`,
    assit: String(assistant!.id),
  })
  await requestAsColleague('post', 'user/switchspace', { org_id: String(team!.id) })
  const page = await signInOn(openPhone)('luqing')
  const people = row(page, '协办人员：').locator('input, textarea')
  const summaryField = page.locator(VISIBLE_PAGE).getByPlaceholder('请输入工作摘要')

  await goTo(page, `packageOther/calendar/create?code=${rcode}`)
  await expect.poll(() => people.inputValue()).toBe('周敏')
  await row(page, '协办人员：').tap()
  await page.getByRole('option', { name: '陈立' }).tap()
  await page.getByRole('button', { name: '完成' }).filter({ visible: true }).tap()
  await expect.poll(() => people.inputValue()).toBe('陈立、等')
  await summaryField.fill('跨部门会议')
  await button(page, '保存修改').tap()
  await expect.poll(() => storedRows('schedule_items', 'id', id)).toMatchObject([{ title: '跨部门会议', org_id: firm!.id }])
  expect(String(storedRows('schedule_items', 'id', id)[0]!.assit).split(',')).toContain(String(assistant!.id))

  // Both a notice, which names the organisation, and the records of a case lead into the firm's space.
  for (const place of ['', `&org_id=${firm!.id}`]) {
    await goTo(page, `packageOther/calendar/create?code=${rcode}${place}`)
    await button(page, '跨组织协作').waitFor()
  }
})
