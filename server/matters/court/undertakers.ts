import type { Undertaker as UndertakerRow } from '../../../src/domain/matters/court/undertakers.ts'
import { readInteger, readText } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { defineTable } from '../../storage/db.ts'
import { caseProcedures } from '../caseParts.ts'
import { caseRecords } from '../cases/records.ts'

/** Somebody at the court or another authority who handles a procedure of a case. */
interface Undertaker {
  id: number
  cid: number
  /** The procedure; it may have been deleted since. */
  related_process_id: number
  name: string
  phone: string
  class: string
  job: string
  address: string
  remark: string
}
export const undertakers = defineTable<Undertaker>(
  'undertakers',
  {
    cid: 'integer',
    related_process_id: 'integer',
    name: 'text',
    phone: 'text',
    class: 'text',
    job: 'text',
    address: 'text',
    remark: 'text',
  },
  ['cid'],
)

export const undertakerRecords = caseRecords({
  records: undertakers,
  word: '承办人',
  rights: ['addCaseJudge', 'editCaseJudge', 'delCaseJudge'],
  fields: {
    name: readText,
    phone: readText,
    class: readText,
    job: readText,
    address: readText,
    remark: readText,
    related_process_id(text, { id }, { matter }) {
      const isUnchanged = undertakers.get(id)?.related_process_id === readInteger(text)
      return isUnchanged || caseProcedures.get(text)?.cid === matter.id ? readInteger(text) : refuse('案件程序不存在')
    },
  },
  requiredFields: { name: '姓名', related_process_id: '关联程序' },
  toRow(record): UndertakerRow {
    const process_text = caseProcedures.get(record.related_process_id)?.process_text ?? ''
    return { ...record, process_text, process_name: process_text }
  },
  title: ({ name }) => name,
})
