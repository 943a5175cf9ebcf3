import type { courtOfCaseNumber } from './courts'
import { appliesTo, type Field } from './fields/fields'

export interface ProcedureField extends Field {
  /** The name of its value in a record. */
  field: string
  process_codes: string
  type_id: unknown
  description?: string | null
  /** The choices again, as a JSON text. */
  field_options?: string | null
}

/** All procedures with what is recorded of each, as the server defines them. */
export interface ProcedureMap {
  type_process: { process_code: string; process_name: string; type_id: unknown; index?: number }[]
  fields_map: ProcedureField[]
}

export interface Procedure {
  code: string
  name: string
  fields: ProcedureField[]
}

/** A procedure of a case while it is filled in. */
export interface ProcedureSection extends Procedure {
  values: Record<string, string | number>
  /** The texts that are shown for the values of choices and areas. */
  texts: Record<string, string>
}

/** The procedures that a case of this kind can go through. */
export function proceduresFor({ type_process, fields_map }: ProcedureMap, type: number): Procedure[] {
  const fields = fields_map.filter(({ type_id }) => appliesTo(type_id, type))
  return type_process
    .filter(({ type_id }) => appliesTo(type_id, type))
    .map(({ process_code: code, process_name: name }) => ({
      code,
      name,
      fields: fields.filter(({ process_codes }) => process_codes === code),
    }))
}

/** The section of a stored procedure. Texts for choices and areas stand under `<field>_text`. */
export function toProcedureSection(procedure: Procedure, storedProcedure: object): ProcedureSection {
  const storedValues = storedProcedure as Record<string, string | number | null | undefined>
  return {
    ...procedure,
    values: Object.fromEntries(procedure.fields.map(({ field }) => [field, storedValues[field] ?? ''])),
    texts: Object.fromEntries(procedure.fields.map(({ field }) => [field, String(storedValues[`${field}_text`] ?? '')])),
  }
}

/** A section for each chosen procedure, in the order of the choice. Sections that exist already keep their values. */
export const sectionsFor = (codes: string[], procedures: Procedure[], previousSections: ProcedureSection[]): ProcedureSection[] =>
  codes.flatMap((requestedCode) => {
    const existingSection = previousSections.find(({ code }) => code === requestedCode)
    const procedure = procedures.find(({ code }) => code === requestedCode)
    return existingSection ?? (procedure ? { ...procedure, values: {}, texts: {} } : [])
  })

const typesFilledByHand = new Set(['SELECT', 'DATETIME', 'TIMESTAMP', 'AREA', 'TEXT', 'LAW_ORG'])
/** The fields that are filled in by hand; the others keep what they have. */
export const fieldsFilledByHand = ({ fields }: Procedure) => fields.filter(({ field_type }) => typesFilledByHand.has(field_type))

/** The procedures as a request sends them: with all fields, even empty ones. */
export const procedureData = (sections: ProcedureSection[]) =>
  sections.map(({ code, fields, values }) => ({
    process_code: code,
    ...Object.fromEntries(fields.map(({ field }) => [field, values[field] ?? ''])),
  }))

export function fillInCourt({ values, texts }: ProcedureSection, { cname, regions }: NonNullable<ReturnType<typeof courtOfCaseNumber>>) {
  Object.assign(values, { unit_type: 1, unit_name: cname, unit_area: regions.map(({ id }) => id).join() })
  Object.assign(texts, { unit_type: '法院', unit_area: regions.map(({ shortName }) => shortName).join('-') })
}

interface ProcedureOrigin {
  /** 1: the firm was asked for the procedure. */
  from_audit?: number
  status?: number
}
/** The case's base data and schedule items offer nothing more for such a procedure, even after it has passed. */
export const isRequestedProcedure = ({ from_audit }: ProcedureOrigin) => from_audit === 1
/** A procedure whose request the firm has not passed yet, or has refused; it cannot be changed. */
export const isUndecidedProcedure = (procedure: ProcedureOrigin) => isRequestedProcedure(procedure) && procedure.status !== 2

// From `unit_type` of a procedure to the number of the same kind in the list of authorities.
const authorityKinds: Record<string, number> = { 1: 1, 2: 2, 3: 3, 4: 12, 6: 5 }

/** The query for the names of authorities in a procedure's area; undefined without an area. */
export function toAuthorityQuery({ fields, values }: ProcedureSection) {
  const area = fields.find(({ field_type }) => field_type === 'AREA')
  const [province_id, city_id = ''] = String((area && values[area.field]) || '').split(',')
  if (!province_id) return undefined
  const hasKind = fields.some(({ field }) => field === 'unit_type')
  return { category: hasKind ? (authorityKinds[String(values.unit_type)] ?? 1) : '', province_id, city_id, keyword: '' }
}

const MAX_TITLE_LENGTH = 30
/** The title of a hearing in the schedule. */
export const hearingTitle = (case_name: string) => (case_name ? `开庭-${case_name}`.slice(0, MAX_TITLE_LENGTH) : '开庭')
