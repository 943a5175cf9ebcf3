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
  pr_code?: string
  pr_name?: string
  pr_type_text?: string
  pr_status_text?: string
  start_time_text?: string
  host_text?: string
}

export interface LinkedKind {
  /** The kind of the linked matters. */
  type: MatterType
  /** The field of the linked matter that names its owner. */
  ownerField: 'link_pr' | 'cl_id'
  /** The right to link and to unlink. */
  right: string
  list: (query: Record<string, unknown>) => Promise<Envelope<ListPage<LinkedRow>>>
  save: (fields: Record<string, unknown>, id: number) => Promise<Envelope<unknown>>
  factsOf: (row: LinkedRow) => [name: string, value: unknown][]
}

const caseFacts: LinkedKind['factsOf'] = ({ unit_name, anhao, kt_date, trail_text, suc_amount }) => [
  ['法院', unit_name],
  ['案号', anhao],
  ['开庭日期', kt_date || '-'],
  ['审理结果', trail_text],
  ['胜诉金额', suc_amount],
]
const caseKind = { type: 1, save: api.case1.save, factsOf: caseFacts } as const

const projectFacts: LinkedKind['factsOf'] = ({ pr_type_text, pr_status_text, start_time_text, host_text }) => [
  ['项目类型', pr_type_text],
  ['项目状态', pr_status_text],
  ['起始时间', start_time_text],
  ['主办', host_text],
]

export const linkedKinds = {
  casesOfProject: { ...caseKind, ownerField: 'link_pr', right: 'setProjectLinksCase', list: api.project.getProjectsLawcase },
  casesOfClient: { ...caseKind, ownerField: 'cl_id', right: 'setClientLinksCase', list: api.client.getClientsLawcase },
  projectsOfClient: {
    type: 2,
    ownerField: 'cl_id',
    right: 'setClientLinksProject',
    list: api.client.getClientsProject,
    save: api.project.save,
    factsOf: projectFacts,
  },
} satisfies Record<string, LinkedKind>
