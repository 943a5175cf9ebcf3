import { firmTime } from './clock'
import { addDays } from './days'

export interface Week {
  monday: string
  sunday: string
}

const WEEKS_AROUND = 30

/** The weeks from Monday to Sunday around a day, as far back as ahead; its own stands in the middle. */
export function weeksAround(today: string): Week[] {
  const monday = addDays(today, -((firmTime(today).day() + 6) % 7))
  return Array.from({ length: 2 * WEEKS_AROUND + 1 }, (_, at) => {
    const first = addDays(monday, 7 * (at - WEEKS_AROUND))
    return { monday: first, sunday: addDays(first, 6) }
  })
}
export const CURRENT_WEEK = WEEKS_AROUND

export const daysOfWeek = ({ monday }: Week): string[] => Array.from({ length: 7 }, (_, at) => addDays(monday, at))
