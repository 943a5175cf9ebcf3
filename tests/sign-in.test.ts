import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { APP_URL, setNextAnswer, storedRows } from './app'
import { usePhone } from './browser'
import { button, codeFor, confirm, input, sheet, VISIBLE_PAGE, waitForRoute } from './screen'

const openPhone = usePhone()
const PASSWORD = 'morvane123'

const tab = (page: Page, name: string) => page.locator(`${VISIBLE_PAGE} nav`).getByRole('button', { name, exact: true }).tap()

const openGuide = () => openPhone(`${APP_URL}#/packageOther/login-guide/index`)

/** Signs in without waiting for the next page. The consent is asked for only once. */
async function signIn(page: Page, name: string, password = PASSWORD) {
  await input(page, '请输入邮箱').fill(`${name}@example.com`)
  await input(page, '请输入密码').fill(password)
  await button(page, '登录').tap()
  const consent = sheet(page).getByRole('button', { name: '我同意' })
  if (await consent.isVisible()) await consent.tap()
}

describe('signing in', () => {
  test('by e-mail opens the workbench and stores no password, and signing out clears the session and ends its push messages', async () => {
    const page = await openGuide()
    await button(page, '登录').tap()
    await sheet(page).getByRole('button', { name: '不同意' }).tap()
    await sheet(page).waitFor({ state: 'hidden' })
    await signIn(page, 'chenli', 'wrong')
    await confirm(page, '账号或密码错误')
    await signIn(page, 'chenli')
    await waitForRoute(page, 'pages/working/index')
    await page.locator(VISIBLE_PAGE).getByText('提交补充证据清单').waitFor()
    const readStorage = () => page.evaluate(() => JSON.stringify(localStorage))
    expect(await readStorage()).toContain('chenli@example.com')
    expect(await readStorage()).not.toContain(PASSWORD)
    // The workbench behind the login page shows everybody's data; without a session it must not ask for them again.
    await page.evaluate(() => localStorage.setItem('work_search_data', '{"rc":{"active_type_number":2}}'))
    const pushClientId = 'ab'.repeat(32)
    await page.evaluate((id) => localStorage.setItem('device_id', id), pushClientId)
    await page.addInitScript((id) => (window.phoneAnswers = { pushClientId: id }), pushClientId)
    await page.reload()
    await page.locator(VISIBLE_PAGE).getByText('提交补充证据清单').waitFor()
    await expect.poll(() => storedRows('phones', 'device_id', pushClientId)).toHaveLength(1)

    await tab(page, '我')
    // The profile arrives only after the session has ended.
    await setNextAnswer('user/me', { do: 'delay', ms: 2000 })
    const profileAnswer = page.waitForResponse(/user\/me/)
    await page.locator(VISIBLE_PAGE).getByText('账号设置').tap()
    await button(page, '退出账号').tap()
    await sheet(page).getByRole('button', { name: '退出登录' }).tap()
    await waitForRoute(page, 'packageOther/login-guide/index')
    await expect.poll(() => storedRows('phones', 'device_id', pushClientId)).toEqual([])
    await (await profileAnswer).finished()
    expect(await page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('oa_storage_')))).toEqual([])

    await signIn(page, 'luqing')
    await waitForRoute(page, 'pages/working/index')
    await page.locator(VISIBLE_PAGE).getByText('审阅采购框架合同').waitFor()
    expect(await page.locator(VISIBLE_PAGE).getByText('提交补充证据清单').count()).toBe(0)
    await tab(page, '我')
    await page.locator(`${VISIBLE_PAGE} .head`).getByText('陆青').waitFor()

    await expect.poll(() => storedRows('phones', 'device_id', pushClientId)).toHaveLength(1)
    await page.locator(VISIBLE_PAGE).getByText('账号设置').tap()
    await button(page, '退出账号').tap()
    await page.context().setOffline(true)
    await sheet(page).getByRole('button', { name: '退出登录' }).tap()
    await waitForRoute(page, 'packageOther/login-guide/index')
    await page.context().setOffline(false)
    await expect.poll(() => storedRows('phones', 'device_id', pushClientId)).toEqual([])
  })

  test('with the enter key asks for consent, and keeps the form while the user reads the agreement', async () => {
    const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index?inviteType=1&inviteToken=abc`)
    await input(page, '请输入邮箱').fill('luqing@example.com ')
    await page.context().setOffline(true)
    await page.context().setOffline(false)
    await input(page, '请输入密码').fill(PASSWORD)
    await input(page, '请输入密码').press('Enter')
    await sheet(page).getByRole('button', { name: '《服务协议》' }).tap()
    await waitForRoute(page, 'packageOther/webview/index')
    await page.locator(VISIBLE_PAGE).getByRole('button', { name: '返回' }).tap()
    await sheet(page).getByRole('button', { name: '我同意' }).tap()
    await waitForRoute(page, 'pages/home/index?inviteType=1&inviteToken=abc')
  })

  test('by SMS works with the code that was sent', async () => {
    const mobile = '13800000002'
    const page = await openGuide()
    await button(page, '手机验证码登录').tap()
    await input(page, '请输入手机号').fill('1380000')
    await button(page, '发送验证码').tap()
    await page.getByText('请填写正确的手机号').waitFor()
    await input(page, '请输入手机号').fill(mobile)
    await page.getByText('请填写正确的手机号').waitFor({ state: 'hidden' })
    await button(page, '发送验证码').tap()
    await page
      .locator(VISIBLE_PAGE)
      .getByText(/\d+s后重新发送/)
      .waitFor()
    await input(page, '请输入验证码').fill(await codeFor(mobile))
    await button(page, '登录').tap()
    await sheet(page).getByRole('button', { name: '我同意' }).tap()
    await waitForRoute(page, 'pages/working/index')
  })

  test('by WeChat leads a user without an account to the registration, with their invitation', async () => {
    const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index?inviteType=1&inviteToken=abc`)
    await button(page, '使用微信登录').tap()
    await sheet(page).getByRole('button', { name: '我同意' }).tap()
    await sheet(page).getByRole('button', { name: '注册账号' }).tap()
    await waitForRoute(page, 'packageOther/login/index?inviteType=1&inviteToken=abc&isRegister=1')
    await page.locator(VISIBLE_PAGE).getByRole('heading', { name: '注册' }).waitFor()
  })

  test('by Apple works for the user who links the account after the first try, not for one who only signs in on this phone', async () => {
    const page = await openPhone(`${APP_URL}?os=ios#/packageOther/login-guide/index`)
    const signInByApple = async () => {
      await button(page, '使用Apple登录').tap()
      await sheet(page).getByRole('button', { name: '我同意' }).tap()
    }
    for (const [name, answer] of [
      ['zhoumin', '不绑定'],
      ['luqing', '绑定'],
    ] as const) {
      await signInByApple()
      await confirm(page, '该账号未注册或未绑定，请先注册账号')
      await signIn(page, name)
      await confirm(page, '是否绑定刚才的Apple账号？', answer)
      await waitForRoute(page, 'pages/working/index')
      await tab(page, '我')
      await page.locator(VISIBLE_PAGE).getByText('账号设置').tap()
      await button(page, '退出账号').tap()
      await sheet(page).getByRole('button', { name: '退出登录' }).tap()
    }
    await signInByApple()
    await waitForRoute(page, 'pages/working/index')
    await page.locator(VISIBLE_PAGE).getByText('审阅采购框架合同').waitFor()
  })

  test('waits on the login page if the rights do not load, and the workbench loads them again', async () => {
    const page = await openGuide()
    await setNextAnswer('user/permission', { do: 'refuse', msg: '请稍后再试' })
    await signIn(page, 'luqing')
    await confirm(page, '请稍后再试')
    await page.locator(VISIBLE_PAGE).getByRole('button', { name: '返回' }).tap()
    await waitForRoute(page, 'pages/working/index')
    await page.waitForLoadState('networkidle')
    await button(page, '新建案件').tap()
    await waitForRoute(page, 'packageHome/pages/case/create')
    // A page that slid in has not made the phone's window wider.
    expect(await page.evaluate(() => innerWidth)).toBe(390)
  })

  test('as a client opens the client portal as the only page, also after a reload', async () => {
    const page = await openGuide()
    await signIn(page, 'client')
    await waitForRoute(page, 'packageOther/clientCase/index')
    const pages = () => page.evaluate(() => (history.state as { address: string }[]).map(({ address }) => address))
    const portal = ['packageOther/clientCase/index']
    await expect.poll(pages).toEqual(portal)
    let timeRequests = 0
    page.on('response', (response) => (timeRequests += Number(response.url().endsWith('/getTime'))))
    await page.reload()
    // The launch asks for the time before it decides where to lead.
    await expect.poll(() => timeRequests).toBe(2)
    expect(await pages()).toEqual(portal)

    await page.goto(`${APP_URL}#/`)
    await page.reload()
    await expect.poll(pages).toEqual(portal)
    // No dialog is open: no request was sent that clients may not make.
    expect(await sheet(page).count()).toBe(0)
  })
})

