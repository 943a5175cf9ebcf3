import { expect, test } from 'vitest'
import { requestAs, storedRows } from './app'
import { usePhone } from './browser'
import { button, choose, goTo, row, sheet, signInOn, VISIBLE_PAGE } from './screen'

const openAs = signInOn(usePhone())

type StoredRow = Record<string, string | number>
const firstRow = (table: string, column: string, value: string | number) => storedRows(table, column, value)[0] as StoredRow
const lawcase = firstRow('cases', 'case_name', '禾岸家居诉鲲远物流公路货物运输合同纠纷案')
const project = firstRow('projects', 'pr_name', '禾岸家居供应链合同合规专项')
const client = firstRow('clients', 'id', project.cl_id!)
const receivable = firstRow('receivables', 'linkid', lawcase.id!)
const editorId = firstRow('users', 'real_name', '周敏').id
/** An item without 周敏: as a participant she would get a notice of the change while her form is open. */
const item = storedRows('schedule_items', 'linkid', lawcase.id!).find(
  ({ repeat_id, htime, huser, assit }) => !repeat_id && htime && ![huser, ...String(assit).split(',').map(Number)].includes(editorId),
) as StoredRow

test('two people change different fields of one record, and both changes stay', async () => {
  const page = await openAs('zhoumin')
  const requestAsColleague = await requestAs('chenli')
  const editors = [
    {
      table: 'cases',
      record: lawcase,
      editor: `packageHome/pages/case/details/child/base/edit?code=${lawcase.case_code}`,
      field: '案件阶段：',
      column: 'stage_text',
      save: '保存',
      path: `lawcases/${lawcase.id}`,
      colleagueChange: { anyou: '运输合同' },
    },
    {
      table: 'projects',
      record: project,
      editor: `packageHome/pages/project/details/child/edit?code=${project.pr_code}&id=${project.id}`,
      field: '当前阶段：',
      column: 'stage_text',
      save: '立即提交',
      path: `project/${project.id}`,
      colleagueChange: { mark: '客户已催两次' },
    },
    {
      table: 'clients',
      record: client,
      editor: `packageHome/pages/client/details/child/base-edit?code=${client.code}&id=${client.id}`,
      field: '备注：',
      column: 'description',
      save: '立即提交',
      path: `client/${client.id}`,
      colleagueChange: { contact: '0571-88886666' },
    },
    {
      table: 'receivables',
      record: receivable,
      editor: `packageFinance/receipts/child/receivable-edit/index?id=${receivable.id}`,
      field: '款项名称：',
      column: 'title',
      save: '保存',
      path: `receivables/${receivable.id}`,
      colleagueChange: { remark: '分两期' },
    },
    {
      table: 'schedule_items',
      record: item,
      editor: `packageOther/calendar/create?code=${item.rcode}`,
      field: '请输入工作摘要',
      column: 'title',
      save: '保存修改',
      path: `record/${item.rcode}`,
      colleagueChange: { htime: '2027-03-01 15:30', endtime: '2027-03-01 17:00' },
    },
  ]
  for (const { table, record, editor, field: name, column, save, path, colleagueChange } of editors) {
    await goTo(page, editor)
    const textbox = page.locator(VISIBLE_PAGE).getByRole('textbox', { name })
    await expect.poll(() => textbox.inputValue()).toBe(String(record[column] ?? ''))
    await requestAsColleague('put', path, colleagueChange as unknown as Record<string, string>)
    await textbox.click({ trial: true })
    await textbox.fill('等待判决')
    await button(page, save).tap()
    await expect
      .poll(() => firstRow(table, 'id', record.id!), { message: table })
      .toMatchObject({ ...colleagueChange, [column]: '等待判决' })
  }
})

test('two people add different staff to the same case, and both additions stay', async () => {
  const page = await openAs('chenli', `packageHome/pages/child/transact/edit?code=${lawcase.case_code}&type=1`)
  const helpers = () =>
    storedRows('workers', 'matter_id', lawcase.id!).flatMap((it) => (it.type === 1 && it.role_id === 7 ? it.user_id : []))
  const idOf = (name: string) => firstRow('users', 'real_name', name).id
  const previousHelpers = helpers()
  await row(page, '案件协办').click({ trial: true })
  const work_info = JSON.stringify([{ role_id: 7, uid: [...previousHelpers, idOf('陆青')] }])
  await (await requestAs('zhoumin'))('post', 'worker', { link_type: '1', link_id: String(lawcase.case_code), work_info })
  await row(page, '案件协办').tap()
  await sheet(page).getByRole('option', { name: '钱芸' }).tap()
  await sheet(page).getByText('完成', { exact: true }).tap()
  await button(page, '保存').tap()
  await expect.poll(helpers).toEqual([...previousHelpers, idOf('钱芸'), idOf('陆青')])
})

test('two people change the same multiple choice, and both choices stay', async () => {
  const page = await openAs('chenli', `packageHome/pages/case/details/child/base/edit?code=${lawcase.case_code}`)
  const { id } = firstRow('custom_fields', 'field_name', '争议焦点')
  const focus = () => (storedRows('cases', 'id', lawcase.id!)[0]!.custom as unknown as StoredRow)[id!]
  await row(page, '争议焦点').click({ trial: true })
  const custom_fields = JSON.stringify({ [id!]: `${focus()},主体资格` })
  await (await requestAs('zhoumin'))('put', `lawcases/${lawcase.id}`, { custom_fields })
  // The sheet opens unmarked: its choices replace those of before.
  await choose(page, '争议焦点', '合同效力')
  await button(page, '保存').tap()
  await expect.poll(focus).toBe('合同效力,主体资格')
})
