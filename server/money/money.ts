import { type Condition, queryRow, queryRows } from '../storage/db.ts'
import type { Receivable } from './receivables.ts'
import type { MoneyPart } from './scope.ts'

export const yuan = (fen: number) => (fen / 100).toFixed(2)
/** null gives an empty text: an amount that was never entered is not 0.00. */
export const yuanIfAny = (fen: number | null) => (fen === null ? '' : yuan(fen))

const yuanOrZero = (fen: number | null) => yuan(fen ?? 0)
const matterAmounts = { w_fee: yuanOrZero, c_amount: yuanOrZero, funding: yuanOrZero, suc_amount: yuanIfAny, actual_receipt: yuanIfAny }
type InYuan<T> = { [N in keyof T]: N extends keyof typeof matterAmounts ? string : T[N] }
/** A matter with its amounts in yuan, for its card in a list and for its own page. */
export const inYuan = <T extends object>(matter: T) =>
  Object.fromEntries(
    Object.entries(matter).map(([name, value]) => [name, name in matterAmounts ? matterAmounts[name as 'w_fee'](value) : value]),
  ) as InYuan<T>

// Sums are never stored but calculated for each request, so that edits and deletions show everywhere. `total` is used because `sum` fails
// beyond 64 bits.
export const RECEIVED_AMOUNT = '(SELECT total(amount) FROM instalments WHERE receivable_id = receivables.id AND status = 2)'
const FIGURES = `${RECEIVED_AMOUNT} AS received,
  (SELECT total(kp_amount) FROM instalments WHERE receivable_id = receivables.id) AS invoiced,
  (SELECT total(amount) FROM shares WHERE receivable_id = receivables.id) AS distributed`
const PENDING_AMOUNT = 'max(r_amount - received, 0)'
/** 1 nothing received, 2 a part, 3 all of it. */
export const RECEIVABLE_STATE = `CASE WHEN ${RECEIVED_AMOUNT} = 0 THEN 1 WHEN ${RECEIVED_AMOUNT} < r_amount THEN 2 ELSE 3 END`

/** A receivable with its figures, in whole fen. */
export type ReceivableWithFigures = Receivable & { received: number; invoiced: number; distributed: number; pending: number }

/** Receivables with their figures; `more` goes on behind the condition on them: "ORDER BY …", "LIMIT …". */
const queryReceivables = ({ text, values }: Condition, more = '') =>
  queryRows<ReceivableWithFigures>(
    `SELECT *, ${PENDING_AMOUNT} AS pending FROM (SELECT *, ${FIGURES} FROM receivables WHERE ${text}) ${more}`,
    values,
  )
export const withFigures = ({ id }: Pick<Receivable, 'id'>): ReceivableWithFigures => queryReceivables({ text: 'id = ?', values: [id] })[0]!

const MAX_OUTSTANDING = 100
/** The latest receivables that have not come in whole. */
export const outstandingReceivables = (part: MoneyPart) =>
  queryReceivables(part.receivables, `WHERE pending > 0 ORDER BY id DESC LIMIT ${MAX_OUTSTANDING}`)

const receivableSums = {
  owed: 'r_amount',
  received: 'received',
  pending: PENDING_AMOUNT,
  invoiced: 'invoiced',
  distributable: 'effective_amount',
  distributed: 'distributed',
}
const expenseSums = {
  spent: 'amount',
  spentByClient: 'amount * (payer = 2)',
  toReimburse: 'amount * (rstatus = 1)',
}
const selectSums = (columns: Record<string, string>, names: string[]) => names.map((name) => `total(${columns[name]}) AS ${name}`).join()

/** Sums over the receivables; only those in `names` are calculated. */
function sumReceivables<N extends keyof typeof receivableSums>(
  { receivables: { text, values } }: MoneyPart,
  ...names: N[]
): Record<N, number> {
  // LIMIT keeps the inner query separate, so that each figure is calculated once per receivable, however many sums use it.
  return queryRow(
    `SELECT ${selectSums(receivableSums, names)} FROM (SELECT r_amount, effective_amount, ${FIGURES} FROM receivables WHERE ${text} LIMIT -1)`,
    values,
  )!
}
function sumExpenses<N extends keyof typeof expenseSums>({ expenses: { text, values } }: MoneyPart, ...names: N[]): Record<N, number> {
  return queryRow(`SELECT ${selectSums(expenseSums, names)} FROM expenses WHERE ${text}`, values)!
}

export const moneyTotals = (part: MoneyPart) => ({ ...sumReceivables(part, 'owed', 'received', 'pending'), ...sumExpenses(part, 'spent') })

/** All sums of a matter's money in yuan, under the names that the app uses. */
export function moneyOverview(part: MoneyPart) {
  const { owed, received, pending, invoiced, distributable, distributed } = sumReceivables(
    part,
    ...(Object.keys(receivableSums) as (keyof typeof receivableSums)[]),
  )
  const { spent, spentByClient, toReimburse } = sumExpenses(part, 'spent', 'spentByClient', 'toReimburse')
  const cost = spent - spentByClient
  const figures = {
    yd_: owed,
    ys_: received,
    ds_: pending,
    kp_: invoiced,
    distribute_amount: distributed,
    n_distribute_amount: distributable - distributed,
    zcb: spent,
    kgcd: spentByClient,
    dbx: toReimburse,
    sjcb: cost,
    fwsy: owed - cost,
    rzsy: received - cost,
  }
  return Object.fromEntries(Object.entries(figures).map(([name, fen]) => [name, yuan(fen)]))
}
