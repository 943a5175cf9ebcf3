import type { MatterType } from '../matters/matters'

/** An entry of the organisation's log. */
export interface Deed {
  /** "YYYY-MM-DD HH:mm:ss" */
  time: string
  user_name: string
  /** Without an id the deed concerns the organisation itself. */
  action: { id?: number | string; name: string; detail?: string }
  linkinfo?: { type: MatterType | 0; name: string; code: string; id: number }
}

export interface Day {
  day: string
  deeds: Deed[]
}

/** By day, in the order in which the days first occur. */
export function byDay(deeds: Deed[]): Day[] {
  const days = new Map<string, Deed[]>()
  for (const deed of deeds) {
    const day = deed.time.slice(0, 10)
    days.set(day, [...(days.get(day) ?? []), deed])
  }
  return [...days].map(([day, deeds]) => ({ day, deeds }))
}
