import type { Period } from '@/domain/time/periods'

/** 1 the user's own data, 2 that of the whole organisation. */
export type Scope = 1 | 2
export interface Filter {
  active_type_number: Scope
  active_day_number: Period
}

const KEY = 'work_search_data'
const tabs = ['rc', 'dkt', 'sxtz', 'bqxf', 'cwxx', 'ywxx']

/** The choice of the last time. The period belongs to the schedule alone, the scope to all tabs. */
export function readFilter(): Filter {
  try {
    const { active_type_number, active_day_number } = JSON.parse(localStorage.getItem(KEY) ?? '{}').rc ?? {}
    return {
      active_type_number: active_type_number === 2 ? 2 : 1,
      active_day_number: [1, 2, 3].includes(active_day_number) ? active_day_number : 2,
    }
  } catch {
    return { active_type_number: 1, active_day_number: 2 }
  }
}

export function saveFilter({ active_type_number, active_day_number }: Filter) {
  const record = Object.fromEntries(tabs.map((tab) => [tab, { active_type_number, ...(tab === 'rc' && { active_day_number }) }]))
  localStorage.setItem(KEY, JSON.stringify(record))
}
