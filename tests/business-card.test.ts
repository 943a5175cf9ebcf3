import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { APP_URL, storedRows } from './app'
import { usePhone } from './browser'
import { button, confirm, row, sheet, signIn, textOn, VISIBLE_PAGE, write } from './screen'

const openPhone = usePhone()
const chip = (page: Page, name: string) => page.locator(`${VISIBLE_PAGE} .tag`).getByText(name, { exact: true })

test('a business card is made with picture and tags, and opens for everybody by its address and its code', async () => {
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index`)
  await signIn(page, 'hexiaoyu')
  await page.goto('about:blank')
  await page.goto(`${APP_URL}#/packageOther/card/index`)
  // Without a card the editor opens.
  await write(page, '职务', '律师助理')
  expect(await row(page, '姓名*').locator('input').inputValue()).toBe('何晓雨')
  await button(page, '保存').tap()
  await page.getByText('座机不能为空').waitFor()
  await write(page, '座机', '0571-88000000')

  await button(page, '点击上传头像').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), confirm(page, '上传头像')])
  const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPj/HwADAgH/e0H4NwAAAABJRU5ErkJggg==', 'base64')
  await chooser.setFiles({ name: '头像.png', mimeType: 'image/png', buffer: Buffer.from('no picture') })
  await confirm(page, '不支持该图片格式')
  const [secondChooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, '点击上传头像').tap()])
  await secondChooser.setFiles({ name: '头像.png', mimeType: 'image/png', buffer: picture })
  await page.locator(`${VISIBLE_PAGE} img.face`).waitFor()

  await row(page, '标签').tap()
  await page.getByPlaceholder('自定义输入标签内容').fill('案件检索')
  await button(page, '添加').tap()
  await button(page, '知识产权').tap()
  await page.goBack()
  await expect.poll(() => row(page, '标签').locator('input, textarea').inputValue()).toBe('案件检索等')
  await page.context().setOffline(true)
  await button(page, '保存').tap()
  await page.getByText('网络不流畅').first().waitFor()
  await page.context().setOffline(false)
  await button(page, '保存').tap()
  await chip(page, '案件检索').waitFor()

  const card = storedRows('business_cards', 'name', '何晓雨')[0]!
  expect(card).toMatchObject({ job: '律师助理', tags: '案件检索,知识产权' })
  expect(storedRows('files', 'save_path', String(card.img_path).slice('oss/'.length))).toMatchObject([{ is_tem_file: 0 }])
  await button(page, '发名片').tap()
  const cardAddress = /\/packageOther\/card\/index\S+/.exec(await sheet(page).innerText())![0]
  const guest = await openPhone(`${APP_URL}#${cardAddress}`)
  await chip(guest, '知识产权').waitFor()
  await guest.goto('about:blank')
  await guest.goto(`${APP_URL}#/packageOther/card/index?scene=${encodeURIComponent(`${card.code}&1`)}`)
  await textOn(guest, '何晓雨').waitFor()
  await button(guest, '创建名片').tap()
  await signIn(guest, 'chenli', /packageOther\/card\/index/)
  await textOn(guest, '陈立').waitFor()

  await confirm(page, '复制并发送给好友', '关闭')
  await button(page, '名片图片').tap()
  await page.getByRole('img', { name: '名片图片' }).waitFor()
  const [saved] = await Promise.all([page.waitForEvent('download'), button(page, '保存到手机').tap()])
  expect(saved.suggestedFilename()).toMatch(/\.png$/)
})

test('the firm’s card opens signed out, with its services, examples and people', async () => {
  const { code } = storedRows('org_cards', 'contact_man', '钱芸')[0]!
  const page = await openPhone(`${APP_URL}#/packageFirm/firm-card/info?code=${code}&canEnter=1`)
  await textOn(page, '商事争议').waitFor()
  expect(await button(page, '二维码').count()).toBe(0)
  await textOn(page, '服务简介').tap()
  await textOn(page, '商事诉讼与仲裁').tap()
  await page.locator(VISIBLE_PAGE).getByText('冷链运输货损索赔').waitFor()
  await textOn(page, '律所案例').tap()
  await textOn(page, '商标被仿冒维权').waitFor()
  await textOn(page, '律所成员').tap()
  await button(page, '呼叫沈一帆').tap()
  await page.getByText('该用户暂未填写手机号').waitFor()
  await textOn(page, '周敏').tap()
  await textOn(page, '13800000002').waitFor()
})
