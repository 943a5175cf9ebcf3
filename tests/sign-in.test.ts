import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { app, order } from './app'
import { usePhone } from './browser'

const openPhone = usePhone()
const visible = '.page:not([inert])'
const PASSWORD = 'morvane123'

const field = (page: Page, placeholder: string) => page.locator(`${visible} input[placeholder="${placeholder}"]`)
const tap = (page: Page, text: string) => page.locator(`${visible} button`).getByText(text, { exact: true }).tap()
const tab = (page: Page, name: string) => page.locator(`${visible} nav`).getByRole('button', { name, exact: true }).tap()
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })
const url = (page: Page, route: string) => page.waitForURL((url) => url.hash.startsWith(`#/${route}`))

const openGuide = () => openPhone(`${app}#/packageOther/login-guide/index`)

async function signIn(page: Page, name: string, password = PASSWORD) {
  await field(page, '请输入邮箱').fill(`${name}@example.com`)
  await field(page, '请输入密码').fill(password)
  await tap(page, '登录')
  const consent = dialog(page).getByRole('button', { name: '我同意' })
  if (await consent.isVisible()) await consent.tap()
}

async function codeFor(target: string): Promise<string> {
  const sent = async (): Promise<{ target: string; code: string }[]> => (await fetch(`${app}demo/outbox`)).json()
  await expect.poll(async () => (await sent()).map((it) => it.target)).toContain(target)
  return (await sent()).find((it) => it.target === target)!.code
}

describe('signing in', () => {
  test('by e-mail leads to the workbench, keeps the account without its password, and ends with nothing left', async () => {
    const page = await openGuide()
    await tap(page, '登录')
    await dialog(page).getByRole('button', { name: '不同意' }).tap()
    await dialog(page).waitFor({ state: 'hidden' })
    await signIn(page, 'chenli', 'wrong')
    await dialog(page).getByText('账号或密码错误').waitFor()
    await dialog(page).getByRole('button', { name: '确定' }).tap()
    await signIn(page, 'chenli')
    await url(page, 'pages/working/index')
    await page.locator(visible).getByText('提交补充证据清单').waitFor()
    const kept = () => page.evaluate(() => JSON.stringify(localStorage))
    expect(await kept()).toContain('chenli@example.com')
    expect(await kept()).not.toContain(PASSWORD)

    await tab(page, '我')
    await page.locator(visible).getByText('账号设置').tap()
    await tap(page, '退出账号')
    await dialog(page).getByRole('button', { name: '退出登录' }).tap()
    await url(page, 'packageOther/login-guide/index')
    expect(await page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('oa_storage_')))).toEqual([])

    await signIn(page, 'luqing')
    await url(page, 'pages/working/index')
    await page.locator(visible).getByText('审阅采购框架合同').waitFor()
    expect(await page.locator(visible).getByText('提交补充证据清单').count()).toBe(0)
    await tab(page, '我')
    await page.locator(`${visible} .head`).getByText('陆青').waitFor()
  })

  test('with the keyboard’s key asks for the consent, which waits while the agreement is read; the invitation and what is typed stay', async () => {
    const page = await openPhone(`${app}#/packageOther/login-guide/index?inviteType=1&inviteToken=abc`)
    await field(page, '请输入邮箱').fill('luqing@example.com ')
    await page.context().setOffline(true)
    await page.context().setOffline(false)
    await field(page, '请输入密码').fill(PASSWORD)
    await field(page, '请输入密码').press('Enter')
    await dialog(page).getByRole('button', { name: '《服务协议》' }).tap()
    await url(page, 'packageOther/webview/index')
    await page.locator(visible).getByRole('button', { name: '返回' }).tap()
    await dialog(page).getByRole('button', { name: '我同意' }).tap()
    await url(page, 'pages/home/index?inviteType=1&inviteToken=abc')
  })

  test('by SMS takes the code that was sent, once', async () => {
    const mobile = '13800000002'
    const page = await openGuide()
    await tap(page, '手机验证码登录')
    await field(page, '请输入手机号').fill('1380000')
    await tap(page, '发送验证码')
    await page.getByText('请填写正确的手机号').waitFor()
    await field(page, '请输入手机号').fill(mobile)
    await page.getByText('请填写正确的手机号').waitFor({ state: 'hidden' })
    await tap(page, '发送验证码')
    await page
      .locator(visible)
      .getByText(/\d+s后重新发送/)
      .waitFor()
    await field(page, '请输入验证码').fill(await codeFor(mobile))
    await tap(page, '登录')
    await dialog(page).getByRole('button', { name: '我同意' }).tap()
    await url(page, 'pages/working/index')
  })

  test('by WeChat offers registration to a stranger, who then links the account', async () => {
    const page = await openGuide()
    await tap(page, '使用微信登录')
    await dialog(page).getByRole('button', { name: '我同意' }).tap()
    await dialog(page).getByRole('button', { name: '注册账号' }).tap()
    await url(page, 'packageOther/login/index?isRegister=1')
    await page.locator(visible).getByRole('heading', { name: '注册' }).waitFor()
  })

  test('without an answer about the rights stays; the workbench asks again', async () => {
    const page = await openGuide()
    await order('user/permission', { do: 'refuse', msg: '请稍后再试' })
    await signIn(page, 'luqing')
    await dialog(page).getByText('请稍后再试').waitFor()
    await dialog(page).getByRole('button', { name: '确定' }).tap()
    await page.locator(visible).getByRole('button', { name: '返回' }).tap()
    await url(page, 'pages/working/index')
    await page.waitForLoadState('networkidle')
    await tap(page, '新建案件')
    await url(page, 'packageHome/pages/case/create')
    // A page that slid in has not made the phone's window wider.
    expect(await page.evaluate(() => innerWidth)).toBe(390)
  })

  test('of a client leads to the client portal, below which nothing lies, after a reload and a fresh start too', async () => {
    const page = await openGuide()
    await signIn(page, 'client')
    await url(page, 'packageOther/clientCase/index')
    const pages = () => page.evaluate(() => (history.state as { address: string }[]).map(({ address }) => address))
    const portal = ['packageOther/clientCase/index']
    await expect.poll(pages).toEqual(portal)
    let asked = 0
    page.on('response', (response) => (asked += Number(response.url().endsWith('/getTime'))))
    await page.reload()
    // The launch asks for the time before it decides where to lead.
    await expect.poll(() => asked).toBe(2)
    expect(await pages()).toEqual(portal)

    await page.goto(`${app}#/`)
    await page.reload()
    await expect.poll(pages).toEqual(portal)
    // Nothing of the lawyers' was asked for on the way.
    expect(await dialog(page).count()).toBe(0)
  })
})

