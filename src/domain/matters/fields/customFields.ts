import { hink_fn } from '../../../utils/index'
import type { Field } from './fields'

type Id = string | number

/** A field that an organisation adds to its cases, projects or clients. Its value is a text, kept under the field's id. */
export interface CustomField {
  id: Id
  field_name: string
  /** "TEXT", "SELECT", "MULTI_SELECT", "DATETIME" or "IMAGE". */
  field_type: string
  placeholder?: string | null
  /** Joined by commas: the choices of a text, the options of a multiple choice. */
  default_value?: string | null
  list?: { name: string }[] | null
  /** Joined by commas. */
  tag?: string | null
}

export type CustomValues = Record<Id, string>

const splitEntries = (joined?: string | null) => (joined ? joined.split(',') : [])
const optionsOf = (names: string[]) => names.map((name) => ({ value: name, label: name }))
const namesOf = (list: CustomField['list']) => (list ?? []).map(({ name }) => name)

/** The custom values in a matter's record, with an empty text for each field without a value. */
export const customValues = (definitions: CustomField[], record: Record<string, unknown>): CustomValues =>
  Object.fromEntries(definitions.map(({ id }) => [id, String(record[id] ?? '')]))

/** The custom values in a matter's record with each multiple choice as a list, which a form can merge with a colleague's choices. */
export const customValueLists = (definitions: CustomField[], record: Record<string, unknown>) => {
  const values = customValues(definitions, record)
  return Object.fromEntries(
    definitions.map(({ id, field_type }) => [id, field_type === 'MULTI_SELECT' ? splitEntries(values[id]) : values[id]]),
  )
}

/** A form's changes with the lists of `customValueLists` as texts again. */
export const joinCustomValues = ({ custom_fields, ...others }: Record<string, unknown>): Record<string, unknown> =>
  custom_fields
    ? { ...others, custom_fields: Object.fromEntries(Object.entries(custom_fields).map(([id, value]) => [id, String(value)])) }
    : others

/** The fields that a matter with these tags shows. */
export const visibleCustomFields = (definitions: CustomField[], tags: string[] | null | undefined) =>
  definitions.filter((field) => hink_fn(tags ?? [], field))

/** A field as the edit pages offer it. */
export function toEditField({ field_name, field_type, placeholder, default_value, list }: CustomField): Field {
  const defaultEntries = splitEntries(default_value)
  if (field_type === 'TEXT') return { field_name, field_type, placeholder, suggestions: defaultEntries }
  return { field_name, field_type, option: optionsOf(field_type === 'MULTI_SELECT' ? defaultEntries : namesOf(list)) }
}

/** A new case takes no pictures yet. */
const newCaseFieldTypes = new Set(['TEXT', 'SELECT', 'MULTI_SELECT', 'DATETIME'])
export const isForNewCase = ({ field_type }: CustomField) => newCaseFieldTypes.has(field_type)

/** A field as the page for a new case offers it. */
export const toNewCaseField = ({ field_name, field_type, list }: CustomField): Field => ({
  field_name,
  field_type,
  option: optionsOf(namesOf(list)),
})
