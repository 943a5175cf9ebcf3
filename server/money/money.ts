import type { Call } from '../call.ts'
import { type Condition, row, rows, table } from '../db.ts'
import { onMatters } from '../matters/door.ts'
import type { MatterType } from '../matters/matters.ts'
import { belongsHere } from '../matters/scope.ts'

type Asker = Pick<Call, 'user' | 'org' | 'rights'>

/** What a matter's client owes. Amounts are whole fen. */
export interface Receivable {
  id: number
  linktype: MatterType
  linkid: number
  title: string
  amount: number
  /** When it is due. */
  r_date: string
  remark: string
  created_at: string
}
export const receivables = table<Receivable>(
  'receivables',
  { linktype: 'integer', linkid: 'integer', title: 'text', amount: 'integer', r_date: 'text', remark: 'text', created_at: 'text' },
  ['linktype, linkid, amount'],
)

onMatters(receivables, 'linktype', 'linkid')

interface Receipt {
  id: number
  receivable_id: number
  amount: number
  date: string
}
export const receipts = table<Receipt>('receipts', { receivable_id: 'integer', amount: 'integer', date: 'text' }, ['receivable_id, amount'])

interface Expense {
  id: number
  linktype: MatterType
  linkid: number
  title: string
  amount: number
  date: string
}
export const expenses = table<Expense>(
  'expenses',
  { linktype: 'integer', linkid: 'integer', title: 'text', amount: 'integer', date: 'text' },
  ['linktype, linkid'],
)

onMatters(expenses, 'linktype', 'linkid')

/** Yuan with two decimals. */
export const yuan = (fen: number) => (fen / 100).toFixed(2)
/** An amount that nobody has entered is not one of 0. */
export const yuanIfAny = (fen: number | null) => (fen === null ? '' : yuan(fen))

/** What hangs on the space's matters, as a condition on rows with their kind and id. */
function onMattersHere(asker: Asker, all: boolean): Condition {
  const kinds = ([1, 2, 3] as const).map((type) => ({ type, ...belongsHere(type, 'linkid', asker, all) }))
  return {
    text: `CASE linktype ${kinds.map(({ type, text }) => `WHEN ${type} THEN ${text}`).join(' ')} END`,
    values: kinds.flatMap(({ values }) => values),
  }
}

const RECEIVED = 'coalesce((SELECT sum(amount) FROM receipts WHERE receivable_id = r.id), 0)'

/** What the clients of the space's matters owe and have paid, and what was spent: of the user's own ones or of all. */
export function totals(asker: Asker, all: boolean): { owed: number; received: number; spent: number } {
  const { text, values } = onMattersHere(asker, all)
  return row(
    `SELECT coalesce(sum(amount), 0) AS owed, coalesce(sum(${RECEIVED}), 0) AS received,
       (SELECT coalesce(sum(amount), 0) FROM expenses WHERE ${text}) AS spent
     FROM receivables r WHERE ${text}`,
    [...values, ...values],
  )!
}

const MOST = 100

/** The latest receivables that have not come in whole. */
export function outstanding(asker: Asker, all: boolean) {
  const { text, values } = onMattersHere(asker, all)
  return rows<Receivable & { received: number }>(
    `SELECT *, ${RECEIVED} AS received FROM receivables r WHERE ${text} AND received < amount ORDER BY id DESC LIMIT ${MOST}`,
    values,
  )
}
