import { expect, test } from 'vitest'
import { requestAs, setNextAnswer, storedRows } from './app'
import { swipe, usePhone } from './browser'
import { button, confirm, openMatter, pick, recordsButton, row, sheet, signInOn, textOn, VISIBLE_PAGE, write } from './screen'

const openPhone = usePhone()
const openAs = signInOn(openPhone)
const complianceProject = '禾岸家居供应链合同合规专项'

test('stages are added from a template, and deleted with their records after the server accepts', async () => {
  const page = await openAs('chenli')
  const id = await openMatter(page, 'project', complianceProject, 'index')
  const manage = async () => {
    await recordsButton(page).tap()
    await button(page, '管理阶段').tap()
  }
  const menu = (stage: string) => page.getByRole('button', { name: `更多：${stage}` })
  const choose = async (stage: string, action: string) => {
    await menu(stage).tap()
    await page.getByRole('button', { name: action }).tap()
  }
  await manage()
  const warning = '该操作将会连同阶段下面的记录一起删除'
  const { id: stageId } = storedRows('stages', 'name', '尽职调查').find(({ cid }) => cid === id)!
  await setNextAnswer(`stage/${stageId}`, { do: 'refuse', msg: '稍后再试' })
  await choose('尽职调查', '删除阶段')
  await confirm(page, warning, '删除')
  await confirm(page, '稍后再试')
  await choose('尽职调查', '删除阶段')
  await confirm(page, warning, '删除')
  await menu('尽职调查').waitFor({ state: 'detached' })
  // An empty stage is deleted without a question.
  await choose('制度落地', '删除阶段')
  await menu('制度落地').waitFor({ state: 'detached' })

  await button(page, '添加').tap()
  await page.getByRole('button', { name: '公共模板选取' }).tap()
  await button(page, '添加模板').tap()
  await write(page, '模板名称', '合规专项')
  await write(page, '阶段一', '访谈')
  await button(page, '添加').tap()
  await button(page, '保存并应用').tap()
  await page.getByText('阶段名称不能为空').waitFor()
  await write(page, '阶段二', '整改')
  await button(page, '保存并应用').tap()
  await textOn(page, '项目动态').waitFor()
  await manage()
  await choose('整改', '设为当前阶段')
  await page
    .locator('.van-cell')
    .filter({ hasText: '整改', has: page.getByLabel('当前阶段') })
    .waitFor()
  expect(storedRows('stages', 'cid', id).flatMap(({ type, name }) => (type === 2 ? name : []))).toEqual(['合同审查', '访谈', '整改'])
})

test('contacts and staff show at once on the page below', async () => {
  const page = await openAs('chenli')
  await openMatter(page, 'project', complianceProject, 'index')
  await button(page, '添加联系人').tap()
  await write(page, '联系方式：', '0571-86000000')
  await button(page, '保存').tap()
  await confirm(page, '姓名不能为空')
  await write(page, '姓名：', '顾清')
  await pick(page, '联系人账号：', '林晓峰')
  await button(page, '保存').tap()
  await textOn(page, '顾清').tap()
  await button(page, '电话呼叫').waitFor()
  await page.locator(`${VISIBLE_PAGE} .pair`).filter({ hasText: '客户联系人：林晓峰' }).waitFor()
  await button(page, '删除').tap()
  await confirm(page, '确认删除联系人', '删除')
  await textOn(page, '项目动态').waitFor()
  await textOn(page, '顾清').waitFor({ state: 'hidden' })

  await openMatter(page, 'project', complianceProject, 'child/base-info')
  await page.locator(`${VISIBLE_PAGE} h2`).filter({ hasText: '办理人员' }).getByRole('button').tap()
  await row(page, '项目协办').tap()
  for (const name of ['陈立', '周敏']) await sheet(page).getByRole('option', { name }).tap()
  await sheet(page).getByText('完成').tap()
  await button(page, '保存').tap()
  await page.locator(`${VISIBLE_PAGE} .pair`).filter({ hasText: '项目协办：周敏,苏苇' }).waitFor()
})

