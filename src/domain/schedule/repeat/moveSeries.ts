import { addDays, daysBetween } from '../days.ts'
import { completeRule, firstDayFrom, lastDayUntil, type RepeatRule, type Series, weekdays } from './series.ts'

type Mover = (day: string) => string

/** Like the rules that the app builds. */
const textOf = ({ byDay, byMonth, byMonthDay, ...rule }: RepeatRule) =>
  JSON.stringify({ ...rule, byDay: byDay.join(), byMonth: byMonth.join(), byMonthDay: byMonthDay.join() })

const partsOf = (day: string) => day.split('-').map(Number) as [year: number, month: number, date: number]
const replaced = (list: number[], former: number, next: number) =>
  [...new Set(list.map((it) => (it === former ? next : it)))].sort((a, b) => a - b)

/** A date in a month counted from year 0; the last one where the month is too short. */
function inMonth(months: number, date: number): string {
  const [year, month] = [Math.floor(months / 12), months % 12]
  const length = new Date(Date.UTC(year, month + 1, 0)).getUTCDate()
  return new Date(Date.UTC(year, month, Math.min(date, length))).toISOString().slice(0, 10)
}

/** In a rule with dates only the moved date changes, and the days that fall on it. */
function byDate(rule: RepeatRule, from: string, to: string): { rule: RepeatRule; mover: Mover } {
  const [fromYear, fromMonth, fromDate] = partsOf(from)
  const [toYear, toMonth, toDate] = partsOf(to)
  const months = (toYear - fromYear) * 12 + toMonth - fromMonth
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
      return falls || goes ? inMonth(year * 12 + month - 1 + (goes ? months : 0), falls ? toDate : date) : day
    },
  }
}

function byDays(rule: RepeatRule, days: number): { rule: RepeatRule; mover: Mover } {
  const next = (weekday: string) => weekdays[(((weekdays.indexOf(weekday) + days) % 7) + 7) % 7]!
  return { rule: { ...rule, byDay: weekdays.filter((it) => rule.byDay.map(next).includes(it)) }, mover: (day) => addDays(day, days) }
}

/** The last day lets as many days take place as before. */
function lastDay(series: Series, mover: Mover): string {
  if (!series.last) return ''
  const all = { ...series, skipped: [] }
  const [latest, next] = [lastDayUntil(all, series.last)!, firstDayFrom({ ...all, last: '' }, addDays(series.last, 1))]
  const last = mover(series.last)
  return last >= mover(latest) && !(next && last >= mover(next)) ? last : mover(latest)
}

/** A series of which one day goes to another: all its days go along. `mover` tells where to. */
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
  const moved = { first: mover(series.first), last: lastDay(series, mover), rule: textOf(rule), skipped: series.skipped.map(mover) }
  // A month without the new date has none: the series begins with the next one.
  const isNone = dated && partsOf(series.first)[2] === partsOf(from)[2] && partsOf(moved.first)[2] !== partsOf(to)[2]
  return { series: isNone ? { ...moved, first: firstDayFrom(moved, addDays(moved.first, 1)) ?? moved.first } : moved, mover }
}
