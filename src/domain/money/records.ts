import type { FiledMoney } from '../approvals/filedFirst'

/** What was spent, as lists show it. */
export interface Expense extends FiledMoney {
  id: number
  title: string
  amount: string
  hdate: string
  /** Who bears it: 3 the organisation. */
  payer: number
  payer_text: string
  uid_text: string
  /** "无需报销", "待报销" or "已报销". */
  rstatus: string
  /** The application for its reimbursement; 0 for none. */
  feid: number
  firm_apply?: { feid_code: string }
  linkid: number
  linkid_code: string
}

/** What a client owes, as lists show it. */
export interface Receivable {
  id: number
  title: string
  linktype: number
  r_amount: string
  effective_amount: string
  actual_amount: string
  pending_amount: string
  /** 3 all received, 2 a part, else nothing. */
  status: number
  status_text: string
  remark: string
}

/** An invoice of a project or a client, as lists show it. */
export interface Invoice {
  id: number
  code: string
  title: string
  type_text: string
  date_text: string
  money: string
  apply_uid_text: string
}