test('the first start shows one login guide over the workbench, also after several reloads', async () => {
  const page = await openPhone(APP_URL)
  for (let n = 0; n < 2; n++) {
    await page.getByPlaceholder('请输入邮箱').waitFor()
    await page.reload()
  }
  await page.getByPlaceholder('请输入邮箱').waitFor()
  await page.goBack()
  await page.waitForURL(/pages\/working/)
})

test('a new user registers, with the invitation that led here', async () => {
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index?inviteType=1&inviteToken=abc`)
  await button(page, '注册账号').tap()
  const mobile = '13900000009'
  await input(page, '请输入姓名').fill('新 律师')
  await input(page, '请输入邮箱').fill('new@example.com')
  await input(page, '请输入手机号').fill(mobile)
  await button(page, '发送验证码').tap()
  await page
    .locator(VISIBLE_PAGE)
    .getByText(/\d+s后重新发送/)
    .waitFor()
  await input(page, '请输入验证码').fill(await codeFor(mobile))
  await input(page, '请输入密码').fill('123456')
  await input(page, '请确认密码').fill('123456')
  await button(page, '注册').tap()
  await sheet(page).getByRole('button', { name: '我同意' }).tap()
  await confirm(page, '密码长度为6~16位')
  await input(page, '请输入密码').fill('abc123')
  await input(page, '请确认密码').fill('abc123')
  await button(page, '注册').tap()
  await waitForRoute(page, 'pages/home/index?inviteType=1&inviteToken=abc')
})

test('a user can reset a forgotten password by e-mail, and keeps the invitation', async () => {
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index?inviteType=1&inviteToken=abc&inviterid=7`)
  await button(page, '忘记密码').tap()
  const email = 'hexiaoyu@example.com'
  await input(page, '请输入账号').fill(email)
  await button(page, '点击获取').tap()
  await page
    .locator(VISIBLE_PAGE)
    .getByText(/秒后重新发送/)
    .waitFor()
  await input(page, '验证码').fill(await codeFor(email))
  await input(page, '新密码').fill('better1')
  await input(page, '确认密码').fill('better1')
  await button(page, '提交').tap()
  await waitForRoute(page, 'packageOther/login/index')
  await button(page, '忘记密码 ？').tap()
  await page.waitForURL(/password\/index.*inviterid=7.*inviteToken=abc/)
  await page.goBack()
  await input(page, '请输入账号').fill(email)
  await input(page, '请输入密码').fill('better1')
  await button(page, '登录').tap()
  await sheet(page).getByRole('button', { name: '我同意' }).tap()
  await waitForRoute(page, 'pages/home/index?inviteType=1&inviteToken=abc')
})