test('a contract is saved with a picture and copies its dates to the client, but not while offline', async () => {
  const page = await openAs('chenli')
  const name = '杭州禾岸家居有限公司'
  await openMatter(page, 'client', name, 'child/base-info')
  await textOn(page, '合同管理').tap()
  await textOn(page, '海外仓项目法律服务合同').tap()
  await textOn(page, '未执行').waitFor()
  await button(page, '上传图片').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), confirm(page, '上传合同')])
  await chooser.setFiles({ name: '签字页.png', mimeType: 'image/png', buffer: Buffer.from('picture') })
  await textOn(page, '签字页.png').waitFor()
  await pick(page, '合同状态：', '履行中')

  const contract = () => storedRows('contracts', 'title', '海外仓项目法律服务合同')[0]!
  const client = () => storedRows('clients', 'name', name)[0]!
  const previousClient = client()
  await page.route('**/api/client/*', (route) => route.abort(), { times: 1 })
  await button(page, '保存').tap()
  await confirm(page, '是否同步修改合同起始及终止日期')
  await page.getByText('网络不流畅').first().waitFor()
  expect([client(), contract().status]).toEqual([previousClient, 1])
  const end_time = `${new Date().getFullYear() + 3}-06-30`
  await (await requestAs('zhoumin'))('put', `contract/${contract().id}`, { end_time })
  await button(page, '保存').tap()
  await confirm(page, '是否同步修改合同起始及终止日期')

  const card = page.locator(`${VISIBLE_PAGE} .slide`).filter({ hasText: '海外仓项目法律服务合同' })
  await card.getByText('履行中').waitFor()
  expect(client()).toMatchObject({ c_start_time: contract().sign_at, c_end_time: end_time })
  expect(storedRows('files', 'file_name', '签字页')).toMatchObject([{ linkid: contract().id, is_tem_file: 0 }])
  await card.getByText('履行中').tap({ trial: true })
  const { x, y, width } = (await card.boundingBox())!
  await swipe(page, [x + width - 20, y + 20], [x + 20, y + 20])
  await card.getByRole('button', { name: '删除' }).tap()
  await confirm(page, '确认删除合同', '删除')
  await card.waitFor({ state: 'detached' })
})

test('projects are linked to a client and unlinked on the screen only after the server accepts', async () => {
  const page = await openAs('chenli')
  const id = await openMatter(page, 'client', '杭州禾岸家居有限公司', 'index')
  const cards = () => page.locator(`${VISIBLE_PAGE} article h3`).allInnerTexts()
  await textOn(page, '客户关联').tap()
  await textOn(page, complianceProject).waitFor()
  // A project that has no client yet.
  const freeProject = '良渚文旅酒店联合体组建法律服务'
  const [project] = storedRows('projects', 'pr_name', freeProject)
  const link = async () => {
    await button(page, '关联项目').tap()
    await sheet(page).getByText(freeProject, { exact: true }).tap()
    await sheet(page).getByText('完成', { exact: true }).tap()
  }
  await setNextAnswer(`project/${project!.id}`, { do: 'refuse', msg: '稍后再试' })
  await link()
  await confirm(page, '稍后再试')
  expect(await cards()).toEqual([complianceProject])
  await link()
  await expect.poll(cards).toEqual([complianceProject, freeProject])
  expect(storedRows('projects', 'id', project!.id as number)[0]!.cl_id).toBe(id)

  await button(page, '解除关联').last().tap()
  await confirm(page, '确认解除关联?', '确认')
  await expect.poll(cards).toEqual([complianceProject])
  await textOn(page, '关联案件').first().tap()
  await textOn(page, '禾岸家居诉鲲远物流公路货物运输合同纠纷案').tap()
  await textOn(page, '案件文档').waitFor()
})
