import { expect, test } from 'vitest'
import { APP_URL, requestAs, setNextAnswer, storedRows } from './app'
import { usePhone } from './browser'
import { button, confirm, goTo, openMatter, signIn, textOn, VISIBLE_PAGE } from './screen'

const openPhone = usePhone()
const openGuide = () => openPhone(`${APP_URL}#/packageOther/login-guide/index`)

const clientCase = '云帆酒店与杭州松间装饰工程有限公司装饰装修合同纠纷案'

test('a client can filter and open only their own cases, send and read a document, and sign out', async () => {
  const page = await openGuide()
  const portal = () => page.waitForURL(/#\/packageOther\/clientCase/)
  const back = async () => {
    await page.locator(`${VISIBLE_PAGE} .van-nav-bar__left`).tap()
    await portal()
  }
  const cards = page.locator(`${VISIBLE_PAGE} article`)
  const openPaths = () => page.evaluate(() => (history.state as { address: string }[]).map(({ address }) => address.split('?')[0]))
  await signIn(page, 'client', /packageOther\/clientCase/)
  await cards.nth(9).waitFor()
  await cards.last().scrollIntoViewIfNeeded()
  await expect.poll(() => cards.count()).toBe(13)

  // Choosing the active filter again removes it.
  const choose = async (state: string) => {
    await button(page, '案件状态').tap()
    await page.locator(`${VISIBLE_PAGE} [role=menuitemradio]`).filter({ hasText: state }).tap()
  }
  await choose('结案')
  await expect.poll(() => cards.count()).toBe(3)
  await textOn(page, '筛选').tap()
  await page.getByPlaceholder('请输入受理单位').fill('中级')
  await button(page, '确定').tap()
  await expect.poll(() => cards.count()).toBe(1)
  await choose('结案')
  await expect.poll(() => cards.count()).toBe(2)
  await textOn(page, '筛选').tap()
  await button(page, '重置').tap()
  await setNextAnswer('lawcases/list', { do: 'refuse', msg: '稍后再试' })
  await button(page, '确定').tap()
  await confirm(page, '稍后再试')
  await textOn(page, '加载失败，下拉重试').tap()

  await textOn(page, clientCase).tap()
  await textOn(page, '与法官确认开庭时间').waitFor()
  // The portal below the case must not replace the rights on it.
  await page.reload()
  await textOn(page, '与法官确认开庭时间').waitFor()
  await textOn(page, '案件文档').tap()
  await button(page, '上传').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), textOn(page, '上传图片').tap()])
  await chooser.setFiles({ name: '合同照片.png', mimeType: 'image/png', buffer: Buffer.from('picture') })
  await textOn(page, '合同照片.png').waitFor()
  await textOn(page, '民事起诉状.docx').tap()
  await page.frameLocator('iframe').getByText('原告：杭州云帆酒店管理有限公司').waitFor()
  // The list shows what the firm has changed meanwhile.
  await (await requestAs('chenli'))('put', `lawcases/${storedRows('cases', 'case_name', clientCase)[0]!.id}`, { anyou: '工程款纠纷' })
  for (let n = 0; n < 2; n++) await page.goBack()
  await portal()
  await textOn(page, '工程款纠纷').waitFor()

  await textOn(page, '我的项目').tap()
  await textOn(page, '云帆酒店加盟合同范本修订').waitFor()
  expect(await openPaths()).toEqual(['packageOther/clientProject/index'])
  await textOn(page, '我的案件').tap()
  await portal()

  // The address of another client's case does not open it, neither at a start of the app nor later.
  const foreignCase = '禾岸家居诉鲲远物流公路货物运输合同纠纷案'
  await openMatter(page, 'case', foreignCase, 'index')
  await confirm(page, '案件不存在或无权限查看')
  await back()
  const { id, case_code } = storedRows('cases', 'case_name', foreignCase)[0]!
  await page.evaluate((hash) => (location.hash = hash), `#/packageHome/pages/case/details/index?id=${id}&code=${case_code}`)
  await confirm(page, '案件不存在或无权限查看')
  expect(await textOn(page, foreignCase).count()).toBe(0)
  await back()
  await page.evaluate(() => (location.hash = '#/pages/working/index'))
  await expect.poll(openPaths).toEqual(['packageOther/clientCase/index'])

  await button(page, '退出登录').tap()
  await confirm(page, '确定要退出当前账号？', '取消')
  await button(page, '退出登录').tap()
  await confirm(page, '确定要退出当前账号？', '退出登录')
  await page.getByPlaceholder('请输入账号').fill('zhoumin@example.com')
  await page.getByPlaceholder('请输入密码').fill('morvane123')
  await button(page, '登录').tap()
  await confirm(page, '服务协议', '我同意')
  await page.locator(`${VISIBLE_PAGE} nav`).getByRole('button', { name: '案件', exact: true }).waitFor()
})

