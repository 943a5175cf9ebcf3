/** The days of a repeating item: its first one always, then every later one that fits the rule. */
export interface Series {
  /** "YYYY-MM-DD", like all days. */
  first: string
  /** The last day on which it may take place; empty without an end. */
  last: string
  /** The rule as a JSON text; empty for none. */
  rule: string
  /** Days on which it does not take place. */
  skipped: string[]
}

export type Frequency = 'DAILY' | 'WEEKLY' | 'MONTHLY' | 'YEARLY'

export interface RepeatRule {
  freq: Frequency
  interval: number
  byDay: string[]
  byMonth: number[]
  byMonthDay: number[]
}

export const weekdays = ['MO', 'TU', 'WE', 'TH', 'FR', 'SA', 'SU']

const DAY_LENGTH = 86_400_000
const toDayNumber = (day: string) => Date.parse(day) / DAY_LENGTH
const toDayText = (day: number) => new Date(day * DAY_LENGTH).toISOString().slice(0, 10)
const weekdayOf = (day: number) => weekdays[(((day + 3) % 7) + 7) % 7]!

interface CalendarUnit {
  of(day: number): number
  start(unit: number): number
}
const calendarUnits: Record<Frequency, CalendarUnit> = {
  DAILY: { of: (day) => day, start: (unit) => unit },
  // Weeks begin on Monday.
  WEEKLY: { of: (day) => Math.floor((day + 3) / 7), start: (unit) => unit * 7 - 3 },
  MONTHLY: {
    of: (day) => new Date(day * DAY_LENGTH).getUTCFullYear() * 12 + new Date(day * DAY_LENGTH).getUTCMonth(),
    start: (unit) => Date.UTC(Math.floor(unit / 12), unit % 12) / DAY_LENGTH,
  },
  YEARLY: { of: (day) => new Date(day * DAY_LENGTH).getUTCFullYear(), start: (unit) => Date.UTC(unit, 0) / DAY_LENGTH },
}

/** Reads the JSON text of a rule; undefined if it is empty or damaged. */
export function readRule(text: string): RepeatRule | undefined {
  let values: Record<string, unknown>
  try {
    values = JSON.parse(text) ?? {}
  } catch {
    return undefined
  }
  if (!Object.hasOwn(calendarUnits, String(values.freq))) return undefined
  const list = (value: unknown) =>
    String(value ?? '')
      .split(',')
      .filter(Boolean)
  const numbers = (value: unknown, max: number) =>
    list(value)
      .map(Number)
      .filter((it) => it >= 1 && it <= max)
  return {
    freq: values.freq as Frequency,
    interval: Math.max(1, Math.floor(Number(values.interval)) || 1),
    byDay: list(values.byDay).filter((it) => weekdays.includes(it)),
    byMonth: numbers(values.byMonth, 12),
    byMonthDay: numbers(values.byMonthDay, 31),
  }
}

/** Compares the rules, not their texts: these may list the same days in another order. */
export const isSameRule = (one: string, other: string): boolean => JSON.stringify(readRule(one)) === JSON.stringify(readRule(other))

/** The rule of a series; what it leaves open is taken from the first day. */
export function completeRule({ rule: text, first }: Pick<Series, 'rule' | 'first'>): RepeatRule | undefined {
  const rule = readRule(text)
  if (!rule) return undefined
  const { freq, byDay, byMonth, byMonthDay } = rule
  const start = new Date(first)
  return {
    ...rule,
    byDay: freq === 'WEEKLY' && !byDay.length ? [weekdayOf(toDayNumber(first))] : byDay,
    byMonth: freq === 'YEARLY' && !byMonth.length ? [start.getUTCMonth() + 1] : byMonth,
    byMonthDay: (freq === 'MONTHLY' || freq === 'YEARLY') && !byMonthDay.length && !byDay.length ? [start.getUTCDate()] : byMonthDay,
  }
}

