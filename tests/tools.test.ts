import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { APP_URL, storedRows } from './app'
import { usePhone } from './browser'
import { button, signIn, textOn, VISIBLE_PAGE } from './screen'

const openPhone = usePhone()
const journal = (page: Page, service: string) =>
  page.evaluate((name) => window.phoneJournal.filter((entry) => entry.service === name).at(-1), service)

test('a detention centre can be found, called and opened in the map app, and may lack an address', async () => {
  const page = await openPhone(`${APP_URL}#/packageOther/tool/index`, {
    permissions: ['geolocation'],
    geolocation: { latitude: 30.2, longitude: 114.3 },
  })
  await textOn(page, '看守所').tap()
  const centres = page.locator(`${VISIBLE_PAGE} .card`)
  await expect.poll(() => centres.count()).toBe(12)
  const search = page.getByPlaceholder('请输入关键字')
  await search.fill('湖北')
  await search.press('Enter')
  await expect.poll(() => centres.count()).toBe(1)
  await centres.tap()
  await textOn(page, '我的位置').waitFor()
  await button(page, '电话呼叫').tap()
  expect(await journal(page, 'dialler')).toMatchObject({ number: '02700000001' })
  await page.context().route('https://uri.amap.com/**', (route) => route.fulfill({ body: '' }))
  await button(page, '立即前往').tap()
  expect(await journal(page, 'map')).toMatchObject({ address: '湖北省武汉市示例路1号' })

  await page.goBack()
  await search.fill('成都')
  await search.press('Enter')
  await textOn(page, '示例看守所（成都市）').tap()
  await page.getByText('该看守所暂无详细地址').waitFor()
  await textOn(page, '未能定位该地址').waitFor()
})

test('an access token appears right after signing in, and the app does not store it', async () => {
  const page = await openPhone(`${APP_URL}#/packageOther/skillGuide/index`)
  await button(page, '立即接入').tap()
  await page.getByText('请先阅读并同意协议').waitFor()
  await page.getByText('我已阅读并同意', { exact: true }).tap()
  await button(page, '立即接入').tap()
  await page.waitForURL(/login-guide/)
  await signIn(page, 'chenli', /skillGuide/)
  const prompt = page.getByText(/PAT_TOKEN=mpat_\w+$/)
  await prompt.waitFor()
  const token = /mpat_\w+/.exec(await prompt.innerText())![0]
  await button(page, '一键复制提示词 & Key').tap()
  await page.getByText('已复制到剪贴板').waitFor()
  await page.reload()
  await button(page, '立即接入').waitFor()
  expect(await page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]))).not.toContain(token)
  expect(JSON.stringify(storedRows('access_tokens', 'user_id', 1))).not.toContain(token)
})
