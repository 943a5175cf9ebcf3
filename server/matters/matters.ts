import type { CaseType } from '../../src/domain/matters/caseTypes.ts'
import type { ClientState } from '../../src/domain/matters/clients.ts'
import { type MatterType, matterKinds } from '../../src/domain/matters/matters.ts'
import { defineTable, queryRow, type Table } from '../storage/db.ts'

export interface Matter {
  id: number
  /** The organisation or department that keeps the matter. It never changes: receivables and log entries have a copy. */
  org_id: number
  /** Who recorded it. */
  user_id: number
  created_at: string
  updated_at: string
  /** Importance. The flag in lists sets 2, for clients 4. */
  degree: number
  /** The words by which it is found: names, numbers, parties. */
  search: string
  /** Values of the organisation's own fields, by their ids, and the chosen tags. */
  custom: Record<string, string>
  custom_tag: string
  from_text: string
  fee_subject: string
  charge_desc: string
  fee_mark: string
  /** The agency fee; whole fen. */
  w_fee: number
}

/** Fields of every matter that the server fills itself; `custom` comes from `custom_fields`. */
export type ServerField = 'id' | 'org_id' | 'user_id' | 'created_at' | 'updated_at' | 'search' | 'custom'

export interface Case extends Matter {
  case_code: string
  case_name: string
  /** 1 under way, 2 closed, 3 archived. */
  g_status: 1 | 2 | 3
  /** Amount in dispute; whole fen. */
  c_amount: number
  /** The kind: civil, commercial, arbitration, criminal, administrative. */
  type: CaseType
  anyou: string
  /** Day on which the client engaged the firm. */
  pr_time: string
  stage_text: string
  case_mark: string
  /** The latest procedure and its number. */
  process_text: string
  anhao: string
  /** How and when it was closed, and what came in and was won; whole fen. */
  ja_status: number | null
  j_time: string
  actual_receipt: number | null
  suc_amount: number | null
  /** When, where and by whom its file was archived. */
  g_time: string
  g_address: string
  g_user: number | null
  /** The client and the project that it belongs to. */
  cl_id: number | null
  link_pr: number | null
}
export interface Project extends Matter {
  pr_code: string
  pr_name: string
  p_num: string
  pr_type: number
  pr_type_text: string
  /** 1 under way, 2 ended. */
  pr_status: 1 | 2
  stage_text: string
  start_time: string
  end_time: string
  /** Whole fen. */
  funding: number
  c_amount: number
  cl_id: number | null
  mark: string
}
export interface Client extends Matter {
  code: string
  name: string
  c_num: string
  /** 1 a unit, 2 a person. */
  mark: 1 | 2
  /** How far the cooperation has come: 1 signed, 2 interested, 3 potential, 4 terminated. */
  type: ClientState
  /** The contract's first and last day. */
  c_start_time: string
  c_end_time: string
  /** Ids of the industry, of one level or two. */
  industry: string
  industry_text: string
  contact: string
  card_num: string
  address: string
  legal_per: string
  nation: string
  sex: 0 | 1 | null
  description: string
}

const commonColumns = {
  org_id: 'integer',
  user_id: 'integer',
  created_at: 'text',
  updated_at: 'text',
  degree: 'integer',
  search: 'text',
  custom: 'json',
  custom_tag: 'text',
  from_text: 'text',
  fee_subject: 'text',
  charge_desc: 'text',
  fee_mark: 'text',
  w_fee: 'integer',
} as const
export const cases = defineTable<Case>(
  'cases',
  {
    ...commonColumns,
    case_code: 'text',
    case_name: 'text',
    g_status: 'integer',
    c_amount: 'integer',
    type: 'integer',
    anyou: 'text',
    pr_time: 'text',
    stage_text: 'text',
    case_mark: 'text',
    process_text: 'text',
    anhao: 'text',
    ja_status: 'integer',
    j_time: 'text',
    actual_receipt: 'integer',
    suc_amount: 'integer',
    g_time: 'text',
    g_address: 'text',
    g_user: 'integer',
    cl_id: 'integer',
    link_pr: 'integer',
  },
  [
    'unique case_code',
    'cl_id',
    'link_pr',
    'user_id, org_id',
    // Of equally suitable indexes the database takes the last one. The next line covers a search with the usual filters, the line after it
    // gives the usual order, the third reads the rows in the order of the table, and the last covers the other filters, orders and figures.
    'org_id, type, g_status, updated_at, search',
    'org_id, updated_at',
    'org_id, cl_id, link_pr',
    'org_id, g_status, type, updated_at, pr_time, c_amount, w_fee, anyou',
  ],
)
export const projects = defineTable<Project>(
  'projects',
  {
    ...commonColumns,
    pr_code: 'text',
    pr_name: 'text',
    p_num: 'text',
    pr_type: 'integer',
    pr_type_text: 'text',
    pr_status: 'integer',
    stage_text: 'text',
    start_time: 'text',
    end_time: 'text',
    funding: 'integer',
    c_amount: 'integer',
    cl_id: 'integer',
    mark: 'text',
  },
  ['unique pr_code', 'user_id, org_id', 'org_id, updated_at', 'cl_id'],
)
export const clients = defineTable<Client>(
  'clients',
  {
    ...commonColumns,
    code: 'text',
    name: 'text',
    c_num: 'text',
    mark: 'integer',
    type: 'integer',
    c_start_time: 'text',
    c_end_time: 'text',
    industry: 'text',
    industry_text: 'text',
    contact: 'text',
    card_num: 'text',
    address: 'text',
    legal_per: 'text',
    nation: 'text',
    sex: 'integer',
    description: 'text',
  },
  ['unique code', 'user_id, org_id', 'org_id, updated_at'],
)

export type { MatterType }

interface Worker {
  id: number
  type: MatterType
  matter_id: number
  user_id: number
  /** Id of the role in `workerRoles`, such as 6 for the host of a case. */
  role_id: number
}
export const workers = defineTable<Worker>('workers', { type: 'integer', matter_id: 'integer', user_id: 'integer', role_id: 'integer' }, [
  'type, matter_id',
  'user_id, type, matter_id, role_id',
])

export const matterTables = { 1: cases, 2: projects, 3: clients }
export const tableNames = { 1: 'cases', 2: 'projects', 3: 'clients' }

/** The case's number in the app. It exists before the court or the firm gives a number. */
export const internalCaseNumber = ({ id, created_at }: Case) => `AJ-${created_at.slice(0, 4)}-${String(id).padStart(4, '0')}`

export const matterByCode = (type: MatterType, code: string) =>
  (matterTables[type] as Table<Matter> | undefined)?.find({ [matterKinds[type].codeField]: code })

/** Name, code and kind of a matter; undefined once it is deleted. */
export function matterLabel(type: MatterType, id: number) {
  const { word, nameField, codeField } = matterKinds[type]
  const text = `SELECT ${nameField} AS name, ${codeField} AS code FROM ${tableNames[type]} WHERE id = ?`
  const matter = queryRow<{ name: string; code: string }>(text, [id])
  return matter && { ...matter, word }
}
