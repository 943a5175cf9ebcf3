import { api, type Envelope, type ListPage } from '@/api'
import type { MatterType } from '@/domain/matters/matters'

/** A matter that belongs to another one. */
export interface LinkedRow {
  id: number
  case_code?: string
  case_name?: string
  unit_name?: string
  anhao?: string
  kt_date?: string
  trail_text?: string
  suc_amount?: string | number
}

export interface LinkedKind {
  /** What is linked. */
  type: MatterType
  /** The field of the linked matter that names its owner. */
  field: 'link_pr' | 'cl_id'
  /** Links and unlinks. */
  right: string
  list: (query: Record<string, unknown>) => Promise<Envelope<ListPage<LinkedRow>>>
  save: (fields: Record<string, unknown>, id: number) => Promise<Envelope<unknown>>
  facts: (row: LinkedRow) => [name: string, value: unknown][]
}

const caseFacts: LinkedKind['facts'] = ({ unit_name, anhao, kt_date, trail_text, suc_amount }) => [
  ['法院', unit_name],
  ['案号', anhao],
  ['开庭日期', kt_date || '-'],
  ['审理结果', trail_text],
  ['胜诉金额', suc_amount],
]
const cases = { type: 1, save: api.case1.save, facts: caseFacts } as const

export const linkedKinds = {
  casesOfProject: { ...cases, field: 'link_pr', right: 'setProjectLinksCase', list: api.project.getProjectsLawcase },
  casesOfClient: { ...cases, field: 'cl_id', right: 'setClientLinksCase', list: api.client.getClientsLawcase },
} satisfies Record<string, LinkedKind>
