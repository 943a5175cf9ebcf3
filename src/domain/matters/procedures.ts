import type { courtOfCaseNumber } from './courts'
import { appliesTo, type Field } from './fields'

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
  type_process: { process_code: string; process_name: string; type_id: unknown }[]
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
  /** What is shown for the values of choices and areas. */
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

/** A section for each chosen procedure, in the order in which they were chosen. Those that were there keep their values. */
export const sectionsFor = (codes: string[], offered: Procedure[], former: ProcedureSection[]): ProcedureSection[] =>
  codes.flatMap((wanted) => {
    const known = former.find(({ code }) => code === wanted)
    const procedure = offered.find(({ code }) => code === wanted)
    return known ?? (procedure ? { ...procedure, values: {}, texts: {} } : [])
  })

const typed = new Set(['SELECT', 'DATETIME', 'TIMESTAMP', 'AREA', 'TEXT', 'LAW_ORG'])
/** The fields that are filled in by hand; the others keep what they have. */
export const typedFields = ({ fields }: Procedure) => fields.filter(({ field_type }) => typed.has(field_type))

/** What a request says of the procedures: every field, filled in or not. */
export const procedureData = (sections: ProcedureSection[]) =>
  sections.map(({ code, fields, values }) => ({
    process_code: code,
    ...Object.fromEntries(fields.map(({ field }) => [field, values[field] ?? ''])),
  }))

export function enterCourt({ values, texts }: ProcedureSection, { cname, regions }: NonNullable<ReturnType<typeof courtOfCaseNumber>>) {
  Object.assign(values, { unit_type: 1, unit_name: cname, unit_area: regions.map(({ id }) => id).join() })
  Object.assign(texts, { unit_type: '法院', unit_area: regions.map(({ shortName }) => shortName).join('-') })
}
