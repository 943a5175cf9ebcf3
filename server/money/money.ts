import { rows, table } from '../db.ts'
import { type MatterType, mattersOf } from '../matters/matters.ts'
import type { Org, User } from '../people/accounts.ts'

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
  ['linktype, linkid'],
)

interface Receipt {
  id: number
  receivable_id: number
  amount: number
  date: string
}
export const receipts = table<Receipt>('receipts', { receivable_id: 'integer', amount: 'integer', date: 'text' }, ['receivable_id'])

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

/** Yuan with two decimals. */
export const yuan = (fen: number) => (fen / 100).toFixed(2)

/** Receivables with what has come in, of the user's own matters or of all. */
export function owed(user: User, org: Org, all: boolean) {
  const own = ([1, 2, 3] as const).map((type) => new Set(mattersOf(type, user, org, all)))
  return rows<Receivable & { received: number }>(
    `SELECT r.*, coalesce((SELECT sum(amount) FROM receipts WHERE receivable_id = r.id), 0) AS received FROM receivables r ORDER BY r.id DESC`,
  ).filter(({ linktype, linkid }) => own[linktype - 1]!.has(linkid))
}

export function spent(user: User, org: Org, all: boolean): number {
  const own = ([1, 2, 3] as const).map((type) => new Set(mattersOf(type, user, org, all)))
  return expenses.all({}).reduce((sum, { linktype, linkid, amount }) => sum + (own[linktype - 1]!.has(linkid) ? amount : 0), 0)
}
