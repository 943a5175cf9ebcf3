import { appliesTo } from '../fields/fields'
import type { ProcedureMap } from '../procedures'
import type { Undertaker } from './undertakers'

/** A procedure of a case as the server keeps it; the values of its fields stand beside its own. */
export interface StoredProcedure {
  id: number
  process_code: string
  process_text: string
  /** 1: it was added by a request to the firm. */
  from_audit?: number
  status?: number
  status_text?: string
  /** The user collaborates from outside and has written this record: they may change and delete it. */
  is_own?: boolean
  file_list?: { file_id: number; file_name: string; ext: string; save_path: string }[] | null
  [field: string]: unknown
}

/** The procedures of a case and the people who handle them, as the server sends them. */
export interface CaseProcedures {
  process: StoredProcedure[]
  judge: Undertaker[]
}

/** The fields of these types have a readable text under `<field>_text`. */
const typesWithText = new Set(['AREA', 'SELECT'])

/** The procedures of a case in the order in which cases go through them, each with its own facts and people. */
export function procedureCards({ process, judge }: CaseProcedures, { type_process, fields_map }: ProcedureMap, type: number) {
  const positionOf = ({ process_code }: StoredProcedure) => {
    const at = type_process.find((it) => it.process_code === process_code)?.index
    return at ?? Number.MAX_SAFE_INTEGER
  }
  const fieldsOf = (code: string) =>
    // The card lists files separately.
    fields_map.filter((it) => it.process_codes === code && appliesTo(it.type_id, type) && it.field_type !== 'FILE')
  return [...process]
    .sort((a, b) => positionOf(a) - positionOf(b))
    .map((procedure) => ({
      ...procedure,
      files: procedure.file_list ?? [],
      facts: fieldsOf(procedure.process_code).map(({ field, field_name, field_type }) => ({
        name: field_name,
        value: (procedure[typesWithText.has(field_type) ? `${field}_text` : field] ?? '') as string,
      })),
      undertakers: judge.filter(({ related_process_id }) => related_process_id === procedure.id),
    }))
}
