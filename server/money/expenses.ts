import { filings, statusTexts } from '../approvals/filings.ts'
import { type Call, refuse, told } from '../call.ts'
import { table } from '../db.ts'
import { matterOf, onMatters } from '../matters/door.ts'
import { logged } from '../matters/log.ts'
import { type MatterType, matterLabel } from '../matters/matters.ts'
import { mayEditBase } from '../matters/records.ts'
import { pageFrom } from '../paging.ts'
import { users } from '../people/accounts.ts'
import { yuan } from './money.ts'
import { moneyOf, moneyRight } from './scope.ts'

/** What was spent. Amounts are whole fen. */
export interface Expense {
  id: number
  /** The space in which it was written: an expense may belong to no matter. */
  org_id: number
  linktype: MatterType
  linkid: number
  title: string
  amount: number
  hdate: string
  /** Who bears it: 1 the spender, 2 the client, 3 the organisation. */
  payer: 1 | 2 | 3
  /** 0 nothing to reimburse, 1 to be reimbursed, 2 reimbursed. */
  rstatus: 0 | 1 | 2
  /** Who spent it. */
  uid: number
  mark: string
  /** The application for its reimbursement; 0 for none. */
  feid: number
}
export const expenses = table<Expense>(
  'expenses',
  {
    org_id: 'integer',
    linktype: 'integer',
    linkid: 'integer',
    title: 'text',
    amount: 'integer',
    hdate: 'text',
    payer: 'integer',
    rstatus: 'integer',
    uid: 'integer',
    mark: 'text',
    feid: 'integer',
  },
  ['linktype, linkid'],
)
const expenseOf = onMatters(expenses, 'linktype', 'linkid')

/** Asks the firm to reimburse an expense. */
export const reimbursements = table<{ id: number; code: string; add_uid: number; status: number; created_at: string }>(
  'reimbursements',
  { code: 'text', add_uid: 'integer', status: 'integer', created_at: 'text' },
  ['unique code'],
)

const payers = { 1: '本人', 2: '客户', 3: '单位' }
const states = ['无需报销', '待报销', '已报销']

function shown({ amount, org_id: _org, ...it }: Expense) {
  const { name = '', code = '', word = '' } = matterLabel(it.linktype, it.linkid) ?? {}
  const filing = filings.find({ linktype: it.linktype, linkid: it.linkid, latest: 1 })
  const application = reimbursements.get(it.feid ?? 0)
  return {
    ...it,
    amount: yuan(amount),
    payer_text: payers[it.payer] ?? '',
    rstatus: states[it.rstatus] ?? '',
    uid_text: users.get(it.uid)?.real_name ?? '',
    linktype_text: word,
    linkid_code: code,
    linkid_info: { name, code },
    ...(filing && { firmcase_info: { id: filing.id, code: filing.code, status: filing.status } }),
    ...(application && {
      firm_apply: {
        created_at: application.created_at,
        feid_code: application.code,
        feid_status_text: statusTexts[application.status],
      },
    }),
  }
}

/** One page of what was spent on a matter and on those that belong to it, the latest first. */
export function matterExpenses(call: Call) {
  const opened = matterOf(call)
  // A client of the firm finds none.
  if (opened.rights.role !== 'client') opened.rights.need(moneyRight('view', opened.type, 'Expense'))
  return pageFrom(expenses, { ...moneyOf(opened, call.user).expenses, order: 'hdate DESC, id DESC' }, call.data, shown)
}

export function removeExpense(call: Call) {
  const opened = expenseOf(call)
  const { type, rights, record } = opened
  rights.need(moneyRight('view', type, 'Expense'))
  if (type !== 1) rights.need(moneyRight('del', type, 'Expense'))
  else if (!mayEditBase(opened)) refuse('无权限操作！')
  if (record.feid) refuse('该款项已有申请，不能修改金额或删除')
  expenses.remove({ id: record.id })
  logged(call, opened, '删除了支出', record.title)
  return told('删除成功')
}
