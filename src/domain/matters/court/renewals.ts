/** A seal on property, as the lists tell it. */
export interface Preservation {
  id: number
  cid: number
  p_type_text?: string
  status_text?: string
  bq_amount?: string | number
  cf_date?: string
  cf_d_date: string
  /** The renewals, as a JSON text. */
  xf_date?: string
  xf_d_date?: string
  remind_date?: string
  remind_type?: string | number
}
/** The same in a list of several cases. */
export interface CasePreservation extends Preservation {
  case_code: string
  case_name: string
}

/** The day on which a seal ends: that of the latest renewal, if there is one. */
export const sealEnd = ({ xf_date = '', xf_d_date, cf_d_date }: Preservation) =>
  xf_date?.includes('"xf_date"') && xf_date.includes('"xf_d_date"') ? (xf_d_date ?? '').slice(0, 10) : cf_d_date