function fitsRule({ byDay, byMonth, byMonthDay }: RepeatRule, day: number): boolean {
  if (byDay.length && !byDay.includes(weekdayOf(day))) return false
  if (!byMonth.length && !byMonthDay.length) return true
  const date = new Date(day * DAY_LENGTH)
  return (!byMonth.length || byMonth.includes(date.getUTCMonth() + 1)) && (!byMonthDay.length || byMonthDay.includes(date.getUTCDate()))
}

const MONTH_LENGTHS = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31]
/** The months in which a rule can have a day, January being 0. */
const possibleMonths = ({ byMonth, byMonthDay }: RepeatRule) =>
  MONTH_LENGTHS.flatMap((length, at) =>
    (!byMonth.length || byMonth.includes(at + 1)) && (!byMonthDay.length || byMonthDay.some((day) => day <= length)) ? at : [],
  )

const LATEST_DAY = toDayNumber('9999-12-31')
/** The search ends after so many days (times the interval) without a match: 29 February can be 8 years away. */
const MAX_SEARCH_DAYS = 3300

/** Returns a search for the first day of the series between two days, forwards or backwards. */
function createDaySearch(series: Series) {
  const { first, last } = series
  const skippedDays = new Set(series.skipped)
  const start = toDayNumber(first)
  const end = last ? toDayNumber(last) : LATEST_DAY
  const rule = completeRule(series)
  const months = rule ? possibleMonths(rule) : []
  const { MONTHLY: monthUnit } = calendarUnits

  /** Weeks, months and years that the interval leaves out are passed over, and so are months in which the rule has no day. */
  return (from: number, to: number, step: 1 | -1 = 1): number | undefined => {
    let day = step === 1 ? Math.max(from, start) : Math.min(from, end)
    const limit = step === 1 ? Math.min(to, end) : Math.max(to, start)
    const maxDays = MAX_SEARCH_DAYS * (rule?.interval ?? 1)
    for (let searchStart = day; (limit - day) * step >= 0 && (day - searchStart) * step < maxDays; day += step) {
      if (day !== start) {
        if (!rule) {
          if (step === 1) return undefined
          day = start
        } else {
          const unit = calendarUnits[rule.freq]
          const unitOffset = (unit.of(day) - unit.of(start)) % rule.interval
          if (unitOffset) {
            // The next step enters the unit that counts.
            day = step === 1 ? unit.start(unit.of(day) - unitOffset + rule.interval) - 1 : unit.start(unit.of(day) - unitOffset + 1)
            continue
          }
          if (months.length < MONTH_LENGTHS.length && !months.includes(monthUnit.of(day) % 12)) {
            day = step === 1 ? monthUnit.start(monthUnit.of(day) + 1) - 1 : monthUnit.start(monthUnit.of(day))
            continue
          }
          if (!fitsRule(rule, day)) continue
        }
      }
      if (!skippedDays.size || !skippedDays.has(toDayText(day))) return day
      searchStart = day
    }
    // The search has given up. Backwards, the first day is left: it takes place even if it does not fit the rule.
    return step === -1 && Math.min(from, end) >= start && !skippedDays.has(first) ? start : undefined
  }
}

const toOptionalDayText = (day: number | undefined) => (day === undefined ? undefined : toDayText(day))
export const firstDayFrom = (series: Series, day: string) => toOptionalDayText(createDaySearch(series)(toDayNumber(day), LATEST_DAY))
export const lastDayUntil = (series: Series, day: string) => toOptionalDayText(createDaySearch(series)(toDayNumber(day), -Infinity, -1))
export const takesPlaceOn = (series: Series, day: string) => createDaySearch(series)(toDayNumber(day), toDayNumber(day)) !== undefined

/** The days of a series in a period, both ends included. */
export function daysWithin(series: Series, from: string, to: string): string[] {
  const search = createDaySearch(series)
  const end = toDayNumber(to)
  const days: string[] = []
  for (let day = search(toDayNumber(from), end); day !== undefined; day = search(day + 1, end)) days.push(toDayText(day))
  return days
}
