import type { ApprovalStatus, OpenCase } from '../approvals/caseGates'
import type { CustomField } from './fields/customFields'

/** The record of a matter, as the server sends it. Custom values stand beside the named fields, under the ids of their definitions. */
interface MatterInfo {
  id: number
  /** The organisation that keeps it. */
  org_id: number
  /** 1 a personal space, 2 a team, 3 a firm. */
  org_type?: 1 | 2 | 3
  /** The chosen tags of the organisation's own fields. */
  custom_tag?: string[] | null
  custom_fields?: CustomField[]
  /** The user may change the base data. */
  edit_auth: boolean
  /** The number of its kind. */
  res_type: number
  /** Missing when the matter was never filed. */
  firmcase_info?: { id: number; code: string; status: ApprovalStatus; status_text: string; la_time?: string; firm_anhao?: string }
  [customField: string]: unknown
}

export interface CaseInfo extends MatterInfo, Omit<OpenCase, 'firmcase_info'> {
  case_code: string
  case_name: string
  /** 4 is a criminal case. */
  type: number
  type_text: string
  g_status_text: string
  anyou: string
  process_text: string
  anhao: string
  pr_time: string
  c_num: string
  /** The code of the procedure in which it is. */
  process: string
  stage_text: string
  from_text?: string
  from?: string
  suc_amount: string
  actual_receipt: string
  link_cl_arr?: { cl_name: string }
  link_pr_arr?: { pr_name: string }
  case_mark?: string
}

export interface ContactCard {
  id: number
  name: string
  job?: string
  email?: string
  mobile?: string
}

export interface ProjectInfo extends MatterInfo {
  pr_code: string
  pr_name: string
  /** 1 under way, else ended. */
  pr_status: number
  pr_type_text: string
  cl_name: string
  cl_code: string
  cl_id: number | null
  funding: string
  start_time: string
  end_time: string
  start_time_text: string
  end_time_text: string
  clcontacts_arr: ContactCard[]
  p_num?: string
  stage_text?: string
  from_text?: string
  status_text: string
  mark?: string
}

export interface ClientInfo extends MatterInfo {
  code: string
  name: string
  mark_text: string
  c_start_time: string
  c_end_time: string
  /** 1 signed, 2 interested, 3 potential, 4 terminated. */
  type: number
  type_text: string
  follower_text: string
  c_num?: string
  /** 1 a unit, 2 a person. */
  mark: 1 | 2
  degree: number
  industry_text?: string
  from_text?: string
  address?: string
  legal_per?: string
  contact?: string
  card_num?: string
  nation?: string
  sex?: number | null
  description?: string
}

export interface MatterInfos {
  1: CaseInfo
  2: ProjectInfo
  3: ClientInfo
}
