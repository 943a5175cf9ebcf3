import { api } from '@/api'
import type { FilterMenu, FilterSection } from '@/domain/lists/filter'

interface Row {
  id: number
  degree: number
  related_worker?: string | null
}
export interface CaseRow extends Row {
  case_code: string
  case_name: string
  type_text?: string | null
  process_text?: string | null
  anyou?: string | null
  anhao?: string | null
}
export interface ProjectRow extends Row {
  pr_code: string
  pr_name: string
  pr_type_text?: string | null
  start_time_text?: string | null
}
export type PortalRow = CaseRow & ProjectRow

interface PortalKind {
  title: string
  page: string
  list: typeof api.case1.list
  status: FilterMenu
  /** The text fields of the filter. */
  inputs: FilterSection[]
  /** The filter of the first request. */
  blank: Record<string, string>
  tags: (row: PortalRow) => (string | null | undefined)[]
  fact: (row: PortalRow) => [name: string, text: string | null | undefined]
}

const typed = (field: string, title: string): FilterSection => ({ field, title, kind: 'text', placeholder: `请输入${title}` })
const keyword = typed('keyword', '关键字')
const options = (...labels: string[]) => labels.map((label, at) => ({ value: String(at + 1), label }))

/** The lists of cases and projects for clients of the firm. */
export const portalKinds: Record<1 | 2, PortalKind> = {
  1: {
    title: '我的案件',
    page: 'packageOther/clientCase/index',
    list: api.case1.list,
    status: { field: 'g_status', title: '案件状态', options: options('在办', '结案', '归档') },
    inputs: [typed('court_name', '受理单位'), typed('anhao', '案号'), typed('process_text', '案件程序'), keyword],
    blank: { court_name: '', anyou: '', process_text: '', g_status: '', keyword: '' },
    tags: ({ type_text, process_text, anyou }) => [type_text?.slice(0, 2), process_text, anyou],
    fact: ({ anhao }) => ['案号', anhao],
  },
  2: {
    title: '我的项目',
    page: 'packageOther/clientProject/index',
    list: api.project.list,
    status: { field: 'pr_status', title: '项目状态', options: options('进行中', '已结束') },
    inputs: [keyword],
    blank: { pr_status: '', keyword: '' },
    tags: ({ pr_type_text }) => [pr_type_text],
    fact: ({ start_time_text }) => ['开始时间', start_time_text],
  },
}
