import { firmTime } from './clock'
import { addDays } from './days'

/** The weeks, from Sunday to Saturday, in which a month ("YYYY-MM") lies. */
export function weeksOfMonth(month: string): string[][] {
  const first = firmTime(`${month}-01`)
  const sunday = addDays(`${month}-01`, -first.day())
  const weeks = Math.ceil((first.day() + first.daysInMonth()) / 7)
  return Array.from({ length: weeks }, (_, week) => Array.from({ length: 7 }, (_, at) => addDays(sunday, 7 * week + at)))
}
