import { addDays, daysBetween } from '../../time/days.ts'
import { completeRule, firstDayFrom, lastDayUntil, type RepeatRule, type Series, takesPlaceOn, weekdays } from './series.ts'

type DayMover = (day: string) => string

/** The rule as a JSON text, in the form that the app builds. */
const ruleToText = ({ byDay, byMonth, byMonthDay, ...rule }: RepeatRule) =>
  JSON.stringify({ ...rule, byDay: byDay.join(), byMonth: byMonth.join(), byMonthDay: byMonthDay.join() })

const OPEN_END = '9999-12-31'
const splitDay = (day: string) => day.split('-').map(Number) as [year: number, month: number, date: number]
const replaceNumber = (list: number[], previousNumber: number, newNumber: number) =>
  [...new Set(list.map((it) => (it === previousNumber ? newNumber : it)))].sort((a, b) => a - b)

/** A date in a month counted from year 0; the last one where the month is too short. */
function dayInMonth(months: number, date: number): string {
  const year = Math.floor(months / 12)
  const month = months % 12
  const length = new Date(Date.UTC(year, month + 1, 0)).getUTCDate()
  return new Date(Date.UTC(year, month, Math.min(date, length))).toISOString().slice(0, 10)
}

/** In a rule with dates only the moved date changes, and the days that fall on it. */
function moveByDate(rule: RepeatRule, from: string, to: string): { rule: RepeatRule; mover: DayMover } {
  const [fromYear, fromMonth, fromDate] = splitDay(from)
  const [toYear, toMonth, toDate] = splitDay(to)
  const months = (toYear - fromYear) * 12 + toMonth - fromMonth
  // With an interval above 1 all dates must stay in the same month or year: they move together.
  const commonShift = rule.interval === 1 ? 0 : rule.freq === 'MONTHLY' ? months : (toYear - fromYear) * 12
  return {
    rule: {
      ...rule,
      byMonth: replaceNumber(rule.byMonth, fromMonth, toMonth),
      byMonthDay: replaceNumber(rule.byMonthDay, fromDate, toDate),
    },
    mover(day) {
      const [year, month, date] = splitDay(day)
      const isMovedDate = date === fromDate
      const isMovedMonth = rule.freq === 'MONTHLY' ? isMovedDate : month === fromMonth
      return isMovedDate || isMovedMonth || commonShift
        ? dayInMonth(year * 12 + month - 1 + (isMovedMonth ? months : commonShift), isMovedDate ? toDate : date)
        : day
    },
  }
}

function moveByDays(rule: RepeatRule, days: number): { rule: RepeatRule; mover: DayMover } {
  const shiftWeekday = (weekday: string) => weekdays[(((weekdays.indexOf(weekday) + days) % 7) + 7) % 7]!
  return {
    rule: { ...rule, byDay: weekdays.filter((it) => rule.byDay.map(shiftWeekday).includes(it)) },
    mover: (day) => addDays(day, days),
  }
}

/** `neighbouringDays` returns two months of a daily series at most. */
const MAX_NEIGHBOURS = 62
/** The days of a series next to `start`, forwards or backwards. Their order may change when they move. */
function neighbouringDays(series: Series, start: string, step: 1 | -1): string[] {
  const findNextDay = step === 1 ? firstDayFrom : lastDayUntil
  const days: string[] = []
  for (let day = findNextDay(series, start); day && days.length < MAX_NEIGHBOURS; day = findNextDay(series, addDays(day, step)))
    days.push(day)
  return days
}

/** The last day after the move, chosen so that no day drops out and none is added. */
function movedLastDay(series: Series, mover: DayMover): string {
  if (!series.last) return ''
  const last = mover(series.last)
  const latestDay = neighbouringDays(series, series.last, -1).map(mover).sort().at(-1) ?? last
  const [nextDay = OPEN_END] = neighbouringDays({ ...series, last: '' }, addDays(series.last, 1), 1)
    .map(mover)
    .sort()
  return last >= latestDay && last < nextDay ? last : latestDay
}

/** The first day of a series that includes `to`. With an interval of weeks, all days follow the week of `to`. */
function firstDayIncluding(series: Series, to: string, { freq, interval }: RepeatRule): string {
  const endlessSeries = { ...series, last: '', skipped: [] }
  if (takesPlaceOn(endlessSeries, to)) return series.first
  if (freq !== 'WEEKLY') return to
  const cycle = 7 * interval
  const start = addDays(to, -cycle * Math.ceil(daysBetween(series.first, to) / cycle))
  return firstDayFrom({ ...endlessSeries, first: start }, series.first) ?? to
}

/** Moves a series so that the day `from` falls on `to`. `mover` returns the new day for each former one. */
export function moveSeries(series: Series, from: string, to: string): { series: Series; mover: DayMover } {
  const previousRule = completeRule(series)
  if (from === to || !previousRule) {
    const mover: DayMover = (day) => addDays(day, daysBetween(from, to))
    return {
      series: { ...series, first: mover(series.first), last: series.last && mover(series.last), skipped: series.skipped.map(mover) },
      mover,
    }
  }
  const hasDates = previousRule.freq === 'MONTHLY' || previousRule.freq === 'YEARLY'
  const { rule, mover } = hasDates ? moveByDate(previousRule, from, to) : moveByDays(previousRule, daysBetween(from, to))
  const fullSeries = { ...series, skipped: [] }
  // The day is dropped in months that are too short for the new date.
  const isDropped = (day: string) => hasDates && splitDay(day)[2] === splitDay(from)[2] && splitDay(mover(day))[2] !== splitDay(to)[2]
  const [first = to] = neighbouringDays(fullSeries, series.first, 1)
    .filter((day) => !isDropped(day))
    .map(mover)
    .sort()
  const movedSeries = { first, last: movedLastDay(fullSeries, mover), rule: ruleToText(rule), skipped: series.skipped.map(mover) }
  return { series: { ...movedSeries, first: firstDayIncluding(movedSeries, to, rule) }, mover }
}
