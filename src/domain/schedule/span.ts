import type { Dayjs } from '../time/clock'
import { addDays } from '../time/days'

/** When an item begins and ends: "YYYY-MM-DD HH:mm" each, or empty. One that lasts all day runs from 00:00 to 23:59. */
export interface Span {
  htime: string
  endtime: string
  allday: 0 | 1
}

const dayOf = (moment: string) => moment.slice(0, 10)
const timeOf = (moment: string) => moment.slice(11)
const toHourText = (count: number) => `${String(count).padStart(2, '0')}:00`

/** The start of a new item that is planned for this day; "none" is a to-do without a time. */
export function defaultStart(day: string | undefined, now: Dayjs): string {
  const today = now.format('YYYY-MM-DD')
  if (day === 'none') return ''
  if (day === today) return `${today} ${toHourText(Math.min(now.hour() + 1, 23))}`
  return `${day || today} 09:00`
}

export const toAllDaySpan = ({ htime, endtime }: Span): Span => ({
  htime: htime && `${dayOf(htime)} 00:00`,
  endtime: (endtime || htime) && `${dayOf(endtime || htime)} 23:59`,
  allday: 1,
})

/** Gives an all-day item times again: today from the next hour on, on another day from 09:00 to 10:00. */
export function toTimedSpan({ htime, endtime }: Span, now: Dayjs): Span {
  const withTime = (day: string, time: string) => day && `${dayOf(day)} ${time}`
  if (dayOf(htime) !== now.format('YYYY-MM-DD')) return { htime: withTime(htime, '09:00'), endtime: withTime(endtime, '10:00'), allday: 0 }
  const currentHour = now.hour()
  if (currentHour === 23) return { htime: withTime(htime, '23:00'), endtime: withTime(endtime, '23:30'), allday: 0 }
  const end = currentHour === 22 ? endtime && `${addDays(dayOf(endtime), 1)} 00:00` : withTime(endtime, toHourText(currentHour + 2))
  return { htime: withTime(htime, toHourText(currentHour + 1)), endtime: end, allday: 0 }
}

export const withStartDay = (span: Span, day: string): Span => ({
  ...span,
  htime: `${day} ${span.allday ? '00:00' : timeOf(span.htime) || '09:00'}`,
})

/** An end without a time of its own comes an hour after the start, on a later day at 09:00. */
export function withEndDay(span: Span, day: string): Span {
  const defaultTime =
    day === dayOf(span.htime) ? (span.htime >= `${day} 23` ? '23:59' : toHourText(Number(span.htime.slice(11, 13)) + 1)) : '09:00'
  return { ...span, endtime: `${day} ${span.allday ? '23:59' : timeOf(span.endtime) || defaultTime}` }
}

export const endsTooEarly = ({ htime, endtime }: Pick<Span, 'htime' | 'endtime'>) => Boolean(endtime) && endtime < htime
