import type { Call } from '../call.ts'
import { rightsOn } from '../matters/access/door.ts'
import { logMatterActivity, type MoneyKind } from '../matters/log/log.ts'
import { type MatterType, matterTables } from '../matters/matters.ts'
import { type Org, orgs, wholeOrgIds } from '../organisation/orgs.ts'
import { refuse } from '../refusal.ts'
import { queryRow, type Table } from '../storage/db.ts'
import { moneyRight } from './scope.ts'
import { canOpenList, moneyInSpace } from './space.ts'

const listsByKind = {
  receivables: ['receivables', 'instalments', 'flow'],
  expenses: ['expenses', 'flow'],
} as const

/** Whether a list that the user may open offers this record. */
function isListed(call: Call, kind: keyof typeof listsByKind, id: number): boolean {
  if (!listsByKind[kind].some((list) => canOpenList(call, list))) return false
  const { text, values } = moneyInSpace(call, true)[kind]
  return Boolean(queryRow(`SELECT 1 FROM ${kind} WHERE id = ? AND ${text}`, [id, ...values]))
}

/** Opens a receivable or an expense. The user needs the right on its matter, or a list that contains the record. */
export const moneyRecordOpener =
  <T extends { id: number; linktype: MatterType; linkid: number }>(records: Table<T>, kind: keyof typeof listsByKind) =>
  (call: Call, verb: 'view' | 'edit' | 'del', id: string | number = call.id): T => {
    const record = records.get(id)
    const matter = record && matterTables[record.linktype]?.get(record.linkid)
    const rights = matter && rightsOn(record.linktype, matter, call.user)
    const may = rights?.may(moneyRight(verb, record!.linktype, kind === 'expenses' ? 'Expense' : 'Receive'))
    if (record && (may || isListed(call, kind, record.id))) return record
    return refuse(rights ? '无权限操作！' : '记录不存在或无权限查看')
  }

interface Money {
  linktype: MatterType
  linkid: number
  org_id?: number
}
/** The organisation whose money it is: the one that keeps its matter, without a matter the space in which it was written. */
export const ownerOf = ({ linktype, linkid, org_id = 0 }: Money): Org =>
  orgs.get(linkid ? matterTables[linktype].get(linkid)!.org_id : org_id)!

export const isMoneyOf = (org: Org, money: Money) => wholeOrgIds(org).includes(ownerOf(money).id)
/** Refuses applications outside the organisation that owns the money, because the organisation of the application decides. */
export function needOwnMoney(org: Org, money: Money) {
  if (!isMoneyOf(org, money)) refuse('该款项属于其他组织，请切换空间后再申请')
}

/** Logs actions with this kind of money in the record's matter. A record without a matter is not logged. */
export const moneyLogger =
  (kind: MoneyKind) =>
  (call: Call, { linktype, linkid, title }: Money & { title: string }, action: string) => {
    if (linkid) logMatterActivity(call, { type: linktype, matter: { id: linkid } }, action, title, kind)
  }

export const LOCKED_MESSAGE = '该款项已有申请，不能修改金额或删除'
export const RECEIVED_MEANWHILE_MESSAGE = '该款项已收款，请重新打开核对'
export const TAKEN_MESSAGE = '该款项已被申请或认领'