test('a first start shows the login guide over the workbench, one however often it is reloaded', async () => {
  const page = await openPhone(app)
  for (let n = 0; n < 2; n++) {
    await page.getByPlaceholder('请输入邮箱').waitFor()
    await page.reload()
  }
  await page.getByPlaceholder('请输入邮箱').waitFor()
  await page.goBack()
  await page.waitForURL(/pages\/working/)
})

test('a new user registers, with the invitation that led here', async () => {
  const page = await openPhone(`${app}#/packageOther/login-guide/index?inviteType=1&inviteToken=abc`)
  await tap(page, '注册账号')
  const mobile = '13900000009'
  await field(page, '请输入姓名').fill('新 律师')
  await field(page, '请输入邮箱').fill('new@example.com')
  await field(page, '请输入手机号').fill(mobile)
  await tap(page, '发送验证码')
  await page
    .locator(visible)
    .getByText(/\d+s后重新发送/)
    .waitFor()
  await field(page, '请输入验证码').fill(await codeFor(mobile))
  await field(page, '请输入密码').fill('123456')
  await field(page, '请确认密码').fill('123456')
  await tap(page, '注册')
  await dialog(page).getByRole('button', { name: '我同意' }).tap()
  await dialog(page).getByText('密码长度为6~16位').waitFor()
  await dialog(page).getByRole('button', { name: '确定' }).tap()
  await field(page, '请输入密码').fill('abc123')
  await field(page, '请确认密码').fill('abc123')
  await tap(page, '注册')
  await url(page, 'pages/home/index?inviteType=1&inviteToken=abc')
})

