import { firmTime } from '../../time/clock.ts'

/** For how many years a court seals each kind of property; all others for two. */
const sealYears: Record<number, number> = { 1: 1, 2: 3, 3: 3, 7: 3, 8: 3 }
const REMINDER_DAYS = 30

/** The day on which a seal ends, and the day to remind of its renewal. Undefined without the day on which it began. */
export function sealTerm(p_type: number, cf_date: string) {
  if (!cf_date) return undefined
  const end = firmTime(cf_date).add(sealYears[p_type] ?? 2, 'year')
  return { cf_d_date: end.format('YYYY-MM-DD'), remind_date: end.subtract(REMINDER_DAYS, 'day').format('YYYY-MM-DD') }
}
