import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setNextAnswer, storedRows } from './app'
import { usePhone } from './browser'
import { button, confirm, sheet, signInOn, textOn, VISIBLE_PAGE, write } from './screen'

const openPhone = usePhone()
const openAs = signInOn(openPhone)
const file = (page: Page, name: string) => page.locator(`${VISIBLE_PAGE} .card`).filter({ has: page.getByText(name, { exact: true }) })

const requestPath = (title: string) => `packageFirm/firm-detail/index?code=${storedRows('requests', 'title', title)[0]!.code}&type=2`
/** The link in the latest letter to this address, which contains no words of users. */
const signingLink = (contact: string) =>
  /^您有一份文件待签署：(http\S+)$/.exec(String(storedRows('letters', 'target', contact).at(-1)!.text))![1]!

test('a contract is sent for signature when its signers are complete, and both parties can sign it', async () => {
  const page = await openAs('shenyifan', requestPath('年度顾问服务报告用印'))
  await textOn(page, '文档附件').tap()
  const contract = file(page, '保密协议')
  const signer = (name: string) => contract.locator('.signing').filter({ hasText: name })
  await contract.getByText('缺少经办人').waitFor()
  await signer('宁波恒昱新材料有限公司').getByRole('button', { name: '编辑' }).tap()
  await write(page, '联系方式：', '1390000')
  await button(page, '提交').tap()
  await confirm(page, '手机号格式不正确', '确定')
  await write(page, '联系方式：', '13900000012')
  await write(page, '经办人：', '沈鸣')
  await button(page, '提交').tap()
  await confirm(page, '是否立即重新发起签署？')
  await confirm(page, '已重新发起签署流程')
  await contract.getByText('签署中').waitFor()

  const guest = await openPhone(signingLink('13900000012'))
  await guest.getByText('双方依本文约定的事项办理').waitFor()
  await guest.getByRole('button', { name: '宁波恒昱新材料有限公司' }).tap()
  await guest.getByText('已于').waitFor()
  expect(await guest.getByRole('button').count()).toBe(0)

  const [outside] = await Promise.all([page.waitForEvent('popup'), signer('明澄律师事务所').getByRole('button', { name: '去签署' }).tap()])
  const returnToApp = () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  // The user looks into the app once more before signing.
  await returnToApp()
  await outside.getByRole('button', { name: '明澄律师事务所' }).tap()
  await outside.getByText('已于').waitFor()
  await returnToApp()
  await contract.getByText('已完成').waitFor()
  await contract.getByRole('button', { name: '复制电子盖章文件下载链接' }).tap()
  const address = /http\S+/.exec(await sheet(page).innerText())![0]
  expect((await fetch(address)).status).toBe(200)
})

test('a file opens under its own name, and stays until the server has deleted it', async () => {
  const page = await openAs('chenli', requestPath('律师函用印'))
  await textOn(page, '文档附件').tap()
  const letter = file(page, '律师函')
  const [opened] = await Promise.all([page.waitForEvent('download'), letter.getByRole('button', { name: '查看' }).tap()])
  expect(opened.suggestedFilename()).toBe('律师函.docx')
  const remove = async () => {
    await letter.getByRole('button', { name: '删除' }).tap()
    await confirm(page, '此操作将删除该文件', '删除')
  }
  await setNextAnswer(`firmfile/${storedRows('files', 'file_name', '律师函')[0]!.id}`, { do: 'refuse', msg: '稍后再试' })
  await remove()
  await confirm(page, '稍后再试')
  await letter.waitFor()
  await remove()
  await letter.waitFor({ state: 'detached' })
})

test('where the browser opens no tab after a request, as Safari, one more tap opens the signing page', async () => {
  const page = await openAs('shenyifan', requestPath('年度顾问服务报告用印'))
  await textOn(page, '文档附件').tap()
  await page.evaluate(() => {
    const { open } = window
    window.open = () => {
      window.open = open
      return null
    }
  })
  await file(page, '补充协议').getByRole('button', { name: '去查看' }).first().tap()
  const [outside] = await Promise.all([page.waitForEvent('popup'), confirm(page, '在新窗口中打开网页？', '打开')])
  await outside.getByText('明澄律师事务所').first().waitFor()
})