test('a forgotten password is replaced with an e-mailed code, and the invitation waits', async () => {
  const page = await openPhone(`${app}#/packageOther/login-guide/index?inviteType=1&inviteToken=abc`)
  await tap(page, '忘记密码')
  const email = 'hexiaoyu@example.com'
  await field(page, '请输入账号').fill(email)
  await tap(page, '点击获取')
  await page
    .locator(visible)
    .getByText(/秒后重新发送/)
    .waitFor()
  await field(page, '验证码').fill(await codeFor(email))
  await field(page, '新密码').fill('better1')
  await field(page, '确认密码').fill('better1')
  await tap(page, '提交')
  await url(page, 'packageOther/login/index')
  await field(page, '请输入账号').fill(email)
  await field(page, '请输入密码').fill('better1')
  await tap(page, '登录')
  await dialog(page).getByRole('button', { name: '我同意' }).tap()
  await url(page, 'pages/home/index?inviteType=1&inviteToken=abc')
})

describe('a signed-in user', () => {
  test('finds the work timer after a restart as it was left, with the time for which the phone held the app', async () => {
    const page = await openGuide()
    await page.clock.install()
    await signIn(page, 'luqing')
    await url(page, 'pages/working/index')
    const count = page.getByRole('timer')
    await tap(page, '计时器')
    await tap(page, '开始')
    await count.getByText('01').waitFor()
    await page.clock.fastForward('10:00')
    await count.getByText('10').waitFor()
    await page.reload()
    await tap(page, '计时器')
    await tap(page, '暂停')
    expect(Number((await count.innerText()).replace(/\D/g, ''))).toBeGreaterThan(1000)
  })

  test('changes the space, where no search goes along, and a refused change leaves everything as it was', async () => {
    const page = await openGuide()
    await signIn(page, 'zhoumin')
    await url(page, 'pages/working/index')
    await field(page, '案号, 案件/项目/客户名称, 当事人').fill('鲲远')
    await page.keyboard.press('Enter')
    const matters = page.locator(`${visible} article`)
    await matters.filter({ hasText: '鲲远' }).first().waitFor()
    await tab(page, '我')
    await page.locator(visible).getByRole('button', { name: '切换空间' }).tap()
    await order('user/switchspace', { do: 'refuse', msg: '暂时无法切换' })
    const team = page.locator('.spaces').getByText('运河商事团队')
    await team.tap()
    await dialog(page).getByText('暂时无法切换').waitFor()
    await dialog(page).getByRole('button', { name: '确定' }).tap()
    await team.tap()
    await page.locator(`${visible} .head`).getByText('运河商事团队').waitFor()
    await tab(page, '工作台')
    await page.locator(visible).getByText('团队名片').waitFor()
    await tab(page, '案件')
    await matters.first().waitFor()
  })

  test('sees a live notice and opens its page; an ended session is told once and leads to the login guide', async () => {
    const page = await openGuide()
    await signIn(page, 'shenyifan')
    await url(page, 'pages/working/index')
    await page.waitForFunction(() => localStorage.getItem('socketId'))
    await page.waitForLoadState('networkidle')
    const notice = {
      email: 'shenyifan@example.com',
      category: 4,
      type: 21,
      typet_text: '公告',
      action: '新公告：元旦放假安排',
      data: { notice_id: 1 },
    }
    await fetch(`${app}test/notice`, { method: 'POST', body: JSON.stringify(notice) })
    await dialog(page).getByText(notice.action).waitFor()
    await dialog(page).getByRole('button', { name: '确定' }).tap()
    await page.locator(visible).getByText('附件：').waitFor()

    await order('user/spacelist', { do: 'end' })
    await page.locator(`${visible} .van-nav-bar__left`).tap()
    await tab(page, '我')
    await page.locator(visible).getByRole('button', { name: '切换空间' }).tap()
    await dialog(page).getByText('登录已失效').waitFor()
    await dialog(page).getByRole('button', { name: '确定' }).tap()
    await url(page, 'packageOther/login-guide/index')
  })
})

test('without a connection a page stays closed and says so, and opens when it is back', async () => {
  const page = await openGuide()
  await page.waitForLoadState('networkidle')
  await page.context().setOffline(true)
  await tap(page, '注册账号')
  await page.getByText('网络不流畅，请稍后再试').waitFor()
  expect(await dialog(page).count()).toBe(0)
  await page.context().setOffline(false)
  await tap(page, '注册账号')
  await url(page, 'packageOther/login/index')
})
