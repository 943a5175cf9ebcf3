import { readText } from '../../readers.ts'
import { defineTable } from '../../storage/db.ts'
import { caseRecords } from './records.ts'

/** A difficulty met in a case, how it is to be solved, and what came of it. */
interface Strategy {
  id: number
  cid: number
  difficulty: string
  solution: string
  result: string
}
export const strategies = defineTable<Strategy>('strategies', { cid: 'integer', difficulty: 'text', solution: 'text', result: 'text' }, [
  'cid',
])

export const strategyRecords = caseRecords({
  records: strategies,
  word: '办案策略',
  rights: ['addStrategy', 'editCaseBasic', 'delStrategy'],
  fields: { difficulty: readText, solution: readText, result: readText },
  requiredFields: {},
  toRow: (record) => record,
  title: ({ difficulty }) => (difficulty ?? '').slice(0, 50),
})
