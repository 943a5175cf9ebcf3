import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { APP_URL, storedRows } from './app'
import { usePhone } from './browser'
import { button, confirm, loseAnswer, sheet, signIn, textOn, VISIBLE_PAGE } from './screen'

const openPhone = usePhone()
const path = '#/packageTool/file/index'
const png = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')

const files = (page: Page) => page.locator(`${VISIBLE_PAGE} .item`).filter({ hasText: '上传人' })
const file = (page: Page, name: string) => files(page).filter({ hasText: name })
const tap = (page: Page, text: string) => page.getByText(text, { exact: true }).filter({ visible: true }).last().tap()
async function chooseAction(page: Page, name: string, action: string) {
  await file(page, name).getByRole('button', { name: '更多' }).tap()
  await tap(page, action)
}
async function openLibrary(user: string) {
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index`)
  await signIn(page, user)
  await tap(page, '知识库')
  await files(page).first().waitFor()
  return page
}

test('the firm’s library lists all files, stores a picture in a folder, and is hidden in other spaces', async () => {
  const page = await openLibrary('chenli')
  await button(page, '搜索文件').tap()
  await page.getByPlaceholder('请输入文件名称').fill('申请书')
  await sheet(page).getByRole('button', { name: '取消' }).tap()
  await expect
    .poll(async () => {
      await files(page).last().scrollIntoViewIfNeeded()
      return files(page).count()
    })
    .toBe(45)
  expect(new Set(await files(page).allInnerTexts()).size).toBe(45)

  const upload = async () => {
    await button(page, '添加').tap()
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, '上传图片')])
    await chooser.setFiles({ name: '庭审.png', mimeType: 'image/png', buffer: png })
  }
  await loseAnswer(page, 'oss/')
  await upload()
  await confirm(page, '网络不流畅，请稍后再试')
  await upload()
  await file(page, '庭审.png').waitFor()
  expect(storedRows('files', 'file_name', '庭审')).toHaveLength(1)
  await chooseAction(page, '庭审.png', '修改文件名')
  await sheet(page).getByRole('textbox').fill('法庭座次')
  await confirm(page, '修改文件名')
  await chooseAction(page, '法庭座次.png', '移动文件至')
  const panel = page.locator('.panel').filter({ visible: true }).last()
  await panel.getByText('规章制度').tap()
  await panel.getByRole('button', { name: '移动' }).tap()
  await file(page, '法庭座次.png').waitFor({ state: 'hidden' })
  await textOn(page, '规章制度').first().tap()
  await panel.getByText('法庭座次.png').waitFor()
  await panel.getByText('返回').tap()

  await page.goBack()
  await page.locator(`${VISIBLE_PAGE} nav`).getByRole('button', { name: '我', exact: true }).tap()
  await button(page, '切换空间').tap()
  await page.locator('.spaces').getByText('个人空间').tap()
  await page.locator(`${VISIBLE_PAGE} .head`).getByText('个人空间').waitFor()
  await tap(page, '知识库')
  await textOn(page, '这里是空的哟~').waitFor()
})

test('a user without the right cannot delete files, and the app sends no request', async () => {
  const page = await openLibrary('hexiaoyu')
  const deletions: string[] = []
  page.on('request', (request) => request.method() === 'DELETE' && deletions.push(request.url()))
  await chooseAction(page, '诉讼费缴纳说明', '删除文件')
  await confirm(page, '无权限操作！')
  await page.locator(`${VISIBLE_PAGE} .item`, { hasText: '文书模板' }).getByRole('button', { name: '更多' }).tap()
  await tap(page, '删除文件夹')
  await confirm(page, '无权限操作！')
  expect(deletions).toEqual([])
})

test('signed out the library opens without a dialog, and adding leads to the sign-in', async () => {
  const page = await openPhone(APP_URL + path)
  await textOn(page, '登录后即可使用知识库').waitFor()
  expect(await page.getByRole('dialog').filter({ visible: true }).count()).toBe(0)
  await button(page, '添加').tap()
  await confirm(page, '该功能需登录后才能访问呢~')
  await page.waitForURL(/login-guide/)
})
