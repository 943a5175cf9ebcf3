import { join } from 'node:path'
import Database from 'libsql'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { app, order } from './app'
import { swipe, usePhone } from './browser'

const openPhone = usePhone()
const visible = '.page:not([inert])'

const button = (page: Page, name: string) => page.locator(visible).getByRole('button', { name, exact: true }).filter({ visible: true })
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true }).last()
async function confirm(page: Page, text: string, answer = '确定') {
  const asking = dialog(page).filter({ hasText: text })
  await asking.getByRole('button', { name: answer, exact: true }).tap()
  await asking.waitFor({ state: 'hidden' })
}

/** The button over the records, which names what is shown. */
const shown = (page: Page, name = '') => page.locator(`${visible} .title button`).filter({ hasText: name }).first()

const tables = {
  case: ['cases', 'case_code', 'case_name', 1],
  project: ['projects', 'pr_code', 'pr_name', 2],
  client: ['clients', 'code', 'name', 3],
} as const
function stored(query: string, value: string) {
  const database = new Database(join(process.env.DATA!, 'morvane.db'), { readonly: true })
  const found = database.prepare(query).get([value]) as { id: number; code: string }
  database.close()
  return found
}
function matter(kind: keyof typeof tables, name: string) {
  const [table, column, label, type] = tables[kind]
  const { id, code } = stored(`SELECT id, ${column} AS code FROM ${table} WHERE ${label} = ?`, name)
  return { code, address: `${app}#/packageHome/pages/${kind}/details/index?id=${id}&code=${code}&type=${type}` }
}
async function signIn(user: string) {
  const page = await openPhone(`${app}#/packageOther/login-guide/index`)
  await page.getByPlaceholder('请输入邮箱').fill(`${user}@example.com`)
  await page.getByPlaceholder('请输入密码').fill('morvane123')
  await button(page, '登录').tap()
  await confirm(page, '服务协议', '我同意')
  await page.waitForURL(/pages\/working/)
  await page.goto('about:blank')
  return page
}

const rows = (page: Page) => page.locator(`${visible} .item`)
const mark = (page: Page, at: number) => rows(page).nth(at).getByRole('checkbox')
async function slide(page: Page, at: number) {
  const box = (await rows(page).nth(at).boundingBox())!
  const y = box.y + box.height / 2
  await swipe(page, [box.x + 250, y], [box.x + 50, y])
}
async function chooseStage(page: Page, former: string, stage: string) {
  await shown(page, former).tap()
  await dialog(page).getByRole('option', { name: stage }).tap()
  await dialog(page).getByText('完成').tap()
  await shown(page, stage).waitFor()
}

const longCase = '禾岸家居诉宏图建设厂房施工合同纠纷案'

test('a long case opens on the records of its current stage, which change only when the server agrees', async () => {
  const page = await signIn('chenli')
  const answer = page.waitForResponse((response) => response.url().includes('api/record?'))
  await page.goto(matter('case', longCase).address)
  await shown(page, '执行').waitFor()
  await expect.poll(() => rows(page).count()).toBe(28)

  const records = (await (await answer).json()).data.data
  const refuseNext = (at: number) => order(`record/${records[at].rcode}`, { do: 'refuse', msg: '稍后再试' })
  await refuseNext(0)
  await mark(page, 0).tap()
  await confirm(page, '稍后再试')
  expect(await mark(page, 0).isChecked()).toBe(false)
  await mark(page, 0).tap()
  await expect.poll(() => mark(page, 0).isChecked()).toBe(true)

  const last = await rows(page).nth(1).innerText()
  await slide(page, 1)
  const remove = page.locator(`${visible} .slide`).nth(1).getByRole('button', { name: '删除' })
  await refuseNext(1)
  await remove.tap()
  await confirm(page, '确认删除？', '删除')
  await confirm(page, '稍后再试')
  expect(await rows(page).nth(1).innerText()).toBe(last)
  await remove.tap()
  await confirm(page, '确认删除？', '删除')
  await expect.poll(() => rows(page).count()).toBe(27)

  await chooseStage(page, '执行', '一审')
  await expect.poll(() => rows(page).count()).toBe(44)
  await chooseStage(page, '一审', '全部记录')
  await expect.poll(() => rows(page).count()).toBe(50)
  // All records are only looked at; the chosen stage is where the case is now.
  await page.reload()
  await shown(page, '一审').waitFor()
})

