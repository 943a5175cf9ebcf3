import { onMatterRemoval, registerMatterRecords } from '../matters/access/door.ts'
import { type MatterType, matterTables, tableNames } from '../matters/matters.ts'
import { type FieldReaders, type FormFields, readDay, readFen, readFields, readRecords, readText } from '../readers.ts'
import { defineTable, run } from '../storage/db.ts'
import { now } from '../time.ts'
import { removeReceiptApplicationsOf } from './receipts.ts'

/** What a matter's client owes. Amounts are whole fen. */
export interface Receivable {
  id: number
  /** The organisation or department that keeps the matter. */
  org_id: number
  linktype: MatterType
  linkid: number
  title: string
  r_amount: number
  /** The part that can be distributed as income. */
  effective_amount: number
  r_date: string
  remark: string
  created_at: string
}
export const receivables = defineTable<Receivable>(
  'receivables',
  {
    org_id: 'integer',
    linktype: 'integer',
    linkid: 'integer',
    title: 'text',
    r_amount: 'integer',
    effective_amount: 'integer',
    r_date: 'text',
    remark: 'text',
    created_at: 'text',
  },
  ['linktype, linkid', 'created_at'],
)
/** Fills `org_id` of receivables that were stored before this column existed. */
export function fillOrgColumn() {
  for (const [type, table] of Object.entries(tableNames))
    run(`UPDATE receivables SET org_id = (SELECT org_id FROM ${table} WHERE id = linkid) WHERE linktype = ?`, [type])
}
export const receivableWithMatter = registerMatterRecords(receivables, 'linktype', 'linkid')

const readers: FieldReaders<Omit<Receivable, 'id' | 'org_id' | 'linktype' | 'linkid' | 'created_at'>> = {
  title: readText,
  r_amount: readFen,
  effective_amount: readFen,
  r_date: readDay,
  remark: readText,
}
/** Reads the receivable's fields in a request; others are left out. */
export const readReceivableFields = (data: FormFields) => readFields(readers, data)

/** One payment of a receivable, agreed or received. */
export interface Instalment {
  id: number
  receivable_id: number
  amount: number
  /** The agreed day, and the day of receipt. */
  r_date: string
  date_r: string
  /** 1 to be received, 2 received. */
  status: 1 | 2
  kp_date: string
  kp_amount: number
  /** Who collects it. */
  uid: number
  remark: string
  remind_time: string
  /** The applications for its receipt and for its invoice; 0 for none. */
  frid: number
  fbid: number
}
export const instalments = defineTable<Instalment>(
  'instalments',
  {
    receivable_id: 'integer',
    amount: 'integer',
    r_date: 'text',
    date_r: 'text',
    status: 'integer',
    kp_date: 'text',
    kp_amount: 'integer',
    uid: 'integer',
    remark: 'text',
    remind_time: 'text',
    frid: 'integer',
    fbid: 'integer',
  },
  ['receivable_id, status, date_r, amount, kp_amount', 'status, date_r', 'uid, receivable_id', 'frid'],
)

/** Fills `uid` of instalments that were stored without it, from the first instalment of the same receivable that has one. */
export function fillPayeeColumn() {
  run(
    `UPDATE instalments SET uid = coalesce((SELECT uid FROM instalments AS first
       WHERE first.receivable_id = instalments.receivable_id AND first.uid > 0 ORDER BY id LIMIT 1), 0) WHERE uid = 0`,
  )
}

/** A share of a receivable's income, and who gets it. */
export interface Share {
  id: number
  receivable_id: number
  type: string
  uid: number
  amount: number
  distribute_date: string
  remark: string
}
export const shares = defineTable<Share>(
  'shares',
  { receivable_id: 'integer', type: 'text', uid: 'integer', amount: 'integer', distribute_date: 'text', remark: 'text' },
  ['receivable_id, amount'],
)

onMatterRemoval(({ type, matter: { id } }) => {
  removeReceiptApplicationsOf(type, id)
  for (const { name } of [instalments, shares])
    run(`DELETE FROM ${name} WHERE receivable_id IN (SELECT id FROM receivables WHERE linktype = ? AND linkid = ?)`, [type, id])
})

/**
 * Stores a receivable with its instalments. Without a plan it gets one instalment over the whole amount. The forms of new matters do not ask
 * what can be distributed: that is all of it.
 */
export function addReceivable(
  record: Partial<Receivable> & Pick<Receivable, 'linktype' | 'linkid' | 'title' | 'r_amount'>,
  uid: number,
  plan: Partial<Instalment>[] = [],
): Receivable {
  const { org_id } = matterTables[record.linktype].get(record.linkid)!
  const newReceivable = receivables.insert({ org_id, effective_amount: record.r_amount, created_at: now(), ...record })
  for (const instalment of plan.length ? plan : [{ amount: record.r_amount, r_date: record.r_date }])
    instalments.insert({ status: 1, kp_amount: 0, frid: 0, fbid: 0, uid, ...instalment, receivable_id: newReceivable.id })
  return newReceivable
}

/** Stores the receivables in the form of a new matter. Empty blocks are skipped. */
export function addFirstReceivables(linktype: MatterType, linkid: number, text: string | undefined, uid: number) {
  for (const entry of readRecords(text))
    if (Object.values(entry).some(Boolean))
      addReceivable({ linktype, linkid, r_amount: 0, ...readReceivableFields(entry), title: entry.title || '应收款' }, uid)
}
