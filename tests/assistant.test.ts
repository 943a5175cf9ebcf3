import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { createDocx } from '../server/demo/docx'
import { addDays } from '../src/domain/time/days'
import { weeksOfMonth } from '../src/domain/time/month'
import { dateLabel } from '../src/domain/time/times'
import { APP_URL, setNextAnswer } from './app'
import { usePhone } from './browser'
import { button, confirm, signIn, textOn, VISIBLE_PAGE } from './screen'

const openPhone = usePhone()
async function openWorkbench() {
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index`)
  await signIn(page, 'chenli')
  return page
}
const openAssistant = async (page: Page) => {
  await textOn(page, 'AI助手').tap()
  await textOn(page, '你可以这样问我').waitFor()
}

const input = (page: Page) => page.locator(VISIBLE_PAGE).getByPlaceholder('告诉AI助手你的问题')
const questions = (page: Page) => page.locator(`${VISIBLE_PAGE} .question`)
const answer = (page: Page) => page.locator(`${VISIBLE_PAGE} .answer`).last()
async function ask(page: Page, question: string) {
  await input(page).fill(question)
  await button(page, '发送').tap()
}
const waitForAnswer = (page: Page) => button(page, '发送').waitFor({ timeout: 30_000 })

test('the first question can include a file, and shows the thinking before the answer', async () => {
  const page = await openWorkbench()
  await openAssistant(page)
  await button(page, '添加文件').tap()
  await page.getByText('系统文件').tap()
  const upload = page.frameLocator('iframe')
  const buffer = createDocx('案号：（2026）浙0106民初4321号')
  await upload.locator('input').setInputFiles({ name: '传票.docx', mimeType: 'application/octet-stream', buffer })
  await upload.getByText('已上传').waitFor()
  await page.goBack()
  await textOn(page, '已识别').waitFor()
  await button(page, '深度思考').tap()
  await ask(page, '这份文件讲了什么')

  await answer(page).getByText('正在进行深度思考').waitFor()
  await waitForAnswer(page)
  await expect.poll(() => answer(page).innerText()).toMatch(/已进行深度思考[\s\S]+案号：（2026）浙0106民初4321号。$/)
  expect(await questions(page).allInnerTexts()).toEqual(['这份文件讲了什么'])
  await textOn(page, '传票.docx').waitFor()
  await page.goBack()
  await page.waitForURL(/pages\/working/)
})

test('an item that the assistant adds appears in the schedule and opens from its card', async () => {
  const page = await openWorkbench()
  const tab = (name: string) => page.locator(`${VISIBLE_PAGE} nav`).getByRole('button', { name, exact: true }).tap()
  await tab('日程')
  await page.locator(`${VISIBLE_PAGE} .month`).waitFor()
  await tab('工作台')
  await openAssistant(page)
  await ask(page, '提醒我明天下午三点到滨江法院开庭')
  await answer(page).getByText('已新建日程').waitFor()

  await button(page, '历史记录').tap()
  await page.locator('.panel').getByText('提醒我明天下午三点到滨江法院开庭').tap()
  await button(page, '有帮助').waitFor()
  await setNextAnswer('aiChat', { do: 'refuse', msg: '评价失败' })
  await button(page, '有帮助').tap()
  await confirm(page, '评价失败')
  await button(page, '有帮助').tap()
  await button(page, '有帮助').waitFor({ state: 'detached' })
  await button(page, '到滨江法院开庭').tap()
  await page.waitForURL(/calendar\/create\?code=/)
  await page.goBack()
  await page.goBack()

  await tab('日程')
  const today = new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10)
  const tomorrow = addDays(today, 1)
  if (!weeksOfMonth(today.slice(0, 7)).flat().includes(tomorrow)) await button(page, '下个月').tap()
  await page
    .locator(`${VISIBLE_PAGE} .month`)
    .getByRole('button', { name: dateLabel(tomorrow), exact: true })
    .filter({ hasText: '到滨江法院' })
    .waitFor()
})

test('the next question works after a stop, a lost connection and a refusal', async () => {
  const page = await openWorkbench()
  await openAssistant(page)
  await ask(page, '诉讼时效是几年')
  await expect.poll(() => answer(page).innerText()).toContain('未接入语言模型')
  await button(page, '停止回答').tap()
  await textOn(page, '诉讼时效是几年').waitFor()

  const expectQuestionBack = async (question: string) => {
    await expect.poll(() => input(page).inputValue()).toBe(question)
    expect(await questions(page).allInnerTexts()).toEqual(['诉讼时效是几年'])
  }
  await page.context().setOffline(true)
  await ask(page, '今天有什么日程')
  await page.getByText('网络不流畅').waitFor()
  await expectQuestionBack('今天有什么日程')
  await page.context().setOffline(false)
  await setNextAnswer('aiChat/3.0', { do: 'refuse', msg: '今日次数已用完' })
  await button(page, '发送').tap()
  await confirm(page, '今日次数已用完')
  await expectQuestionBack('今天有什么日程')
  await button(page, '发送').tap()
  await waitForAnswer(page)
  await expect.poll(() => answer(page).innerText()).toMatch(/日程/)

  await setNextAnswer('aiChat/3.0', { do: 'end' })
  await ask(page, '明天有什么日程')
  await confirm(page, '登录')
  await page.waitForURL(/login-guide/)
})

test('a piece that comes over the live channel joins the answer', async () => {
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index`)
  const connection = page.waitForResponse(/getUserVinfo/)
  await signIn(page, 'chenli')
  await connection
  await openAssistant(page)
  await setNextAnswer('aiChat/3.0', { do: 'delay', ms: 3000 })
  const questionRequest = page.waitForRequest(/aiChat\/3\.0/)
  await ask(page, '诉讼时效是几年')
  const chat_id = new URLSearchParams((await questionRequest).postData()!).get('chat_tmp_id')
  const piece = JSON.stringify({ email: 'chenli@example.com', chat_id, result: '正在查询，' })
  await fetch(`${APP_URL}test/answer`, { method: 'POST', body: piece })
  await expect.poll(() => answer(page).innerText(), { timeout: 10_000 }).toMatch(/正在查询，没有找到/)
})

test('speech becomes text while the button is held, and replaces the former text', async () => {
  const page = await openPhone(`${APP_URL}#/packageTool/ai/assistant3`)
  const say = async (...speech: string[]) => {
    await page.evaluate((said) => void (window.phoneAnswers = { speech: said }), speech)
    const { x, y } = (await page.getByRole('button', { name: '按住说话' }).boundingBox())!
    const finger = await page.context().newCDPSession(page)
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 40, y: y + 40 }] })
    await page.getByText('语音识别中...').waitFor()
    await page.getByText('正在识别语音中...').waitFor()
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    await page.getByText('长按开始说话').waitFor()
  }
  await say('明天上午开庭。', '带上证据原件。')
  await page.getByText('语音识别结果：明天上午开庭。带上证据原件。', { exact: true }).waitFor()
  await say('下午去会见。')
  await page.getByText('语音识别结果：下午去会见。', { exact: true }).waitFor()
  await say()
  await page.getByText('没有识别到内容').waitFor()
})
