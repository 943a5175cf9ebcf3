import type { ApprovalStatus } from '../../src/domain/approvals/caseGates.ts'
import type { StoredParty } from '../../src/domain/matters/parties.ts'
import { defineTable } from '../storage/db.ts'
import { registerMatterRecords } from './access/door.ts'

export interface Party extends Omit<StoredParty, 'c_type_text'> {
  cid: number
}
/** The same for the parties of a case and of a filing. */
export const partyColumns = {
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
} as const
export const parties = defineTable<Party>('parties', partyColumns, ['cid', 'name'])

/** A procedure that a case goes through, with what is recorded of it. */
export interface CaseProcedure {
  id: number
  cid: number
  /** Who wrote it down. */
  user_id: number
  process_code: string
  process_text: string
  data: Record<string, unknown>
  /** Its attachments: documents of the case, or files of the request. */
  file_ids: number[]
  /** 1: added by a request to the firm. It counts once the request has passed. */
  from_audit: number
  /** Status of the request. */
  status: ApprovalStatus
  /** The request to the firm; 0 for none. */
  request_id: number
  created_at: string
}
export const caseProcedures = defineTable<CaseProcedure>(
  'case_processes',
  {
    cid: 'integer',
    user_id: 'integer',
    process_code: 'text',
    process_text: 'text',
    data: 'json',
    file_ids: 'json',
    from_audit: 'integer',
    status: 'integer',
    request_id: 'integer',
    created_at: 'text',
  },
  ['cid', 'request_id', "json_extract(data, '$.trial_time')"],
)
export const procedureOf = registerMatterRecords(caseProcedures, 1, 'cid')
/** SQL condition that leaves out procedures whose request is not decided yet or was refused. */
export const IS_EFFECTIVE = '(from_audit IS NOT 1 OR status = 2)'