test('a page that a client opens by its address stays open, also after signing in on the way', async () => {
  const { id, case_code } = storedRows('cases', 'case_name', clientCase)[0]!
  const page = await openPhone(`${APP_URL}#/packageHome/pages/case/details/index?id=${id}&code=${case_code}&type=1&canEnter=1`)
  await confirm(page, '请先登录')
  await signIn(page, 'client', /case\/details/)
  await textOn(page, '与法官确认开庭时间').waitFor()
  await page.locator(`${VISIBLE_PAGE} .van-nav-bar__left`).tap()
  await page.waitForURL(/#\/packageOther\/clientCase/)

  const { code } = storedRows('business_cards', 'name', '陆青')[0]!
  await goTo(page, `packageOther/card/index?code=${code}&canEnter=1`)
  await textOn(page, '陆青').waitFor()
  await setNextAnswer('namecard', { do: 'refuse', msg: '稍后再试' })
  await button(page, '创建名片').tap()
  await confirm(page, '稍后再试')
  await textOn(page, '陆青').waitFor()
  await button(page, '创建名片').waitFor()
  await page.locator(`${VISIBLE_PAGE} .van-nav-bar__left`).tap()
  await page.waitForURL(/#\/packageOther\/clientCase/)

  await goTo(page, 'packageOther/login/index')
  await page.waitForURL(/#\/packageOther\/clientCase/)

  const { token } = await (await requestAs('suwei'))('post', 'invitation')
  const org_id = storedRows('orgs', 'name', '清屿律师事务所')[0]!.id
  await goTo(page, `packageOther/team-agree/index?name=苏苇&organize=清屿律师事务所&token=${token}&org_id=${org_id}`)
  await button(page, '立即加入').tap()
  await page.waitForURL(/#\/pages\/me/)
  await textOn(page, '组织管理').waitFor()

  // A lawyer of one firm who is a client of another changes between the two spaces.
  const changeTo = async (space: string) => {
    await button(page, '切换空间').tap()
    await page.locator('.spaces').getByText(space).tap()
  }
  await changeTo('明澄律师事务所')
  await page.waitForURL(/#\/packageOther\/clientCase/)
  await page.reload()
  await changeTo('清屿律师事务所')
  await page.waitForURL(/#\/pages\/working/)
  // Their own case is still a client's: without the firm's filing and earnings.
  await goTo(page, `packageHome/pages/case/details/index?id=${id}&code=${case_code}&type=1`)
  await textOn(page, '财务情况').tap()
  await textOn(page, '应收总金额').waitFor()
  expect(
    await page
      .locator(VISIBLE_PAGE)
      .getByText(/律所立案|服务收益/)
      .count(),
  ).toBe(0)

  // Without a contact that has their account they are no longer a client.
  await goTo(page, 'pages/me/index')
  await changeTo('明澄律师事务所')
  await page.waitForURL(/#\/packageOther\/clientCase/)
  const lawyer = await requestAs('chenli')
  const { id: accountId } = storedRows('users', 'email', 'client@example.com')[0]!
  for (const contact of storedRows('contacts', 'client_uid', accountId)) await lawyer('put', `clcontact/${contact.id}`, { client_uid: '' })
  await textOn(page, '我的项目').tap()
  await page.waitForURL(/#\/pages\/working/)
  await goTo(page, 'pages/me/index')
  await button(page, '切换空间').tap()
  await page.locator('.spaces .blue').getByText('个人空间').waitFor()
})
