import { day, type Entry, fen, type Readers, readWith, text, whole } from '../../readers.ts'
import type { Case } from '../matters.ts'

const number = (given: string) => (given ? whole(given) : null)
/** An empty text is null, not 0. */
const amount = (given: string) => (given ? fen(given) : null)

const readers: Readers<Case> = {
  anyou: text,
  pr_time: day,
  stage_text: text,
  from_text: text,
  case_mark: text,
  custom_tag: text,
  c_amount: fen,
  fee_subject: text,
  w_fee: fen,
  charge_desc: text,
  fee_mark: text,
  suc_amount: amount,
  j_time: day,
  ja_status: number,
  actual_receipt: amount,
  g_time: day,
  g_address: text,
  g_user: number,
}
/** Reads the case fields in a request; others are left out. */
export const caseFields = (data: Entry) => readWith(readers, data)

export const stateOf = ({ g_time, j_time, ja_status }: Partial<Case>) => (g_time ? 3 : j_time || typeof ja_status === 'number' ? 2 : 1)
