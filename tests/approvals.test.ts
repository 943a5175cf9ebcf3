import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setNextAnswer, storedRows } from './app'
import { usePhone } from './browser'
import { button, confirm, goTo, pick, row, sheet, signInOn, textOn, VISIBLE_PAGE, write } from './screen'

const openPhone = usePhone()
const openAs = signInOn(openPhone)
const card = (page: Page, title: string) => page.locator(`${VISIBLE_PAGE} .card`).filter({ hasText: title })
const ownRequestsPath = 'packageFirm/firm-list/index?tab=0'
const pendingRequestsPath = 'packageFirm/firm-list/index?tab=1'
async function decide(page: Page, title: string, word: '通过' | '拒绝') {
  await card(page, title).getByRole('button', { name: word }).tap()
  await button(page, '保存').tap()
}

test('a seal request passes two levels of approval, and a late approver is told that it is decided', async () => {
  const chen = await openAs('chenli', 'packageFirm/approval-manage/index')
  await textOn(chen, '流程列表').tap()
  await button(chen, '新增流程').tap()
  await write(chen, '流程名称', '用印复核')
  const choose = async (level: number, ...names: string[]) => {
    await button(chen, '添加审批人').nth(level).tap()
    for (const name of names) await sheet(chen).getByRole('checkbox', { name }).first().tap()
    await sheet(chen).getByText('保存', { exact: true }).tap()
    await sheet(chen).waitFor({ state: 'hidden' })
  }
  await choose(0, '周敏', '沈一帆')
  await chen.getByLabel('通过人数').first().fill('1')
  await button(chen, '添加层级').tap()
  await choose(1, '陈立')
  await button(chen, '保存').tap()
  const rule = card(chen, '用印复核')
  await rule.getByRole('button', { name: '更多操作' }).tap()
  await sheet(chen).getByRole('button', { name: '复制' }).tap()
  await button(chen, '保存').tap()
  await expect.poll(() => rule.count()).toBe(2)
  await rule.first().getByRole('button', { name: '更多操作' }).tap()
  await sheet(chen).getByRole('button', { name: '停用' }).tap()
  await confirm(chen, '是否需要删除该审批流程', '删除')
  await expect.poll(() => rule.count()).toBe(1)

  const lu = await openAs('luqing', 'packageFirm/detail-edit/stamp-edit')
  await write(lu, '申请事项：', '补充协议盖章')
  await pick(lu, '审批流程：', '用印复核')
  await write(lu, '盖章份数：', '2')
  await button(lu, '立即申请').tap()
  await lu.waitForURL(/firm-detail/)
  await goTo(lu, ownRequestsPath)
  const seal = card(lu, '补充协议盖章')
  await expect.poll(() => seal.locator('.face').count()).toBe(2)

  const [zhou, shen] = await Promise.all(['zhoumin', 'shenyifan'].map((user) => openAs(user, pendingRequestsPath)))
  await card(shen!, '补充协议盖章').getByRole('button', { name: '通过' }).tap()
  await write(shen!, '审核意见：', '同意')
  await decide(zhou!, '补充协议盖章', '通过')
  await card(zhou!, '补充协议盖章').getByText('已通过').waitFor()
  await button(shen!, '保存').tap()
  await confirm(shen!, '该审批已处理')
  expect(await row(shen!, '审核意见：').locator('textarea').inputValue()).toBe('同意')

  await goTo(chen, pendingRequestsPath)
  await decide(chen, '补充协议盖章', '通过')
  await goTo(lu, ownRequestsPath)
  await seal.getByText('已通过').waitFor()
  await seal.tap()
  await textOn(lu, '审核信息').tap()
  await expect.poll(() => lu.locator(`${VISIBLE_PAGE} .step .tag`).allInnerTexts()).toEqual(['已通过', '无需审批', '已通过'])
})

test('an approver can attach pictures and other files to a decision', async () => {
  const page = await openAs('zhoumin', pendingRequestsPath)
  await button(page, '通过').first().tap()
  await button(page, '上传图片').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), confirm(page, '审批上传附件')])
  await chooser.setFiles({ name: '批注.png', mimeType: 'image/png', buffer: Buffer.from('picture') })
  await textOn(page, '批注.png').waitFor()
  await button(page, '上传文件').tap()
  const upload = page.frameLocator('iframe')
  await upload.locator('input').setInputFiles({ name: '依据.pdf', mimeType: 'application/pdf', buffer: Buffer.from('grounds') })
  await upload.getByText('已上传').waitFor()
  await page.goBack()
  await textOn(page, '依据.pdf').waitFor()
  const linkid = Number(new URLSearchParams(page.url().split('?')[1]).get('id'))
  for (const name of ['批注', '依据']) expect(storedRows('files', 'file_name', name)).toMatchObject([{ linktype: 3, linkid }])
})

test('a case closes only when its request has passed, and the form keeps its text while offline', async () => {
  const chen = await openAs('chenli', 'packageFirm/approval-manage/index')
  await row(chen, '结案审批：').getByText('开启').tap()
  const caseName = '林英诉马强霞服务合同争议案'
  const state = () => storedRows('cases', 'case_name', caseName)[0]!.g_status
  const shen = await openAs(
    'shenyifan',
    `packageFirm/detail-edit/case-done-edit?case_code=${storedRows('cases', 'case_name', caseName)[0]!.case_code}`,
  )
  await pick(shen, '审批流程：', '普通立案审批')
  await write(shen, '备注：', '调解结案')
  await shen.context().setOffline(true)
  await button(shen, '提交申请').tap()
  await shen.getByText('网络不流畅').first().waitFor()
  await shen.context().setOffline(false)
  expect(await row(shen, '备注：').locator('textarea').inputValue()).toBe('调解结案')
  await button(shen, '提交申请').tap()
  const zhou = await openAs('zhoumin', pendingRequestsPath)
  const previousState = state()
  await decide(zhou, `${caseName}结案申请`, '通过')
  await card(zhou, `${caseName}结案申请`).getByText('已通过').waitFor()
  expect([previousState, state()]).toEqual([1, 2])
})

test('the approval settings cannot be edited before they are loaded', async () => {
  const chen = await openAs('chenli')
  for (const path of ['orgInfo', 'processes/map']) await setNextAnswer(path, { do: 'refuse', msg: '稍后再试' })
  await goTo(chen, 'packageFirm/approval-manage/index')
  await confirm(chen, '稍后再试')
  expect(await chen.locator(`${VISIBLE_PAGE} :is(input, [role=radio])`).count()).toBe(0)
  for (const _missing of [1, 2]) await button(chen, '加载失败，下拉重试').first().tap()
  await expect.poll(() => chen.getByLabel('省市缩写').inputValue()).toBe('浙')
  await row(chen, '结案审批：').getByText('开启').waitFor()
})
