import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setNextAnswer, storedRows } from './app'
import { swipe, usePhone } from './browser'
import { button, confirm, openMatter, recordsButton, sheet, signInOn, VISIBLE_PAGE } from './screen'

const openPhone = usePhone()
const openAs = signInOn(openPhone)

const rows = (page: Page) => page.locator(`${VISIBLE_PAGE} .item`)
const checkbox = (page: Page, at: number) => rows(page).nth(at).getByRole('checkbox')
async function slide(page: Page, at: number) {
  const box = (await rows(page).nth(at).boundingBox())!
  const y = box.y + box.height / 2
  await swipe(page, [box.x + 250, y], [box.x + 50, y])
}
async function chooseStage(page: Page, previousStage: string, stage: string) {
  await recordsButton(page, previousStage).tap()
  await sheet(page).getByRole('option', { name: stage }).tap()
  await sheet(page).getByText('完成').tap()
  await recordsButton(page, stage).waitFor()
}

const longCase = '禾岸家居诉宏图建设厂房施工合同纠纷案'
const codeOf = (case_name: string) => storedRows('cases', 'case_name', case_name)[0]!.case_code as string

test('a long case opens on the records of its current stage, which change only when the server agrees', async () => {
  const page = await openAs('chenli')
  const answer = page.waitForResponse((response) => response.url().includes('api/record?'))
  await openMatter(page, 'case', longCase, 'index')
  await recordsButton(page, '执行').waitFor()
  await expect.poll(() => rows(page).count()).toBe(28)

  const records = (await (await answer).json()).data.data
  const refuseNext = (at: number) => setNextAnswer(`record/${records[at].rcode}`, { do: 'refuse', msg: '稍后再试' })
  await refuseNext(0)
  await checkbox(page, 0).tap()
  await confirm(page, '稍后再试')
  expect(await checkbox(page, 0).isChecked()).toBe(false)
  await checkbox(page, 0).tap()
  await expect.poll(() => checkbox(page, 0).isChecked()).toBe(true)

  const recordText = await rows(page).nth(1).innerText()
  await slide(page, 1)
  const remove = page.locator(`${VISIBLE_PAGE} .slide`).nth(1).getByRole('button', { name: '删除' })
  await refuseNext(1)
  await remove.tap()
  await confirm(page, '确认删除？', '删除')
  await confirm(page, '稍后再试')
  expect(await rows(page).nth(1).innerText()).toBe(recordText)
  await slide(page, 1)
  await remove.tap()
  await confirm(page, '确认删除？', '删除')
  await expect.poll(() => rows(page).count()).toBe(27)

  await chooseStage(page, '执行', '一审')
  await expect.poll(() => rows(page).count()).toBe(44)
  await chooseStage(page, '一审', '全部记录')
  await expect.poll(() => rows(page).count()).toBe(50)
  // "全部记录" is only a view. The stage chosen before is now the current one of the case.
  await page.reload()
  await recordsButton(page, '一审').waitFor()
})

test('a user who may only read a case can look at its stages, but not change them or its records', async () => {
  const page = await openAs('qianyun')
  await openMatter(page, 'case', longCase, 'index')
  await rows(page).first().waitFor()
  const current = (await recordsButton(page).innerText()).trim()
  await chooseStage(page, current, '诉前准备')
  await expect.poll(() => rows(page).count()).toBe(22)
  await checkbox(page, 0).tap()
  await confirm(page, '无权限操作！')
  expect(await checkbox(page, 0).isChecked()).toBe(true)
  expect(await page.getByText('添加当事人').count()).toBe(0)
  await page.reload()
  await recordsButton(page, current).waitFor()
})

test('the page of a client shows its contacts and the records of its cases', async () => {
  const page = await openAs('chenli')
  await openMatter(page, 'client', '杭州禾岸家居有限公司', 'index')
  await button(page, '呼叫姚思远').tap()
  expect(await page.evaluate(() => window.phoneJournal.at(-1))).toEqual({ service: 'dialler', number: '13900010002' })
  expect(await page.getByRole('button', { name: '呼叫财务部' }).count()).toBe(0)

  await recordsButton(page, '全部记录').tap()
  await page.getByText('案件动态', { exact: true }).tap()
  const group = page
    .locator(`${VISIBLE_PAGE} section`)
    .filter({ has: page.getByRole('heading', { name: '禾岸家居诉鲲远物流公路货物运输合同纠纷案' }) })
  await group.getByText('提交补充证据清单').waitFor()
})

const tab = (page: Page, name: string) => page.locator(VISIBLE_PAGE).getByRole('tab', { name, exact: true })

test('a project keeps its own tabs and money after the user has looked at a linked case', async () => {
  const page = await openAs('chenli')
  await openMatter(page, 'project', '禾岸家居供应链合同合规专项', 'index')
  await tab(page, '关联案件').tap()
  await page.locator(VISIBLE_PAGE).getByText(longCase).tap()
  await tab(page, '受理情况').waitFor()
  await page.goBack()
  await page.locator(VISIBLE_PAGE).getByRole('button', { name: '解除关联' }).first().waitFor()
  expect(await tab(page, '受理情况').count()).toBe(0)
  await tab(page, '财务情况').tap()
  await page.locator(VISIBLE_PAGE).getByText('项目收款', { exact: true }).tap()
  await page.locator(VISIBLE_PAGE).getByText('专项服务费').waitFor()
})

test('a refused comment keeps its text and mentions, and its notice opens the case for the colleague', async () => {
  const page = await openAs('chenli')
  await openMatter(page, 'case', longCase, 'index')
  await tab(page, '案件动态').tap()
  await button(page, '评论').tap()
  await sheet(page).getByPlaceholder('请输入评论...').fill('请核对到账款项')
  await sheet(page).getByRole('button', { name: '提到同事' }).tap()
  await sheet(page).getByRole('checkbox', { name: '周敏' }).tap()
  await setNextAnswer('comment', { do: 'refuse', msg: '稍后再试' })
  const send = sheet(page).getByRole('button', { name: '提交' })
  await send.tap()
  await confirm(page, '稍后再试')
  await send.tap()
  await page.locator(VISIBLE_PAGE).getByText('请核对到账款项 @周敏').waitFor()

  const colleague = await openAs('zhoumin')
  await colleague.getByText('事项通知').tap()
  await colleague.getByText('陈立在评论中提到了您').tap()
  await tab(colleague, '案件动态').waitFor()
  expect(colleague.url()).toContain(codeOf(longCase))
})

test('a matter that failed to load can be loaded again, and stays empty for users without access', async () => {
  const page = await openAs('chenli')
  await setNextAnswer(`lawcases/${codeOf(longCase)}`, { do: 'fail' })
  await openMatter(page, 'case', longCase, 'index')
  await confirm(page, '操作出现异常')
  await button(page, '加载失败，下拉重试').tap()
  await page.getByText('建设工程施工合同纠纷').waitFor()

  const stranger = await openAs('hexiaoyu')
  await openMatter(stranger, 'case', '吴某涉嫌职务侵占罪案', 'index')
  await confirm(stranger, '案件不存在或无权限查看')
  expect(await stranger.getByRole('tab').count()).toBe(0)
})
