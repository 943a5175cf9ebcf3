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

const DAY = 86_400_000
const numberOf = (day: string) => Date.parse(day) / DAY
const textOf = (day: number) => new Date(day * DAY).toISOString().slice(0, 10)
const weekdayOf = (day: number) => weekdays[(((day + 3) % 7) + 7) % 7]!

interface Unit {
  of(day: number): number
  start(unit: number): number
}
const units: Record<Frequency, Unit> = {
  DAILY: { of: (day) => day, start: (unit) => unit },
  // Weeks begin on Monday.
  WEEKLY: { of: (day) => Math.floor((day + 3) / 7), start: (unit) => unit * 7 - 3 },
  MONTHLY: {
    of: (day) => new Date(day * DAY).getUTCFullYear() * 12 + new Date(day * DAY).getUTCMonth(),
    start: (unit) => Date.UTC(Math.floor(unit / 12), unit % 12) / DAY,
  },
  YEARLY: { of: (day) => new Date(day * DAY).getUTCFullYear(), start: (unit) => Date.UTC(unit, 0) / DAY },
}

/** Reads the JSON text of a rule; undefined if it is empty or damaged. */
export function readRule(text: string): RepeatRule | undefined {
  let given: Record<string, unknown>
  try {
    given = JSON.parse(text) ?? {}
  } catch {
    return undefined
  }
  if (!Object.hasOwn(units, String(given.freq))) return undefined
  const list = (value: unknown) =>
    String(value ?? '')
      .split(',')
      .filter(Boolean)
  const numbers = (value: unknown, most: number) =>
    list(value)
      .map(Number)
      .filter((it) => it >= 1 && it <= most)
  return {
    freq: given.freq as Frequency,
    interval: Math.max(1, Math.floor(Number(given.interval)) || 1),
    byDay: list(given.byDay).filter((it) => weekdays.includes(it)),
    byMonth: numbers(given.byMonth, 12),
    byMonthDay: numbers(given.byMonthDay, 31),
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
    byDay: freq === 'WEEKLY' && !byDay.length ? [weekdayOf(numberOf(first))] : byDay,
    byMonth: freq === 'YEARLY' && !byMonth.length ? [start.getUTCMonth() + 1] : byMonth,
    byMonthDay: (freq === 'MONTHLY' || freq === 'YEARLY') && !byMonthDay.length && !byDay.length ? [start.getUTCDate()] : byMonthDay,
  }
}

function fits({ byDay, byMonth, byMonthDay }: RepeatRule, day: number): boolean {
  if (byDay.length && !byDay.includes(weekdayOf(day))) return false
  if (!byMonth.length && !byMonthDay.length) return true
  const at = new Date(day * DAY)
  return (!byMonth.length || byMonth.includes(at.getUTCMonth() + 1)) && (!byMonthDay.length || byMonthDay.includes(at.getUTCDate()))
}

const longest = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31]
/** The months in which a rule can have a day, January being 0. */
const monthsOf = ({ byMonth, byMonthDay }: RepeatRule) =>
  longest.flatMap((length, at) =>
    (!byMonth.length || byMonth.includes(at + 1)) && (!byMonthDay.length || byMonthDay.some((day) => day <= length)) ? at : [],
  )

const LATEST = numberOf('9999-12-31')
/** The search ends after so many days (times the interval) without a match: 29 February can be 8 years away. */
const MOST = 3300

/** Returns a search for the first day of the series between two days, forwards or backwards. */
function searchIn(series: Series) {
  const { first, last } = series
  const skipped = new Set(series.skipped)
  const start = numberOf(first)
  const end = last ? numberOf(last) : LATEST
  const rule = completeRule(series)
  const months = rule ? monthsOf(rule) : []
  const { MONTHLY: month } = units

  /** Weeks, months and years that the interval leaves out are passed over, and so are months in which the rule has no day. */
  return (from: number, to: number, step: 1 | -1 = 1): number | undefined => {
    let day = step === 1 ? Math.max(from, start) : Math.min(from, end)
    const goal = step === 1 ? Math.min(to, end) : Math.max(to, start)
    const most = MOST * (rule?.interval ?? 1)
    for (let former = day; (goal - day) * step >= 0 && (day - former) * step < most; day += step) {
      if (day !== start) {
        if (!rule) {
          if (step === 1) return undefined
          day = start
        } else {
          const unit = units[rule.freq]
          const off = (unit.of(day) - unit.of(start)) % rule.interval
          if (off) {
            // The next step enters the unit that counts.
            day = step === 1 ? unit.start(unit.of(day) - off + rule.interval) - 1 : unit.start(unit.of(day) - off + 1)
            continue
          }
          if (months.length < longest.length && !months.includes(month.of(day) % 12)) {
            day = step === 1 ? month.start(month.of(day) + 1) - 1 : month.start(month.of(day))
            continue
          }
          if (!fits(rule, day)) continue
        }
      }
      if (!skipped.size || !skipped.has(textOf(day))) return day
      former = day
    }
    // The search has given up. Backwards, the first day is left: it takes place even if it does not fit the rule.
    return step === -1 && Math.min(from, end) >= start && !skipped.has(first) ? start : undefined
  }
}

const told = (day: number | undefined) => (day === undefined ? undefined : textOf(day))
export const firstDayFrom = (series: Series, day: string) => told(searchIn(series)(numberOf(day), LATEST))
export const lastDayUntil = (series: Series, day: string) => told(searchIn(series)(numberOf(day), -Infinity, -1))
export const takesPlaceOn = (series: Series, day: string) => searchIn(series)(numberOf(day), numberOf(day)) !== undefined

/** The days of a series in a period, both ends included. */
export function daysWithin(series: Series, from: string, to: string): string[] {
  const search = searchIn(series)
  const end = numberOf(to)
  const days: string[] = []
  for (let day = search(numberOf(from), end); day !== undefined; day = search(day + 1, end)) days.push(textOf(day))
  return days
}
