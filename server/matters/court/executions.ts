import { readDay, readText } from '../../readers.ts'
import { defineTable } from '../../storage/db.ts'
import { caseRecords, choiceReader } from '../cases/records.ts'

/** An application to enforce a judgment. */
interface Execution {
  id: number
  cid: number
  zx_date: string
  unit: string
  anhao: string
  status: number
  type: number
  require: string
  remark: string
}
export const executions = defineTable<Execution>(
  'executions',
  {
    cid: 'integer',
    zx_date: 'text',
    unit: 'text',
    anhao: 'text',
    status: 'integer',
    type: 'integer',
    require: 'text',
    remark: 'text',
  },
  ['cid'],
)

const measures: Record<number, string> = {
  1: '查询、冻结、划拨存款',
  2: '扣留、提取收入',
  3: '查封、扣押、拍卖、变卖财产',
  4: '强制迁出房屋或退出土地',
  5: '限制高消费',
  6: '纳入失信被执行人名单',
  7: '其他',
}
const states = ['未执行', '执行中', '终止执行', '执行终结']
export const executionChoices = { type_arr: measures, status_arr: states }

export const executionRecords = caseRecords({
  records: executions,
  word: '执行情况',
  rights: ['addExecution', 'editExecution', 'delExecution'],
  fields: {
    zx_date: readDay,
    unit: readText,
    anhao: readText,
    status: choiceReader(states),
    type: choiceReader(measures),
    require: readText,
    remark: readText,
  },
  requiredFields: { zx_date: '申请执行日', status: '执行状态', type: '执行措施' },
  toRow: (record) => ({ ...record, type_text: measures[record.type], status_text: states[record.status] }),
  title: ({ type }) => measures[type] ?? '',
})
