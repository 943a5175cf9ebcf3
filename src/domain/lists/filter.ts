/** The ends of a range of days or numbers as texts; empty where it is open. */
export interface Range {
  start: string
  end: string
}
export type FilterValue = string | string[] | Range
export type Filter = Record<string, FilterValue>

export interface FilterOption {
  value: string
  label: string
}

interface FilterField {
  /** The key of the value in the request. */
  field: string
  title: string
}
/** One part of the panel behind "筛选". */
export type FilterSection = FilterField &
  (
    | { kind: 'text'; placeholder?: string }
    | {
        kind: 'one'
        options: FilterOption[]
        /** A tap on the chosen option clears it. */
        clears?: boolean
        compact?: boolean
      }
    | {
        kind: 'several'
        options: FilterOption[]
        /** For options that the server sends: only two rows show at first, and long names are cut until chosen. */
        compact?: boolean
      }
    | { kind: 'organisations' | 'people' }
    /** An approval rule of the firm. */
    | { kind: 'rule'; clears?: boolean }
    | {
        kind: 'person'
        /** The right without which the user cannot choose a person. */
        right?: string
        /** Only nine people show until the user asks for all. */
        isFolded?: boolean
      }
    | {
        kind: 'days' | 'amounts' | 'numbers'
        /** A range with only one end is sent too. */
        allowsOneEnd?: boolean
        /** An incomplete range is sent as an empty text, not left out. */
        sendsEmptyRange?: boolean
        /** The placeholders of the two days. */
        hints?: [start: string, end: string]
      }
  )

/** A menu above the list. It shows what is in force, and applies at once. */
export interface FilterMenu extends FilterField {
  options: FilterOption[]
  /** The first option stands for all: a tap on the current option keeps it. Otherwise such a tap clears the choice. */
  hasAllOption?: boolean
  /** Shows the value in force and offers no other. */
  disabled?: boolean
  /** Options that this menu does not offer, but that can be in force: a value chosen in another tab is kept. */
  extraOptions?: FilterOption[]
  /** The fields that a choice in this menu clears. */
  clearedFields?: string[]
}

const isRange = (value: FilterValue): value is Range => typeof value === 'object' && !Array.isArray(value)

const emptyValueOf = ({ kind }: FilterSection): FilterValue =>
  kind === 'days' || kind === 'amounts' || kind === 'numbers'
    ? { start: '', end: '' }
    : kind === 'several' || kind === 'organisations' || kind === 'people'
      ? []
      : ''

/** An empty filter with the given values. */
export const createFilter = (menus: FilterMenu[], panel: FilterSection[], values: Filter): Filter => ({
  ...Object.fromEntries(menus.map(({ field }) => [field, ''])),
  ...Object.fromEntries(panel.map((section) => [section.field, emptyValueOf(section)])),
  ...values,
})

const isEmpty = (value: FilterValue) => !(isRange(value) ? value.start || value.end : value.length)

/**
 * Whether the panel holds values that `start` does not. Words always count: they may come from another tab. Fields with a menu do not: the
 * menu shows their value.
 */
export const isNarrowed = (filter: Filter, menus: FilterMenu[], panel: FilterSection[], start: Filter): boolean =>
  panel.some(({ field, kind }) => {
    const value = filter[field]
    const isInMenu = menus.some((menu) => menu.field === field)
    const isPreset = kind !== 'text' && String(value) === String(start[field] ?? '')
    return value !== undefined && !isInMenu && !isEmpty(value) && !isPreset
  })

export const nextMenuValue = ({ hasAllOption }: FilterMenu, previousValue: FilterValue | undefined, value: string) =>
  previousValue === value && !hasAllOption ? '' : value

/** Several choices in the order in which they are offered. */
function joinInOrder(selectedValues: string[], section?: FilterSection) {
  const options = section?.kind === 'several' ? section.options : []
  const positionOf = (value: string) => options.findIndex((option) => option.value === value)
  return [...selectedValues].sort((a, b) => positionOf(a) - positionOf(b)).join()
}

/** The filter as request parameters: lists joined by commas, ranges as JSON texts if enough of them is set. */
export function filterQuery(filter: Filter, panel: FilterSection[]): Record<string, string> {
  const entries = Object.entries(filter).flatMap(([field, value]): [string, string][] => {
    const section = panel.find((it) => it.field === field)
    if (!isRange(value)) return [[field, Array.isArray(value) ? joinInOrder(value, section) : value]]
    const { start, end } = value
    const { allowsOneEnd, sendsEmptyRange } = (section ?? {}) as { allowsOneEnd?: boolean; sendsEmptyRange?: boolean }
    if (allowsOneEnd ? start || end : start && end) return [[field, JSON.stringify({ start, end })]]
    return sendsEmptyRange ? [[field, '']] : []
  })
  return Object.fromEntries(entries)
}
