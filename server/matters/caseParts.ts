import { table } from '../db.ts'
import { onMatters } from './door.ts'

/** A party of a case. */
export interface Party {
  id: number
  cid: number
  /** 1 a person, 2 a unit. */
  dsr_type: number
  /** 1 on our client's side, 2 not. */
  type: number
  name: string
  c_type: number
  card_num: string
  phone: string
  address: string
  legal_man: string
  mark: string
  sex: number | null
  nation: string
}
export const parties = table<Party>(
  'parties',
  {
    cid: 'integer',
    dsr_type: 'integer',
    type: 'integer',
    name: 'text',
    c_type: 'integer',
    card_num: 'text',
    phone: 'text',
    address: 'text',
    legal_man: 'text',
    mark: 'text',
    sex: 'integer',
    nation: 'text',
  },
  ['cid', 'name'],
)
onMatters(parties, 1, 'cid')

/** A procedure that a case goes through, with what is recorded of it. */
export interface CaseProcess {
  id: number
  cid: number
  process_code: string
  process_text: string
  data: Record<string, unknown>
  created_at: string
}
export const caseProcesses = table<CaseProcess>(
  'case_processes',
  { cid: 'integer', process_code: 'text', process_text: 'text', data: 'json', created_at: 'text' },
  ['cid'],
)
onMatters(caseProcesses, 1, 'cid')
