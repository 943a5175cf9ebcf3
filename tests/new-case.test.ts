import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { firmToday } from '../src/domain/time/clock'
import { APP_URL, setNextAnswer, storedRows } from './app'
import { usePhone } from './browser'
import { button, confirm, field, pick, row, signInOn, VISIBLE_PAGE, write } from './screen'

const openPhone = usePhone()

const openAs = signInOn(openPhone)

async function openForm() {
  const page = await openAs('chenli')
  await page.locator(VISIBLE_PAGE).getByText('新建案件').tap()
  await row(page, '案件主办').getByText('陈立').waitFor()
  return page
}
/** Marks these people or procedures in the panel of a row. */
async function tickInPanel(page: Page, label: string, ...names: string[]) {
  await row(page, label).tap()
  const panel = page.locator('.van-popup').filter({ visible: true })
  for (const name of [...names, '确定']) await button(page, name).tap()
  await panel.waitFor({ state: 'hidden' })
}
/** Has the form filled in from a document that says this. */
async function fillFromDocument(page: Page, name: string, text: string) {
  await page.getByText('AI智能表单填充').tap()
  await page.getByText('系统文件').tap()
  const upload = page.frameLocator('iframe')
  await upload.locator('input').setInputFiles({ name, mimeType: 'text/plain', buffer: Buffer.from(text) })
  await upload.getByText('已上传').waitFor()
  await page.goBack()
  await page.getByText('ai识别完成，请检查页面填充结果').waitFor()
}
/** Sends the form and answers the number of the new case. */
async function create(page: Page) {
  await button(page, '确认提交').tap()
  await page.waitForURL(/case\/details/)
  return new URLSearchParams(page.url().split('?')[1]).get('id')!
}

test('a new case is stored with all values of its form, once wrong amounts are corrected', async () => {
  const page = await openForm()
  // Pasted from a document, where the name took two lines.
  await write(page, '案件名称', '禾岸家居诉王磊\n买卖合同纠纷案')
  await pick(page, '案件类型', '商事案件')
  await tickInPanel(page, '案件程序', '二审', '一审')
  await write(page, '案号', '（2026）浙0106民初1234号', 1)
  await field(page, '案号', 1).blur()
  await expect.poll(() => field(page, '受理机构', 1).inputValue()).toBe('杭州市西湖区人民法院')
  await tickInPanel(page, '案件程序', '二审')
  await pick(page, '审理程序', '简易程序')

  await write(page, '对方律师', '林晓峰')
  for (const name of ['损失金额', '合同效力']) await button(page, name).tap()
  await write(page, '姓名', '沈嘉')
  await write(page, '单位名称', '杭州禾岸家居有限公司')
  await page.locator(VISIBLE_PAGE).getByText('新增', { exact: true }).first().tap()
  await write(page, '姓名', '王磊', 1)
  await pick(page, '诉讼地位', '第三人', 2)

  await write(page, '标的额', '286,000元')
  await expect.poll(() => field(page, '标的额').inputValue()).toBe('286000')
  await write(page, '代理费', '面议')
  for (const name of ['定额收费', '风险收费']) await button(page, name).tap()
  await write(page, '委托合同金额', '12000')
  await pick(page, '选择类型', '按执行回款')
  await write(page, '预估执行回款', '200000')
  await pick(page, '款项名称', '合同律师费')
  await write(page, '应收金额', '12000')
  await pick(page, '结案状态', '调解')
  await tickInPanel(page, '案件协办', '周敏', '沈一帆')

  await button(page, '确认提交').tap()
  await page.getByText('金额必须是数字').waitFor()
  await write(page, '代理费', '12,000')
  await setNextAnswer('lawcases', { do: 'refuse', msg: '稍后再试' })
  await button(page, '确认提交').tap()
  await confirm(page, '稍后再试')
  const id = await create(page)

  expect(storedRows('cases', 'id', id)).toMatchObject([
    { case_name: '禾岸家居诉王磊买卖合同纠纷案', type: 2, c_amount: 28600000, w_fee: 1200000, ja_status: 1, j_time: firmToday() },
  ])
  const [{ custom }] = storedRows('cases', 'id', id) as [{ custom: object }]
  expect(Object.values(custom)).toEqual(expect.arrayContaining(['林晓峰', '损失金额,合同效力']))
  expect(storedRows('case_processes', 'cid', id)).toMatchObject([
    {
      process_code: 'first',
      data: { anhao: '（2026）浙0106民初1234号', unit_type: 1, unit_name: '杭州市西湖区人民法院', unit_area: '330000,330100', sl_type: 2 },
    },
  ])
  expect(storedRows('parties', 'cid', id)).toMatchObject([
    { name: '沈嘉', c_type: 111, dsr_type: 1 },
    { name: '杭州禾岸家居有限公司', c_type: 111, dsr_type: 2 },
    { name: '王磊', c_type: 131 },
  ])
  expect(storedRows('charges', 'link_id', id).filter(({ link_type }) => link_type === 1)).toMatchObject([
    {
      entries: [
        { charge_type: 1, pay_type: 1, contract_amount: '12000' },
        { charge_type: 2, pay_type: 3, risk_rate_type: 2, yg_zx_amount: '200000' },
      ],
    },
  ])
  expect(storedRows('receivables', 'linkid', id)).toContainEqual(expect.objectContaining({ title: '合同律师费', r_amount: 1200000 }))
  expect(storedRows('workers', 'matter_id', id).filter(({ type }) => type === 1)).toMatchObject([
    { user_id: 1, role_id: 6 },
    { user_id: 2, role_id: 7 },
    { user_id: 3, role_id: 7 },
  ])
})