describe('a signed-in user', () => {
  test('keeps the time of the work timer after a restart and while offline', async () => {
    const page = await openGuide()
    await page.clock.install()
    await signIn(page, 'luqing')
    await waitForRoute(page, 'pages/working/index')
    const count = page.getByRole('timer')
    await button(page, '计时器').tap()
    await button(page, '开始').tap()
    await count.getByText('01').waitFor()
    await page.clock.fastForward('10:00')
    await count.getByText('10').waitFor()
    await page.reload()
    await button(page, '计时器').tap()
    await button(page, '暂停').tap()
    const measuredTime = await count.innerText()
    // The phone held the app for ten minutes.
    expect(Number(measuredTime.replace(/\D/g, ''))).toBeGreaterThan(1000)
    await page.context().setOffline(true)
    await button(page, '停止').tap()
    await page.getByText('网络不流畅，请稍后再试').waitFor()
    expect(await count.innerText()).toBe(measuredTime)
    await page.context().setOffline(false)
    await button(page, '停止').tap()
    await waitForRoute(page, 'packageOther/calendar/create')
    await expect.poll(() => page.evaluate(() => localStorage.getItem('timeObj'))).toBeNull()
  })

  test('can switch the space, which clears the search, and stays in the old one after a refusal', async () => {
    const page = await openGuide()
    await signIn(page, 'zhoumin')
    await waitForRoute(page, 'pages/working/index')
    await input(page, '案号, 案件/项目/客户名称, 当事人').fill('鲲远')
    await page.keyboard.press('Enter')
    const matters = page.locator(`${VISIBLE_PAGE} article`)
    await matters.filter({ hasText: '鲲远' }).first().waitFor()
    await tab(page, '我')
    await page.locator(VISIBLE_PAGE).getByRole('button', { name: '切换空间' }).tap()
    await setNextAnswer('user/switchspace', { do: 'refuse', msg: '暂时无法切换' })
    const team = page.locator('.spaces').getByText('运河商事团队')
    await team.tap()
    await confirm(page, '暂时无法切换')
    await team.tap()
    await page.locator(`${VISIBLE_PAGE} .head`).getByText('运河商事团队').waitFor()
    await tab(page, '工作台')
    await page.locator(VISIBLE_PAGE).getByText('团队名片').waitFor()
    await tab(page, '案件')
    await matters.first().waitFor()
  })

  test('can open a live notice, and is led to the login guide when the session has ended', async () => {
    const page = await openGuide()
    const channel = page.waitForResponse(/getUserVinfo/)
    await signIn(page, 'shenyifan')
    await waitForRoute(page, 'pages/working/index')
    await channel
    const notice = {
      email: 'shenyifan@example.com',
      category: 4,
      type: 21,
      typet_text: '公告',
      action: '新公告：元旦放假安排',
      data: { notice_id: 1 },
    }
    await fetch(`${APP_URL}test/notice`, { method: 'POST', body: JSON.stringify(notice) })
    await confirm(page, notice.action)
    await page.locator(VISIBLE_PAGE).getByText('附件：').waitFor()

    await setNextAnswer('user/spacelist', { do: 'end' })
    await page.locator(`${VISIBLE_PAGE} .van-nav-bar__left`).tap()
    await tab(page, '我')
    await page.locator(VISIBLE_PAGE).getByRole('button', { name: '切换空间' }).tap()
    await confirm(page, '登录已失效')
    await waitForRoute(page, 'packageOther/login-guide/index')
  })
})

test('a page that cannot load offline shows a message, and opens when the connection is back', async () => {
  const page = await openGuide()
  await page.waitForLoadState('networkidle')
  await page.context().setOffline(true)
  await button(page, '注册账号').tap()
  await page.getByText('网络不流畅，请稍后再试').waitFor()
  expect(await sheet(page).count()).toBe(0)
  await page.context().setOffline(false)
  await button(page, '注册账号').tap()
  await waitForRoute(page, 'packageOther/login/index')
})
