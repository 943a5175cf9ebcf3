import type { FilterSection, Range } from '../../lists/filter'

/** One view of a matter list, as the server defines it: what can be searched for in it, and the orders it comes in. */
export interface FilterView {
  id: number | string
  name: string
  is_default?: boolean | 0 | 1
  searchFields: SearchField[]
  orderList: Order[]
}

export interface SearchField {
  /** The key of the value in the request. */
  field_name: string
  field_name_text: string
  /** "TEXT", "SELECT", "MULTI_SELECT", "DATERANGE" or "NUMBER". */
  field_type: string
  /** The default; several choices are joined by commas. */
  value?: string | number | null
  options?: { name: string; value: string | number }[]
  show?: boolean | 0 | 1
}

export interface Order {
  name: string
  value: string
  checked?: boolean | 0 | 1
}

/** The values of the filter panel: the keyword, then one value for each field in the view's order. */
export type SearchForm = { keyword: string } & Record<string, string | string[] | Range>

/** The query of a matter list, sent as the JSON text `sdata`. */
export interface FilterQuery {
  filter_id?: number | string
  orderBy?: string
  orderDesc?: boolean
  keyword?: string
  [field: string]: string | number | boolean | undefined
}

/** The last of several marked entries counts. */
const findLastMarked = <T>(entries: T[], isMarked: (entry: T) => unknown) => entries.filter(isMarked).at(-1)

export const defaultView = (views: FilterView[]) => findLastMarked(views, (view) => view.is_default) ?? views[0]
export const defaultOrder = ({ orderList }: FilterView) => findLastMarked(orderList, (order) => order.checked)
export const visibleSearchFields = ({ searchFields }: FilterView) => searchFields.filter(({ show }) => show)

function initialValue({ field_type, value }: SearchField) {
  if (field_type === 'DATERANGE' || field_type === 'NUMBER') return { start: '', end: '' }
  if (field_type === 'MULTI_SELECT')
    return String(value ?? '')
      .split(',')
      .filter(Boolean)
  return value ? String(value) : ''
}

export const initialSearchForm = (fields: SearchField[], keyword = ''): SearchForm => ({
  keyword,
  ...Object.fromEntries(fields.map((field) => [field.field_name, initialValue(field)])),
})
/** Like `initialSearchForm`, but without the defaults. */
export const emptySearchForm = (fields: SearchField[]) => initialSearchForm(fields.map((field) => ({ ...field, value: '' })))

/** The sections of the filter panel: the keyword, then the view's fields. */
export const filterSections = (fields: SearchField[], hint: string): FilterSection[] => [
  { kind: 'text', field: 'keyword', title: '关键词', placeholder: hint },
  ...fields.flatMap(({ field_name, field_name_text, field_type, options = [] }): FilterSection[] => {
    const kind = sectionKinds[field_type]
    const sectionOptions = options.map(({ name, value }) => ({ label: name, value: String(value) }))
    return kind ? [{ kind, field: field_name, title: field_name_text, options: sectionOptions, compact: true } as FilterSection] : []
  }),
]
const sectionKinds: Record<string, FilterSection['kind']> = {
  TEXT: 'text',
  SELECT: 'one',
  MULTI_SELECT: 'several',
  DATERANGE: 'days',
  NUMBER: 'numbers',
}

/** A range whose end is not above its start finds nothing. One open end is fine. */
export const isBackwardRange = ({ start, end }: Range) => Boolean(start && end) && Number(end) <= Number(start)

function toQueryText(value: string | string[] | Range): string {
  if (typeof value === 'string') return value
  if (Array.isArray(value)) return value.join()
  return value.start || value.end ? JSON.stringify({ start: value.start, end: value.end }) : ''
}

/** Empty texts are left out; an empty list or range is sent as an empty text. */
export function matterFilterQuery(filter_id: number | string, orderBy: string, orderDesc: boolean, form: SearchForm): FilterQuery {
  const filledValues = Object.entries(form).filter(([, value]) => value !== '')
  return { filter_id, orderBy, orderDesc, ...Object.fromEntries(filledValues.map(([name, value]) => [name, toQueryText(value)])) }
}

/** Whether the query has a value that differs from the view's defaults. */
export function hasSearchValues({ filter_id, orderBy, orderDesc, ...searchValues }: FilterQuery, view?: FilterView) {
  const defaultQuery = matterFilterQuery('', '', true, initialSearchForm(view ? visibleSearchFields(view) : []))
  return Object.entries(searchValues).some(([name, value]) => value && value !== defaultQuery[name])
}
