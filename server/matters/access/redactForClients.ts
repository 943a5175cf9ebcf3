import type { Rights } from '../../organisation/rights.ts'

const words = (text: string) => text.trim().split(/\s+/)

/** Fields that clients of the firm may see. Others, such as remarks, sources and approvals, are for the staff only. */
const fieldsForClients = {
  case: words(`
    id case_code case_name c_num type type_text anyou g_status g_status_text pr_time stage_text related_worker res_type edit_auth
    process process_text anhao la_time unit_type unit_name unit_area cj_time trail trail_text c_amount suc_amount actual_receipt
    j_time ja_status ja_status_text g_time g_address cl_id link_pr link_cl_arr link_pr_arr
  `),
  project: words(`
    id pr_code pr_name p_num pr_type pr_type_text pr_status status_text stage_text related_worker res_type edit_auth
    start_time start_time_text end_time end_time_text funding cl_id cl_name cl_code
  `),
  fees: words('id c_amount fee_subject w_fee charge_desc'),
  party: words('id cid type dsr_type name c_type c_type_text sex nation card_num phone address legal_man'),
  undertaker: words('id cid related_process_id process_text process_name name class job phone address'),
}

/** The record; for clients of the firm only the fields in `fieldsForClients`. */
export const redactForClients = <T extends object>(
  { role }: Pick<Rights, 'role'>,
  kind: keyof typeof fieldsForClients,
  record: T,
): Partial<T> =>
  role === 'client'
    ? (Object.fromEntries(Object.entries(record).filter(([name]) => fieldsForClients[kind].includes(name))) as Partial<T>)
    : record
