import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setNextAnswer } from './app'
import { usePhone } from './browser'
import { button, codeFor, confirm, input, openMatter, sheet, signIn, signInOn, textOn, VISIBLE_PAGE, waitForRoute } from './screen'

const openPhone = usePhone()

const openAs = signInOn(openPhone)
/** The address of the card that the last share showed. */
async function sharedAddress(page: Page) {
  const address = await sheet(page).getByText('/packageOther/team-agree/index').innerText()
  await confirm(page, '复制并发送给好友', '关闭')
  return address
}

test('a new team can invite somebody without an account, and the invitation is valid for one person', async () => {
  const founder = await openAs('luqing', 'packageOther/create/index?type=1')
  await input(founder, '请输入团队名称').fill('湖滨 A&B 团队')
  await input(founder, '请输入手机号').fill('13800000004')
  await button(founder, '获取验证码').tap()
  await founder.getByText(/重新获取\(\d+s\)/).waitFor()
  await input(founder, '请输入验证码').fill('000')
  await button(founder, '提交').tap()
  await confirm(founder, '验证码错误')
  expect(await input(founder, '请输入团队名称').inputValue()).toBe('湖滨 A&B 团队')
  await input(founder, '请输入验证码').fill(await codeFor('13800000004'))
  await button(founder, '提交').tap()
  await waitForRoute(founder, 'pages/me/index')
  await button(founder, '切换空间').tap()
  await founder.getByText('湖滨 A&B 团队').tap()
  await textOn(founder, '成员管理').tap()
  await button(founder, '邀请成员').tap()
  await confirm(founder, '即可加入律所', '确认')
  const card = await sharedAddress(founder)

  const newcomer = await openPhone(card)
  await waitForRoute(newcomer, 'packageOther/login-guide/index')
  await button(newcomer, '使用微信登录').tap()
  await sheet(newcomer).getByRole('button', { name: '我同意' }).tap()
  await sheet(newcomer).getByRole('button', { name: '注册账号' }).tap()
  await input(newcomer, '请输入姓名').fill('顾南')
  await input(newcomer, '请输入邮箱').fill('gunan@example.com')
  await input(newcomer, '请输入手机号').fill('13900000021')
  await button(newcomer, '发送验证码').tap()
  await newcomer.getByText(/\d+s后重新发送/).waitFor()
  await input(newcomer, '请输入验证码').fill(await codeFor('13900000021'))
  await input(newcomer, '请输入密码').fill('abc123')
  await input(newcomer, '请确认密码').fill('abc123')
  await button(newcomer, '注册').tap()
  await sheet(newcomer).getByRole('button', { name: '我同意' }).tap()
  await confirm(newcomer, '是否绑定刚才的微信账号？', '绑定')
  await waitForRoute(newcomer, 'packageOther/team-agree/index')
  await textOn(newcomer, '湖滨 A&B 团队').waitFor()
  await button(newcomer, '立即加入').tap()
  await waitForRoute(newcomer, 'pages/me/index')

  const third = await openAs('suwei', card.split('#/')[1]!)
  await button(third, '立即加入').tap()
  await confirm(third, '邀请已失效')
  await button(third, '立即加入').waitFor()

  await founder.reload()
  await textOn(founder, '顾南').waitFor()
})

