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
  fetchPage: typeof api.case1.list
  statusMenu: FilterMenu
  /** The text fields of the filter. */
  textSections: FilterSection[]
  /** The filter of the first request. */
  initialFilter: Record<string, string>
  tagsOf: (row: PortalRow) => (string | null | undefined)[]
  factOf: (row: PortalRow) => [name: string, text: string | null | undefined]
}

const textSection = (field: string, title: string): FilterSection => ({ field, title, kind: 'text', placeholder: `请输入${title}` })
const keyword = textSection('keyword', '关键字')
const toOptions = (...labels: string[]) => labels.map((label, at) => ({ value: String(at + 1), label }))

/** The lists of cases and projects for clients of the firm. */
export const portalKinds: Record<1 | 2, PortalKind> = {
  1: {
    title: '我的案件',
    page: 'packageOther/clientCase/index',
    fetchPage: api.case1.list,
    statusMenu: { field: 'g_status', title: '案件状态', options: toOptions('在办', '结案', '归档') },
    textSections: [textSection('court_name', '受理单位'), textSection('anhao', '案号'), textSection('process_text', '案件程序'), keyword],
    initialFilter: { court_name: '', anyou: '', process_text: '', g_status: '', keyword: '' },
    tagsOf: ({ type_text, process_text, anyou }) => [type_text?.slice(0, 2), process_text, anyou],
    factOf: ({ anhao }) => ['案号', anhao],
  },
  2: {
    title: '我的项目',
    page: 'packageOther/clientProject/index',
    fetchPage: api.project.list,
    statusMenu: { field: 'pr_status', title: '项目状态', options: toOptions('进行中', '已结束') },
    textSections: [keyword],
    initialFilter: { pr_status: '', keyword: '' },
    tagsOf: ({ pr_type_text }) => [pr_type_text],
    factOf: ({ start_time_text }) => ['开始时间', start_time_text],
  },
}
