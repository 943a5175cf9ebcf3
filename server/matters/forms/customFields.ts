import { type Org, wholeOrgIds } from '../../organisation/orgs.ts'
import { defineTable } from '../../storage/db.ts'
import type { MatterType } from '../matters.ts'

/** A field that an organisation has defined for its matters. */
export interface CustomField {
  id: number
  org_id: number
  type: MatterType
  field_name: string
  field_type: 'TEXT' | 'SELECT' | 'MULTI_SELECT' | 'DATETIME' | 'IMAGE'
  placeholder: string
  /** Values to choose from, joined by commas. */
  default_value: string
  tag: string
}
export const customFields = defineTable<CustomField>(
  'custom_fields',
  { org_id: 'integer', type: 'integer', field_name: 'text', field_type: 'text', placeholder: 'text', default_value: 'text', tag: 'text' },
  ['org_id, type'],
)

/** The definitions for a kind of matter, as forms take them. */
export const definitionsFor = (type: MatterType, org: Org) =>
  customFields.all({ org_id: wholeOrgIds(org)[0], type }).map((field) => ({
    ...field,
    list:
      field.field_type === 'SELECT' || field.field_type === 'MULTI_SELECT' ? field.default_value.split(',').map((name) => ({ name })) : [],
  }))

export const tagsFor = (type: MatterType, org: Org) => [
  ...new Set(definitionsFor(type, org).flatMap(({ tag }) => tag.split(',').filter(Boolean))),
]
