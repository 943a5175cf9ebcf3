import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addDays } from '../src/domain/time/days'
import { APP_URL, requestAs, setNextAnswer, storedRows } from './app'
import { usePhone } from './browser'
import { button, choose, confirm, field, loseAnswer, row, signIn, signInOn, textOn, VISIBLE_PAGE } from './screen'

const openPhone = usePhone()
const openAs = signInOn(openPhone)

const fieldValue = (page: Page, label: string) => field(page, label).inputValue()
async function openItem(user: string, query: string) {
  const page = await openAs(user)
  await page.evaluate((hash) => (location.hash = hash), `#/packageOther/calendar/create?${query}`)
  await page.getByPlaceholder('请输入工作摘要').waitFor()
  return page
}
const day = (days: number) => addDays(new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10), days)

const name = '禾岸家居诉鲲远物流公路货物运输合同纠纷案'

test('a hearing is stored with its procedure, reminder, colleagues and file, also after a refusal', async () => {
  const page = await openItem('chenli', `computedDate=${day(4)}&type=0`)
  await page.getByPlaceholder('请输入工作摘要').fill('开庭😀审理')
  // Writing a text longer than the screen must not move the page: the next tap still reaches its target.
  await page.getByPlaceholder('请输入工作详情').fill('带上卷宗\n'.repeat(40))
  await choose(page, '关联类型：', '案件')
  await button(page, '立即创建').tap()
  await page.getByText('请选择关联案件').waitFor()

  await row(page, '关联案件：').tap()
  await page.getByPlaceholder('请输入搜索关键词').fill('没有的案件')
  await button(page, '搜索').last().tap()
  await button(page, '去创建').waitFor()
  await page.getByPlaceholder('请输入搜索关键词').fill('')
  await textOn(page, name).tap()
  await expect.poll(() => fieldValue(page, '关联案件：')).toBe(name)
  await choose(page, '案件程序：', '一审')
  await choose(page, '提醒时间', '提前1天')
  expect(await fieldValue(page, '提醒时间')).toBe(`${day(3)} 09:00`)

  await button(page, '办理人员').tap()
  await choose(page, '协办人员：', '周敏', '何晓雨')
  expect(await fieldValue(page, '协办人员：')).toBe('周敏、等')
  await button(page, '上传附件').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('上传图片').tap()])
  await chooser.setFiles({ name: '传票.png', mimeType: 'image/png', buffer: Buffer.from('picture') })
  await textOn(page, '传票.png').tap()
  await confirm(page, '新建日程不支持文件预览')
  await page.getByText('同步创建至手机系统日历').tap()

  const plannedItems = () =>
    storedRows('schedule_items', 'title', '开庭审理').filter(({ remind_time }) => remind_time === `${day(3)} 09:00`)
  await setNextAnswer('record', { do: 'refuse', msg: '稍后再试' })
  await button(page, '立即创建').tap()
  await confirm(page, '稍后再试')
  expect(plannedItems()).toEqual([])
  await button(page, '立即创建').tap()
  await page.waitForURL(/pages\/working/)

  const [item] = plannedItems() as [{ id: number; linkid: number; related_process_id: number }]
  expect(item).toMatchObject({ type: 1, htime: `${day(4)} 09:00`, hstatus: 0 })
  expect(storedRows('case_processes', 'id', item.related_process_id)).toMatchObject([{ cid: item.linkid }])
  expect(storedRows('files', 'linkid', item.id)).toMatchObject([{ file_name: '传票', linktype: 4 }])
  const [zhoumin] = storedRows('users', 'real_name', '周敏') as [{ id: number }]
  expect(JSON.stringify(storedRows('messages', 'user_id', zhoumin.id))).toContain('邀请您参与日程：开庭审理')
  expect(await page.evaluate(() => window.phoneJournal.at(-1))).toMatchObject({ location: `关联案件：${name}`, reminder: 1440 })
})

test('a series can be changed on one day alone, or as a whole with another rule', async () => {
  const series = () =>
    storedRows('schedule_items', 'title', '合伙人会议') as { id: number; rcode: string; htime: string; repeat_rule: string }[]
  const { rcode } = series()[0]!
  const monday = day(7 - ((new Date(day(0)).getUTCDay() + 6) % 7))
  const page = await openItem('chenli', `code=${rcode}&repeat_modify_date=${monday.replaceAll('-', '/')}`)
  await expect.poll(() => fieldValue(page, '日程重复')).toBe('每周【周一】')
  await row(page, '日程重复').tap()
  await page.getByText('当修改范围为此日程时，不支持修改日程的重复规则').waitFor()
  await page.getByPlaceholder('请输入工作摘要').fill('合伙人会议改期')
  await button(page, '保存修改').tap()
  await page.waitForURL(/pages\/working/)
  expect(storedRows('schedule_items', 'title', '合伙人会议改期')).toMatchObject([
    { htime: `${monday} 11:00`, repeat_rule: '', replaces: monday },
  ])
  expect(series()).toMatchObject([{ rcode, skipped: [monday] }])

  await page.evaluate(
    (hash) => (location.hash = hash),
    `#/packageOther/calendar/create?code=${rcode}&repeat_modify_date=${addDays(monday, 7)}`,
  )
  await textOn(page, '所有日程').tap()
  await row(page, '日程重复').tap()
  const wheel = page.locator('.van-picker').filter({ visible: true })
  await wheel.getByText('自定义').tap()
  await wheel.getByText('确定').tap()
  await button(page, '周二').tap()
  await textOn(page, '日程将每周重复一次。重复周【周一、周二】').waitFor()
  await button(page, '保存修改').tap()
  await page.waitForURL(/pages\/working/)
  expect(series()[0]!.repeat_rule).toMatchObject({ freq: 'WEEKLY', byDay: 'MO,TU' })
})

