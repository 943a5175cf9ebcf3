import type { MatterType } from '../matters/matters'

/** An entry of the organisation's log. */
export interface OrgLogEntry {
  /** "YYYY-MM-DD HH:mm:ss" */
  time: string
  user_name: string
  /** Without an id the deed concerns the organisation itself. */
  action: { id?: number | string; name: string; detail?: string }
  linkinfo?: { type: MatterType | 0; name: string; code: string; id: number }
}

export interface OrgLogDay {
  day: string
  entries: OrgLogEntry[]
}

/** By day, in the order in which the days first occur. */
export function groupByDay(entries: OrgLogEntry[]): OrgLogDay[] {
  const days = new Map<string, OrgLogEntry[]>()
  for (const entry of entries) {
    const day = entry.time.slice(0, 10)
    days.set(day, [...(days.get(day) ?? []), entry])
  }
  return [...days].map(([day, entries]) => ({ day, entries }))
}