test('a department can be added with members and renamed, and the dialog keeps a refused name', async () => {
  const page = await openAs('chenli', 'packageFirm/member-manage/index')
  await textOn(page, '部门列表').tap()
  await button(page, '添加部门').tap()
  await button(page, '添加成员').tap()
  await textOn(page, '何晓雨').tap()
  await textOn(page, '钱芸').tap()
  await button(page, '保存').tap()
  await waitForRoute(page, 'packageFirm/dept-save/index')
  await textOn(page, '钱芸').waitFor()
  await button(page, '保存').tap()
  await page.getByText('组织名称不能为空').waitFor()
  await page.getByText('组织名称不能为空').waitFor({ state: 'hidden' })
  await page.locator(`${VISIBLE_PAGE} textarea`).first().fill('知识产权部')
  await button(page, '保存').tap()
  await textOn(page, '知识产权部').waitFor()

  await page.locator(`${VISIBLE_PAGE} .van-cell`).filter({ hasText: '知识产权部' }).getByRole('button', { name: '修改名称' }).tap()
  await setNextAnswer('org', { do: 'refuse', msg: '名称已被使用' })
  await sheet(page).getByPlaceholder('请输入').fill('知产部')
  await sheet(page).getByRole('button', { name: '确定' }).tap()
  await confirm(page, '名称已被使用')
  expect(await sheet(page).getByPlaceholder('请输入').inputValue()).toBe('知产部')
  await sheet(page).getByRole('button', { name: '确定' }).tap()
  await textOn(page, '知产部').waitFor()
})

test('a removed member is signed out, and cannot open the firm’s cases any more', async () => {
  const removedUser = await openAs('shenyifan', 'pages/working/index')
  const page = await openAs('chenli', 'packageFirm/member-manage/index')
  const member = page.locator(`${VISIBLE_PAGE} .card`).filter({ hasText: '沈一帆' })
  const choose = async (choice: string) => {
    await member.getByRole('button').last().tap()
    await sheet(page).getByRole('button', { name: choice }).tap()
  }
  // The last role of a member cannot be removed.
  await choose('律师')
  await page.getByText('用户必须存在一个角色').waitFor()
  // A new role counts from the next visit to the workbench or the own page.
  await choose('合伙人')
  await member.getByText('合伙人').first().waitFor()
  await removedUser.getByText('我', { exact: true }).last().tap()
  await textOn(removedUser, '审批流程设置').waitFor()

  await choose('移出')
  await button(page, '仍然删除').tap()
  await page.getByText(/请选择/).waitFor()
  await sheet(page).getByRole('radio', { name: '周敏' }).tap()
  await button(page, '仍然删除').tap()
  await member.waitFor({ state: 'detached' })

  await removedUser.getByText('案件', { exact: true }).last().tap()
  await confirm(removedUser, '登录')
  await signIn(removedUser, 'shenyifan')
  await openMatter(removedUser, 'case', '海川服饰不服市场监管行政处罚案', 'index')
  await removedUser
    .getByText(/无权限|不存在/)
    .first()
    .waitFor()
})

test('the log continues after a failed page, and ignores a filter that was not confirmed', async () => {
  const page = await openAs('chenli', 'packageOther/team-info/index')
  const logEntries = page.locator(`${VISIBLE_PAGE} .item`)
  await logEntries.first().waitFor()
  await page.waitForLoadState('networkidle')
  await textOn(page, '筛选').tap()
  await sheet(page).getByRole('radio', { name: '客户' }).tap()
  await page.touchscreen.tap(20, 400)
  await sheet(page).waitFor({ state: 'hidden' })
  const previousCount = await logEntries.count()
  await setNextAnswer('team/log', { do: 'refuse', msg: '系统繁忙' })
  await logEntries.last().scrollIntoViewIfNeeded()
  await confirm(page, '系统繁忙')
  const nextRequest = page.waitForRequest((request) => request.url().includes('team/log'))
  await button(page, '加载失败，点击重试').tap()
  expect((await nextRequest).url()).toContain('linktype=0')
  await expect.poll(() => logEntries.count()).toBeGreaterThan(previousCount)

  const filteredRequest = page.waitForRequest(/team\/log\?linktype=2/)
  await button(page, '客户').tap()
  await page.locator(`${VISIBLE_PAGE} [role=menuitemradio]`).filter({ hasText: '项目' }).tap()
  await filteredRequest
})

test('a user who may not write announcements is told so before the form opens', async () => {
  const page = await openAs('qianyun', 'packageOther/announce-list/index?tab=2')
  await textOn(page, '元旦放假安排').waitFor()
  await button(page, '新建公告').tap()
  await page.getByText('您没有发布公告的权限').waitFor()
  expect(page.url()).toContain('announce-list')
})