test('a series whose move got no answer moves to the right day when it is saved again', async () => {
  const year = Number(day(0).slice(0, 4)) + 1
  const ask = await requestAs('chenli')
  const { id, rcode } = await ask('post', 'record', { title: '晨会', htime: `${year}-06-10 09:00`, repeat_rule: '{"freq":"DAILY"}' })
  const page = await openItem('chenli', `code=${rcode}&repeat_modify_date=${year}-06-15`)
  await textOn(page, '所有日程').tap()
  const start = () => storedRows('schedule_items', 'id', id)[0]!.htime
  async function moveTo(date: string) {
    await page.locator(`${VISIBLE_PAGE} .moment > button`).first().tap()
    const wheels = page.locator('.van-picker').filter({ visible: true })
    await wheels.locator('.van-picker-column').last().getByText(date).tap()
    await wheels.getByText('确定').tap()
    await button(page, '保存修改').tap()
  }
  await loseAnswer(page, `record/${rcode}`)
  await moveTo('16')
  await expect.poll(start).toBe(`${year}-06-11 09:00`)
  await moveTo('17')
  await page.waitForURL(/pages\/working/)
  expect(start()).toBe(`${year}-06-12 09:00`)
})

test('sub-tasks and comments are stored at once and leave what was typed as it is', async () => {
  const [{ id, rcode }] = storedRows('schedule_items', 'title', '诉讼部案件讨论') as [{ id: number; rcode: string }]
  const page = await openItem('zhoumin', `code=${rcode}`)
  const sheet = page.getByRole('dialog').filter({ visible: true })
  await expect.poll(() => fieldValue(page, '日程重复')).toBe('每周【周四】')
  await page.getByPlaceholder('请输入工作详情').fill('带上卷宗')

  await button(page, '添加子任务').tap()
  await sheet.getByRole('button', { name: '保存' }).tap()
  await confirm(page, '请输入工作摘要')
  await sheet.getByPlaceholder('请输入工作摘要').fill('准备会议室')
  await sheet.getByRole('button', { name: '添加办理人' }).tap()
  await page.getByRole('option', { name: '何晓雨' }).tap()
  await page.getByRole('button', { name: '完成' }).tap()
  await sheet.getByRole('button', { name: '保存' }).tap()
  await textOn(page, '@何晓雨').waitFor()

  // A colleague adds another person to the same task while it is open here.
  const [task] = storedRows('schedule_subtasks', 'content', '准备会议室') as [{ id: number; host: string }]
  const [colleague] = storedRows('users', 'real_name', '周敏') as [{ id: number }]
  await textOn(page, '准备会议室').tap()
  await sheet.getByRole('button', { name: '添加办理人' }).tap()
  await page.getByRole('option', { name: '沈一帆' }).tap()
  await page.getByRole('button', { name: '完成' }).tap()
  await (await requestAs('zhoumin'))('put', 'recordsub', { id: String(task.id), host: `${task.host},${colleague.id}` })
  await sheet.getByRole('button', { name: '保存' }).tap()
  await textOn(page, '@何晓雨,@沈一帆,@周敏').waitFor()

  await setNextAnswer('recordsub', { do: 'refuse', msg: '稍后再试' })
  const checkbox = page.getByRole('checkbox', { name: '完成：准备会议室' })
  await checkbox.tap()
  await confirm(page, '稍后再试')
  expect(await checkbox.isChecked()).toBe(false)

  await button(page, '意见或建议').tap()
  await sheet.getByPlaceholder('请输入意见或建议').fill('请看 ')
  await sheet.getByRole('button', { name: '提到同事' }).tap()
  await page.getByRole('option', { name: '沈一帆' }).tap()
  await page.getByRole('button', { name: '完成' }).tap()
  await sheet.getByRole('button', { name: '提交' }).tap()
  await textOn(page, '请看 @沈一帆').waitFor()
  expect(await page.getByPlaceholder('请输入工作详情').inputValue()).toBe('带上卷宗')
  const [shenyifan] = storedRows('users', 'real_name', '沈一帆') as [{ id: number }]
  expect(JSON.stringify(storedRows('messages', 'user_id', shenyifan.id))).toContain('在评论中提到了您：诉讼部案件讨论')

  await button(page, '评论操作').tap()
  await page.getByRole('button', { name: '删除', exact: true }).filter({ visible: true }).tap()
  await textOn(page, '请看 @沈一帆').waitFor({ state: 'detached' })
  expect(storedRows('comments', 'linkid', id)).toEqual([])
})

