import { addDays, daysBetween } from '../../time/days.ts'
import { completeRule, firstDayFrom, lastDayUntil, type RepeatRule, type Series, takesPlaceOn, weekdays } from './series.ts'

type Mover = (day: string) => string

/** The rule as a JSON text, in the form that the app builds. */
const textOf = ({ byDay, byMonth, byMonthDay, ...rule }: RepeatRule) =>
  JSON.stringify({ ...rule, byDay: byDay.join(), byMonth: byMonth.join(), byMonthDay: byMonthDay.join() })

const OPEN_END = '9999-12-31'
const partsOf = (day: string) => day.split('-').map(Number) as [year: number, month: number, date: number]
const replaced = (list: number[], former: number, next: number) =>
  [...new Set(list.map((it) => (it === former ? next : it)))].sort((a, b) => a - b)

/** A date in a month counted from year 0; the last one where the month is too short. */
function inMonth(months: number, date: number): string {
  const year = Math.floor(months / 12)
  const month = months % 12
  const length = new Date(Date.UTC(year, month + 1, 0)).getUTCDate()
  return new Date(Date.UTC(year, month, Math.min(date, length))).toISOString().slice(0, 10)
}

/** In a rule with dates only the moved date changes, and the days that fall on it. */
function byDate(rule: RepeatRule, from: string, to: string): { rule: RepeatRule; mover: Mover } {
  const [fromYear, fromMonth, fromDate] = partsOf(from)
  const [toYear, toMonth, toDate] = partsOf(to)
  const months = (toYear - fromYear) * 12 + toMonth - fromMonth
  // With an interval above 1 all dates must stay in the same month or year: they move together.
  const together = rule.interval === 1 ? 0 : rule.freq === 'MONTHLY' ? months : (toYear - fromYear) * 12
  return {
    rule: {
      ...rule,
      byMonth: replaced(rule.byMonth, fromMonth, toMonth),
      byMonthDay: replaced(rule.byMonthDay, fromDate, toDate),
    },
    mover(day) {
      const [year, month, date] = partsOf(day)
      const falls = date === fromDate
      const goes = rule.freq === 'MONTHLY' ? falls : month === fromMonth
      return falls || goes || together ? inMonth(year * 12 + month - 1 + (goes ? months : together), falls ? toDate : date) : day
    },
  }
}

function byDays(rule: RepeatRule, days: number): { rule: RepeatRule; mover: Mover } {
  const next = (weekday: string) => weekdays[(((weekdays.indexOf(weekday) + days) % 7) + 7) % 7]!
  return { rule: { ...rule, byDay: weekdays.filter((it) => rule.byDay.map(next).includes(it)) }, mover: (day) => addDays(day, days) }
}

/** `neighbours` returns two months of a daily series at most. */
const MOST = 62
/** The days of a series next to `start`, forwards or backwards. Their order may change when they move. */
function neighbours(series: Series, start: string, step: 1 | -1): string[] {
  const nextTo = step === 1 ? firstDayFrom : lastDayUntil
  const days: string[] = []
  for (let day = nextTo(series, start); day && days.length < MOST; day = nextTo(series, addDays(day, step))) days.push(day)
  return days
}

/** The last day after the move, chosen so that no day drops out and none is added. */
function lastDay(series: Series, mover: Mover): string {
  if (!series.last) return ''
  const last = mover(series.last)
  const latest = neighbours(series, series.last, -1).map(mover).sort().at(-1) ?? last
  const [next = OPEN_END] = neighbours({ ...series, last: '' }, addDays(series.last, 1), 1)
    .map(mover)
    .sort()
  return last >= latest && last < next ? last : latest
}

/** The first day of a series that includes `to`. With an interval of weeks, all days follow the week of `to`. */
function firstWith(series: Series, to: string, { freq, interval }: RepeatRule): string {
  const all = { ...series, last: '', skipped: [] }
  if (takesPlaceOn(all, to)) return series.first
  if (freq !== 'WEEKLY') return to
  const cycle = 7 * interval
  const start = addDays(to, -cycle * Math.ceil(daysBetween(series.first, to) / cycle))
  return firstDayFrom({ ...all, first: start }, series.first) ?? to
}

/** Moves a series so that the day `from` falls on `to`. `mover` returns the new day for each former one. */
export function moveSeries(series: Series, from: string, to: string): { series: Series; mover: Mover } {
  const former = completeRule(series)
  if (from === to || !former) {
    const mover: Mover = (day) => addDays(day, daysBetween(from, to))
    return {
      series: { ...series, first: mover(series.first), last: series.last && mover(series.last), skipped: series.skipped.map(mover) },
      mover,
    }
  }
  const dated = former.freq === 'MONTHLY' || former.freq === 'YEARLY'
  const { rule, mover } = dated ? byDate(former, from, to) : byDays(former, daysBetween(from, to))
  const all = { ...series, skipped: [] }
  // The day is dropped in months that are too short for the new date.
  const isNone = (day: string) => dated && partsOf(day)[2] === partsOf(from)[2] && partsOf(mover(day))[2] !== partsOf(to)[2]
  const [first = to] = neighbours(all, series.first, 1)
    .filter((day) => !isNone(day))
    .map(mover)
    .sort()
  const moved = { first, last: lastDay(all, mover), rule: textOf(rule), skipped: series.skipped.map(mover) }
  return { series: { ...moved, first: firstWith(moved, to, rule) }, mover }
}
