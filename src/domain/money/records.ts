import type { FiledMoney } from '../approvals/missingFiling'
import type { MatterType } from '../matters/matters'
import type { StoredInstalment } from './instalments'

/** An entry as lists show it, with the matter to which it belongs. */
interface LinkedEntry {
  /** Empty without a matter. */
  linktype_text: string
  linkid_info?: { name: string; code: string }
}
export const matterLinkText = ({ linktype_text }: LinkedEntry, name = '') => (linktype_text ? `【${linktype_text}】${name}` : '未关联')

/** What was spent, as lists show it. */
export interface Expense extends FiledMoney, LinkedEntry {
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
  firm_apply?: { created_at: string; feid_code: string; feid_status_text: string }
  linkid: number
  linkid_code: string
}

/** What a client owes, as lists show it. */
export interface Receivable extends LinkedEntry {
  id: number
  title: string
  linktype: MatterType
  linkid: number
  r_amount: string
  effective_amount: string
  actual_amount: string
  pending_amount: string
  /** 3 all received, 2 a part, else nothing. */
  status: number
  status_text: string
  linkid_text: string
  r_date: string
  remark: string
}

/** A payment of a receivable, agreed or received, as lists show it. */
export interface InstalmentRow extends StoredInstalment, LinkedEntry {
  /** The receivable's. */
  title: string
  /** The day for which it was agreed. */
  record_r_date: string
  record_actual_amount: string
  linktype: MatterType
  linkid_text: string
}

/** Money that reached the firm's account. */
export interface Arrival {
  id: number
  /** 1 to be claimed, 2 claimed, 3 the claim is confirmed. */
  status: 1 | 2 | 3
  status_text: string
  amount: string
  sk_date: string
  charge_type: string
  check_no: string
  currency: string
  payer: string
  to_payer: string
  mark: string
  receive_record_ids: string
  file_info: { file_id: number; file_name: string; ext: string; save_path: string }[]
  /** Who has claimed it, and when. */
  confirm_uid: number
  confirm_uid_text: string
  confirm_time: string
}

/** A line of the ledger: 1 an instalment that came in, -1 an expense. */
export interface LedgerEntry extends LinkedEntry {
  id: number
  type: 1 | -1
  type_text: string
  linktype: number
  linkid: number
  title: string
  amount: string
  uid: number
  uid_text: string
  hdate: string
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
