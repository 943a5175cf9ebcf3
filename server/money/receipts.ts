import type { MatterType } from '../matters/matters.ts'
import { defineTable, queryRows, run } from '../storage/db.ts'

/** Details of a payment, the same for applications and arrivals. */
export interface Payment {
  /** Whole fen. */
  amount: number
  sk_date: string
  charge_type: string
  check_no: string
  currency: string
  payer: string
  /** Who paid on the payer's behalf. */
  to_payer: string
  mark: string
}

/** Reports a payment to the firm, which confirms it. The instalments that it covers have its id in `frid`. */
export interface ReceiptApplication extends Payment {
  id: number
  /** The space in which it was written. */
  org_id: number
  title: string
  /** The passed filing to which it belongs, of a case (1) or a project (2); 0 for none. */
  linktype: 0 | 1 | 2
  linkid: number
  /** Who applies. */
  uid: number
  /** 0 waits, 1 confirmed. */
  status: 0 | 1
  created_at: string
}
const paymentColumns = {
  amount: 'integer',
  sk_date: 'text',
  charge_type: 'text',
  check_no: 'text',
  currency: 'text',
  payer: 'text',
  to_payer: 'text',
  mark: 'text',
} as const
export const receiptApplications = defineTable<ReceiptApplication>(
  'receipt_applications',
  {
    ...paymentColumns,
    org_id: 'integer',
    title: 'text',
    linktype: 'integer',
    linkid: 'integer',
    uid: 'integer',
    status: 'integer',
    created_at: 'text',
  },
  ['org_id, uid', 'linkid'],
)

/** Money that has reached the firm's account. A claim creates a receipt application. */
export interface Arrival extends Payment {
  id: number
  org_id: number
  /** The application with which it was claimed; 0 while nobody has. */
  frid: number
}
export const arrivals = defineTable<Arrival>('arrivals', { ...paymentColumns, org_id: 'integer', frid: 'integer' }, [
  'org_id, frid',
  'frid',
])

/**
 * Deletes an application. Its instalments are free for another application, and a claimed arrival can be claimed again: what it had paid
 * is to be received again, or the next claim would count the arrival twice.
 */
export function removeReceiptApplication(id: number) {
  if (receiptApplications.get(id)?.status && arrivals.find({ frid: id }))
    run(`UPDATE instalments SET status = 1, date_r = '' WHERE frid = ?`, [id])
  run('UPDATE instalments SET frid = 0 WHERE frid = ?', [id])
  run('UPDATE arrivals SET frid = 0 WHERE frid = ?', [id])
  receiptApplications.remove({ id })
}

/** Deletes the applications for a matter's instalments and filings, before the matter is deleted. */
export function removeReceiptApplicationsOf(type: MatterType, id: number) {
  const applications = queryRows<{ id: number }>(
    `SELECT frid AS id FROM instalments WHERE frid > 0 AND receivable_id IN (SELECT id FROM receivables WHERE linktype = ? AND linkid = ?)
     UNION SELECT id FROM receipt_applications WHERE linktype > 0 AND linkid IN (SELECT id FROM requests WHERE kind = 1 AND linktype = ? AND linkid = ?)`,
    [type, id, type, id],
  )
  for (const application of applications) removeReceiptApplication(application.id)
}