test('who only reads a case looks at its stages without moving it, and changes no record', async () => {
  const page = await signIn('qianyun')
  await page.goto(matter('case', longCase).address)
  await rows(page).first().waitFor()
  const current = (await shown(page).innerText()).trim()
  await chooseStage(page, current, '诉前准备')
  await expect.poll(() => rows(page).count()).toBe(22)
  await mark(page, 0).tap()
  await confirm(page, '无权限操作！')
  expect(await mark(page, 0).isChecked()).toBe(true)
  expect(await page.getByText('添加当事人').count()).toBe(0)
  await page.reload()
  await shown(page, current).waitFor()
})

test('a client shows whom to call, and what is done in its cases', async () => {
  const page = await signIn('chenli')
  await page.goto(matter('client', '杭州禾岸家居有限公司').address)
  await button(page, '呼叫姚思远').tap()
  expect(await page.evaluate(() => window.phoneJournal.at(-1))).toEqual({ service: 'dialler', number: '13900010002' })
  expect(await page.getByRole('button', { name: '呼叫财务部' }).count()).toBe(0)

  await shown(page, '全部记录').tap()
  await page.getByText('案件动态', { exact: true }).tap()
  const group = page
    .locator(`${visible} section`)
    .filter({ has: page.getByRole('heading', { name: '禾岸家居诉鲲远物流公路货物运输合同纠纷案' }) })
  await group.getByText('提交补充证据清单').waitFor()
})

const tab = (page: Page, name: string) => page.locator(visible).getByRole('tab', { name, exact: true })

test('a look at a linked case leaves a project its own tabs and money', async () => {
  const page = await signIn('chenli')
  await page.goto(matter('project', '禾岸家居供应链合同合规专项').address)
  await tab(page, '关联案件').tap()
  await page.locator(visible).getByText(longCase).tap()
  await tab(page, '受理情况').waitFor()
  await page.goBack()
  await page.locator(visible).getByRole('button', { name: '解除关联' }).first().waitFor()
  expect(await tab(page, '受理情况').count()).toBe(0)
  await tab(page, '财务情况').tap()
  await page.locator(visible).getByText('项目收款', { exact: true }).tap()
  await page.locator(visible).getByText('专项服务费').waitFor()
})

test('a refused comment keeps its words and ticks; a colleague who is named in it opens the case from the notice', async () => {
  const page = await signIn('chenli')
  await page.goto(matter('case', longCase).address)
  await tab(page, '案件动态').tap()
  await button(page, '评论').tap()
  await dialog(page).getByPlaceholder('请输入评论...').fill('请核对到账款项')
  await dialog(page).getByRole('button', { name: '提到同事' }).tap()
  await dialog(page).getByRole('checkbox', { name: '周敏' }).tap()
  await order('comment', { do: 'refuse', msg: '稍后再试' })
  const send = dialog(page).getByRole('button', { name: '提交' })
  await send.tap()
  await confirm(page, '稍后再试')
  await send.tap()
  await page.locator(visible).getByText('请核对到账款项 @周敏').waitFor()

  const colleague = await signIn('zhoumin')
  await colleague.goto(`${app}#/pages/working/index`)
  await colleague.getByText('事项通知').tap()
  await colleague.getByText('陈立在评论中提到了您').tap()
  await tab(colleague, '案件动态').waitFor()
  expect(colleague.url()).toContain(matter('case', longCase).code)
})

test('a matter that could not be loaded can be asked for again, and one that is closed to the user shows nothing', async () => {
  const page = await signIn('chenli')
  const { code, address } = matter('case', longCase)
  await order(`lawcases/${code}`, { do: 'fail' })
  await page.goto(address)
  await confirm(page, '操作出现异常')
  await button(page, '加载失败，下拉重试').tap()
  await page.getByText('建设工程施工合同纠纷').waitFor()

  const stranger = await signIn('hexiaoyu')
  await stranger.goto(matter('case', '吴某涉嫌职务侵占罪案').address)
  await confirm(stranger, '案件不存在或无权限查看')
  expect(await stranger.getByRole('tab').count()).toBe(0)
})
