import { beforeAll, expect, test } from 'vitest'
import { queryRows } from './storage/db.ts'
import { useServer } from './testing.ts'

const { ask, signIn } = useServer()
let token: string
beforeAll(async () => {
  token = await signIn('chenli')
  const template = { type: '1', name: '常用', is_team: '1', stages: '[{"name":"立案"},{"name":"开庭"}]' }
  await ask('post', 'stagetpl', template, { token })
})

type Row = Record<string, unknown>
const byId = ({ id }: Row) => ({ id: String(id) })

test.each<[table: string, path: string, changes: Row, condition?: string, otherFields?: (row: Row) => Record<string, string>]>([
  ['cases', 'lawcases/:id', { stage_text: '等待判决' }],
  ['projects', 'project/:id', { stage_text: '起草' }],
  ['clients', 'client/:id', { description: '老客户' }],
  ['parties', 'privyc/:id', { phone: '0571-88886666' }],
  ['contacts', 'clcontact/:id', { job: '法务' }],
  ['trials', 'trial/:id', { summary: '择期宣判' }],
  ['preservations', 'property/:id', { judge: '李法官' }],
  ['executions', 'execution/:id', { anhao: '（2026）浙01执1号' }],
  ['undertakers', 'judge/:id', { phone: '0571-88886666' }],
  ['contracts', 'contract/:id', { num: 'HT-1' }],
  ['receivables', 'receivables/:id', { remark: '分两期' }],
  ['instalments', 'receiverecord/:id', { remark: '首付' }],
  ['expenses', 'expense/:id', { mark: '发票已寄' }],
  ['shares', 'receiptDistributions', { remark: '主办' }, '1', ({ id }) => ({ receiptDistribution_id: String(id) })],
  ['arrivals', 'FinanceReceipt', { mark: '已核对' }, 'frid = 0', byId],
  ['requests', 'firmcase/:id', { title: '新名称' }, 'kind = 1', () => ({ case_name: '新名称' })],
  ['requests', 'firmpayment/:id', { title: '新名称' }, 'kind = 5 AND status = 0'],
  ['announcements', 'notice/:id', { content: '明天停电' }],
  ['rules', 'reviewrule/:id', { remark: '金额较大时' }],
  ['stages', 'stage/:id', {}, 'active = 1'],
  ['stage_templates', 'stagetpl/:id', { name: '民事' }],
  ['business_cards', 'namecard', { job: '主任' }, "name = '陈立'"],
  ['schedule_items', 'record/:rcode', { title: '第二次开庭' }, "repeat_rule = '' AND type = 1"],
])('a field that the request does not send keeps its value: %s by %s', async (table, path, changes, condition = '1', otherFields) => {
  const find = (where: string) => queryRows<Row>(`SELECT * FROM ${table} WHERE ${where} ORDER BY id LIMIT 1`, [])[0]!
  const row = find(condition)
  const address = path.replace(/:(\w+)/, (_, key) => String(row[key]))
  expect(await ask('put', address, { ...(changes as Record<string, string>), ...otherFields?.(row) }, { token })).toMatchObject({ code: 0 })

  // `search` and `updated_at` may change with every update.
  const { search: _search, updated_at: _time, ...updatedRow } = find(`id = ${row.id}`)
  expect({ ...row, ...changes }).toMatchObject(updatedRow)
})