test('a criminal case is filled in from a document, which it keeps', async () => {
  const page = await openForm()
  await pick(page, '案件类型', '刑事案件')
  const text = `刑事附带民事起诉状
原告：林晓峰
性别：男
被告人：云栈科技有限公司
案由：职务侵占罪
代理费：8万
案号：（2026）浙0110刑初88号`
  await fillFromDocument(page, '起诉状.txt', text)
  await expect.poll(() => field(page, '受理机构').inputValue()).toBe('杭州市余杭区人民法院')
  const id = await create(page)

  const [{ data }] = storedRows('case_processes', 'cid', id) as [{ data: { file_id: string } }]
  expect(storedRows('cases', 'id', id)).toMatchObject([{ type: 4, anyou: '职务侵占罪', w_fee: 8000000, process_text: '一审' }])
  expect(storedRows('parties', 'cid', id)).toMatchObject([{ name: '林晓峰', c_type: 211, sex: 0 }])
  expect(storedRows('files', 'linkid', id)).toMatchObject([{ id: Number(data.file_id), file_name: '起诉状', is_tem_file: 0 }])
})

test('a double tap creates only one client or project, with its contacts, staff and fees', async () => {
  const page = await openForm()
  const open = async (route: string) => {
    await page.goto('about:blank')
    await page.goto(`${APP_URL}#/packageHome/pages/${route}/create`)
    await row(page, route === 'client' ? '跟进人' : '项目主办')
      .getByText('陈立')
      .waitFor()
  }
  await open('client')
  const name = '浙江临江智能装备制造有限公司'
  await fillFromDocument(page, '客户登记表.txt', `客户名称：${name}\n联系人：吴静\n电话：0571-85001234\n联系人：蒋文博`)
  await expect.poll(() => field(page, '姓名', 1).inputValue()).toBe('蒋文博')
  await pick(page, '客户重要性', '重要')
  await write(page, '职务', '法务总监', 1)
  await tickInPanel(page, '客户观察者', '沈一帆')
  await setNextAnswer('client', { do: 'refuse', msg: '稍后再试' })
  await button(page, '确认提交').tap()
  await confirm(page, '稍后再试')
  expect(await field(page, '职务', 1).inputValue()).toBe('法务总监')
  await button(page, '确认提交').dblclick()
  await page.waitForURL(/client\/details/)
  const [client, ...otherClients] = storedRows('clients', 'name', name)
  expect(otherClients).toEqual([])
  expect(storedRows('contacts', 'linkid', client!.id as number).map((it) => it.name)).toEqual(['吴静', '蒋文博'])
  expect(storedRows('workers', 'matter_id', client!.id as number).filter(({ type }) => type === 3)).toMatchObject([
    { user_id: 1, role_id: 10 },
    { user_id: 3, role_id: 27 },
  ])

  await open('project')
  await write(page, '项目名称', '临江智能装备常年法律顾问')
  await row(page, '项目类型').tap()
  await button(page, '确定').tap()
  for (const fee of ['定额收费', '风险收费']) await button(page, fee).tap()
  await tickInPanel(page, '项目协办', '周敏')
  await tickInPanel(page, '项目观察者', '何晓雨')
  await pick(page, '款项名称', '合同律师费')
  await write(page, '应收金额', '50000')
  await button(page, '确认提交').dblclick()
  await page.waitForURL(/project\/details/)
  const [project, ...otherProjects] = storedRows('projects', 'pr_name', '临江智能装备常年法律顾问')
  expect(otherProjects).toEqual([])
  const id = project!.id as number
  expect(
    storedRows('workers', 'matter_id', id)
      .filter(({ type }) => type === 2)
      .map(({ role_id }) => role_id),
  ).toEqual([8, 9, 26])
  expect(storedRows('receivables', 'linkid', id).filter(({ linktype }) => linktype === 2)).toMatchObject([{ r_amount: 5000000 }])
})
