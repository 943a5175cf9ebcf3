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

interface Described {
  /** The key under which the value travels. */
  field: string
  title: string
}
/** One part of the panel behind "筛选". */
export type FilterSection = Described &
  (
    | { kind: 'text'; placeholder?: string }
    | {
        kind: 'one'
        options: FilterOption[]
        /** A tap on the chosen one empties the choice. */
        clears?: boolean
        compact?: boolean
      }
    | {
        kind: 'several'
        options: FilterOption[]
        /** The server's own options: two rows of them stay in sight, and long names are cut until they are chosen. */
        compact?: boolean
      }
    | { kind: 'organisations' | 'people' }
    /** A rule along which the firm decides. */
    | { kind: 'rule'; clears?: boolean }
    | {
        kind: 'person'
        /** Needed to choose anybody. */
        right?: string
        /** Nine stay in sight until the user asks for all. */
        folded?: boolean
      }
    | {
        kind: 'days' | 'amounts' | 'numbers'
        /** One end is enough for the range to count. */
        oneEnd?: boolean
        /** Travels as an empty text while it does not count. */
        always?: boolean
        /** What stands in the empty fields of days. */
        hints?: [start: string, end: string]
      }
  )

/** A menu above the list. It shows what is in force, and applies at once. */
export interface FilterMenu extends Described {
  options: FilterOption[]
  /** The option in force stays when it is chosen again, as one of them stands for all. Else it is cleared. */
  stays?: boolean
  /** Shows what is in force and offers nothing else. */
  disabled?: boolean
  /** Options that this menu does not offer, but that can be in force: a value chosen in another tab is kept. */
  brought?: FilterOption[]
  /** What a choice in it empties. */
  empties?: string[]
}

const isRange = (value: FilterValue): value is Range => typeof value === 'object' && !Array.isArray(value)

const emptyOf = ({ kind }: FilterSection): FilterValue =>
  kind === 'days' || kind === 'amounts' || kind === 'numbers'
    ? { start: '', end: '' }
    : kind === 'several' || kind === 'organisations' || kind === 'people'
      ? []
      : ''

/** A filter in which nothing is sought but the given values. */
export const filterOf = (menus: FilterMenu[], panel: FilterSection[], values: Filter): Filter => ({
  ...Object.fromEntries(menus.map(({ field }) => [field, ''])),
  ...Object.fromEntries(panel.map((section) => [section.field, emptyOf(section)])),
  ...values,
})

const isEmpty = (value: FilterValue) => !(isRange(value) ? value.start || value.end : value.length)

/** Whether the panel leaves out rows that the list showed when it opened. What a menu holds is told by the menu itself. */
export const isNarrowed = (filter: Filter, menus: FilterMenu[], panel: FilterSection[], start: Filter): boolean =>
  panel.some(({ field }) => {
    const value = filter[field]
    const isTold = menus.some((menu) => menu.field === field)
    return value !== undefined && !isTold && !isEmpty(value) && String(value) !== String(start[field] ?? '')
  })

export const chosenInMenu = ({ stays }: FilterMenu, former: FilterValue | undefined, value: string) =>
  former === value && !stays ? '' : value

/** Several choices in the order in which they are offered. */
function joined(chosen: string[], section?: FilterSection) {
  const options = section?.kind === 'several' ? section.options : []
  const place = (value: string) => options.findIndex((option) => option.value === value)
  return [...chosen].sort((a, b) => place(a) - place(b)).join()
}

/** The filter as it travels: several choices joined by commas, ranges as JSON texts where enough of them is set. */
export function filterQuery(filter: Filter, panel: FilterSection[]): Record<string, string> {
  const entries = Object.entries(filter).flatMap(([field, value]): [string, string][] => {
    const section = panel.find((it) => it.field === field)
    if (!isRange(value)) return [[field, Array.isArray(value) ? joined(value, section) : value]]
    const { start, end } = value
    const { oneEnd, always } = (section ?? {}) as { oneEnd?: boolean; always?: boolean }
    if (oneEnd ? start || end : start && end) return [[field, JSON.stringify({ start, end })]]
    return always ? [[field, '']] : []
  })
  return Object.fromEntries(entries)
}