test('an item of another organisation opens in its own space, and closing it leads back to the former one', async () => {
  const [{ rcode, org_id }] = storedRows('schedule_items', 'title', '团队业务复盘') as [{ rcode: string; org_id: number }]
  await setNextAnswer('switchTeam', { do: 'refuse', msg: '稍后再试' })
  const page = await openItem('luqing', `code=${rcode}&org_id=${org_id}`)
  await confirm(page, '稍后再试')
  const space = () => page.evaluate(() => JSON.parse(localStorage.getItem('oa_storage_spaceData')!).name)
  const cookie = async () => (await page.context().cookies()).find(({ name }) => name === 'oa_storage_user_org_id')?.value
  const previousOrgId = await cookie()
  expect(previousOrgId).not.toBe(String(org_id))
  await setNextAnswer('switchTeam', { do: 'fail' })
  await page.reload()
  await confirm(page, 'Oops~操作出现异常！')
  await button(page, '加载失败，下拉重试').tap()
  await expect.poll(cookie).toBe(String(org_id))
  await expect.poll(() => page.getByPlaceholder('请输入工作摘要').inputValue()).toBe('团队业务复盘')
  await button(page, '从本团队选择').waitFor({ state: 'detached' })
  await button(page, '返回').tap()
  await expect.poll(cookie).toBe(previousOrgId)
  expect(await space()).toBe('明澄律师事务所')

  // A user who goes back before the answer and changes the space stays in the new one.
  await setNextAnswer('switchTeam', { do: 'delay', ms: 3000 })
  const switchAnswer = page.waitForResponse(/switchTeam$/)
  const requestedUrls: string[] = []
  page.on('request', (request) => requestedUrls.push(request.url()))
  await page.evaluate((hash) => (location.hash = hash), `#/packageOther/calendar/create?code=${rcode}&org_id=${org_id}`)
  await button(page, '返回').tap()
  await page.evaluate(() => (location.hash = '#/pages/me/index'))
  await button(page, '切换空间').tap()
  await page.locator('.spaces').getByText('个人空间').tap()
  await expect.poll(space).toBe('个人空间')
  const chosenOrgId = await cookie()
  await switchAnswer
  await page.waitForLoadState('networkidle')
  expect(await cookie()).toBe(chosenOrgId)
  expect(requestedUrls.filter((url) => url.includes(rcode))).toEqual([])
})

test('two open items of different organisations each use their own space, also after a reload', async () => {
  const [team] = storedRows('schedule_items', 'title', '团队业务复盘') as [{ rcode: string; org_id: number }]
  const [firm] = storedRows('orgs', 'name', '明澄律师事务所') as [{ id: number }]
  const ask = await requestAs('luqing')
  await ask('post', 'user/switchspace', { org_id: String(firm.id) })
  const { rcode } = await ask('post', 'record', { title: '律所会议', htime: `${day(2)} 10:00` })
  const [personalSpace] = await ask('get', 'user/spacelist')
  await ask('post', 'user/switchspace', { org_id: String(personalSpace.id) })
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index`)
  const channel = page.waitForResponse(/getUserVinfo/)
  await signIn(page, 'luqing')
  const cookie = async () => (await page.context().cookies()).find(({ name }) => name === 'oa_storage_user_org_id')?.value
  const home = await cookie()

  const title = page.locator(VISIBLE_PAGE).getByPlaceholder('请输入工作摘要')
  async function openByNotice(action: string, data: { rcode: string; org_id: number }) {
    const notice = { email: 'luqing@example.com', category: 1, type: 4, typet_text: '日程', action, data }
    await fetch(`${APP_URL}test/notice`, { method: 'POST', body: JSON.stringify(notice) })
    await confirm(page, action)
    await expect.poll(() => title.inputValue()).toBe(action)
  }
  await channel
  await openByNotice('律所会议', { rcode, org_id: firm.id })
  await openByNotice('团队业务复盘', team)
  await page.reload()
  await expect.poll(() => title.inputValue()).toBe('团队业务复盘')
  await page.waitForLoadState('networkidle')
  expect(await cookie()).toBe(String(team.org_id))
  await button(page, '返回').tap()
  await expect.poll(() => title.inputValue()).toBe('律所会议')
  await expect.poll(cookie).toBe(String(firm.id))
  await button(page, '返回').tap()
  await expect.poll(cookie).toBe(home)
})
