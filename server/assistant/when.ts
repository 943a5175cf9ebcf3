import { addDays } from '../../src/domain/time/days.ts'
import { numberOf } from '../matters/reading/numerals.ts'

/** The days and times in a sentence. */
export interface When {
  /** The first and the last day, the same for a single one. */
  days?: [first: string, last: string]
  /** "HH:mm". */
  time?: string
  endTime?: string
  /** The sentence without the words for days and times. */
  rest: string
}

const NUMBER = '(?:\\d{1,2}|[二两三四五六七八九]?十[一二三四五六七八九]?|[一二两三四五六七八九])'

/** Undefined for a day that does not exist, such as 30 February. */
function calendarDay(year: number, month: number, day: number): string | undefined {
  const at = new Date(Date.UTC(year, month - 1, day))
  return at.getUTCMonth() === month - 1 && at.getUTCDate() === day ? at.toISOString().slice(0, 10) : undefined
}

const distance = (one: string, other: string) => Math.abs(Date.parse(one) - Date.parse(other))
/** A day without a year: the nearest one, before or after today. */
function nearest(today: string, month: number, day: number): string | undefined {
  const year = Number(today.slice(0, 4))
  const days = [year - 1, year, year + 1].flatMap((it) => calendarDay(it, month, day) ?? [])
  return days.sort((a, b) => distance(a, today) - distance(b, today))[0]
}

/** A number alone is a day of this month, or of the next one if that is over. */
function dayOfMonth(today: string, prefix: string | undefined, day: number): string | undefined {
  const [year, month] = today.split('-').map(Number) as [number, number]
  const isNext = prefix ? prefix.startsWith('下') : day < Number(today.slice(8))
  return isNext && month === 12 ? calendarDay(year + 1, 1, day) : calendarDay(year, month + Number(isNext), day)
}

const mondayOf = (day: string) => addDays(day, -((new Date(day).getUTCDay() + 6) % 7))
const weeks: Record<string, number> = { 上: -7, 下: 7, 下下: 14 }
const years: Record<string, number> = { 去: -1, 今: 0, 明: 1, 后: 2 }

const relative: Record<string, number> = { 大后天: 3, 后天: 2, 明天: 1, 明日: 1, 今天: 0, 今日: 0, 昨天: -1, 昨日: -1, 前天: -2 }

type Reader = (found: (string | undefined)[], today: string) => string | [string, string] | undefined
const dayWords: [RegExp, Reader][] = [
  [
    /(\d{4})\s?[-/.年]\s?(\d{1,2})\s?[-/.月]\s?(\d{1,2})(?!\d)\s?[日号]?/,
    ([, year, month, day]) => calendarDay(Number(year), Number(month), Number(day)),
  ],
  [
    new RegExp(`(?:([去今明后])年)?(${NUMBER})\\s?月\\s?(${NUMBER})\\s?[日号]`),
    ([, year, ...words], today) => {
      const [month, day] = words.map((word) => numberOf(word!)) as [number, number]
      return year ? calendarDay(Number(today.slice(0, 4)) + years[year]!, month, day) : nearest(today, month, day)
    },
  ],
  // "初12号" ends the number of a case, "3号法庭" names a room.
  [
    new RegExp(`(?<![\\d初终执审申再字第])(下个?月|本月|这个?月)?(${NUMBER})[日号](?![\\d法审楼门线])`),
    ([, prefix, day], today) => dayOfMonth(today, prefix, numberOf(day!)),
  ],
  [/(?:未来|接下来|最近)一?个?(?:周|星期)/, (_, today) => [today, addDays(today, 6)]],
  [new RegExp(`(${NUMBER})天[之以]?后`), ([, days], today) => addDays(today, numberOf(days!))],
  [new RegExp(Object.keys(relative).join('|')), ([word], today) => addDays(today, relative[word!]!)],
  [
    /(下下|下|上|本|这)?个?(?:周|星期|礼拜)([一二三四五六天末]|日(?!程))/,
    ([, which, sign], today) => {
      const monday = addDays(mondayOf(today), weeks[which ?? ''] ?? 0)
      if (sign === '末') return [addDays(monday, 5), addDays(monday, 6)]
      const day = addDays(monday, '一二三四五六日'.indexOf(sign!.replace('天', '日')))
      // A weekday alone is the next one.
      return which || day >= today ? day : addDays(day, 7)
    },
  ],
  [
    /(下下|下|上|本|这)个?(?:周|星期|礼拜)/,
    ([, which], today) => {
      const monday = addDays(mondayOf(today), weeks[which!] ?? 0)
      return [monday, addDays(monday, 6)]
    },
  ],
]

/** The day or the week that a sentence names, with the words for it. */
function daysIn(sentence: string, today: string) {
  for (const [words, read] of dayWords) {
    const found = words.exec(sentence)
    if (!found) continue
    const named = read([...found], today)
    return { found, days: typeof named === 'string' ? ([named, named] as [string, string]) : named }
  }
  return undefined
}

const HALF = '凌晨|清晨|早上|早晨|上午|中午|下午|傍晚|晚上|晚间|夜里'
const CLOCK = `(${HALF})?\\s?(?:(\\d{1,2})[:：](\\d{2})|(${NUMBER})[点时](?![间候])(半|[一三]刻|${NUMBER}分|\\d{2}(?!\\d)|[二三四五]?十[一二三四五六七八九]?)?)`
const clock = new RegExp(`${CLOCK}(?:\\s?[到至~—-]\\s?${CLOCK})?`)

const tie = new RegExp(`^\\s?(?:${CLOCK})?\\s?[到至和与、~—-]\\s?$`)
/** The last of several days, as in "周一到周三" and "明天和后天", from what stands after the first one. */
function lastDay(after: string, first: string, today: string): string | undefined {
  // "下周一到周三" means the Wednesday after that Monday, not the next one.
  for (const from of [today, first]) {
    const { found, days } = daysIn(after, from) ?? {}
    if (days && days[1] > first && tie.test(after.slice(0, found!.index))) return days[1]
  }
  return undefined
}

const minutes: Record<string, number> = { 半: 30, 一刻: 15, 三刻: 45 }

function timeOf([half = '', hour24, minute24, hourWord, minuteWord = '']: (string | undefined)[], after = ''): string | undefined {
  const written = hour24 ?? hourWord
  if (!written) return undefined
  let hour = numberOf(written)
  const minute = minute24 ? Number(minute24) : (minutes[minuteWord] ?? (minuteWord ? numberOf(minuteWord.replace('分', '')) : 0))
  if (/下午|傍晚|晚|夜/.test(half) ? hour < 12 : half === '中午' && hour < 3) hour += 12
  // Without "上午" or "下午", hours before 7 are in the afternoon, and so is an end that would lie before the start.
  else if (!half && !written.startsWith('0') && hour < (after ? Math.min(12, Number(after.slice(0, 2))) : 7)) hour += 12
  else if (half === '凌晨' && hour === 12) hour = 0
  // "晚上12点" is the end of the named day, not its start.
  else if (/晚|夜/.test(half) && hour === 12) return '23:59'
  return hour < 24 && minute < 60 ? `${String(hour).padStart(2, '0')}:${String(minute).padStart(2, '0')}` : undefined
}

const before = new RegExp(`^(?:\\s|${HALF}|[和与跟及、到至~—-]|还有|以及|然后)*`)
/** Whether a task also names another day: where it or one of its clauses begins. "准备周三的开庭" has a day that belongs to the task. */
export const namesOtherDay = (task: string, day: string, today: string): boolean =>
  task.split(/[，。；]/).some((clause) => {
    const words = clause.replace(before, '')
    // "12月25日周五" names one day twice.
    const named = [today, day].map((from) => daysIn(words, from)).filter((it) => it?.found.index === 0)
    return named.length > 0 && !named.some((it) => it!.days?.[0] === day)
  })

/** The sentence without these words, and without what ties them to it: "在…之前". */
function without(sentence: string, { 0: words, index }: RegExpExecArray): string {
  const before = sentence.slice(0, index).replace(/[在于]$/, '')
  return before + sentence.slice(index + words.length).replace(/^(?:[之以]前|前(?![往台去]))/, '')
}

/** Reads the day, or the week, and the time as people write them. */
export function whenIn(sentence: string, today: string): When {
  let rest = sentence
    // "今晚" becomes "今天晚上": the day and the time of day are read separately.
    .replace(/([今明])([早晚])上?/g, '$1天$2上')
    // "12月30日（周三）" and "下周三（12月30日）" name one day twice.
    .replace(/[（(](?:周|星期|礼拜).[）)]/g, '')
    .replace(/(?:下下|下|本|这)?个?(?:周|星期|礼拜).[（(]([^（）()]{1,12}[日号])[）)]/g, '$1')
    // "1月5-7日" is short for "1月5日到7日", "28、29日" for "28日、29日".
    .replace(/(?<![\d:：./-])(\d{1,2})(?=\s?[到至和、~—-]\s?\d{1,2}\s?[日号](?![法审楼门线]))/g, '$1日')
  const first = daysIn(rest, today)
  let days = first?.days
  if (first) {
    const after = rest.slice(first.found.index + first.found[0].length)
    if (days) days = [days[0], lastDay(after, days[1], today) ?? days[1]]
    rest = without(rest, first.found)
  }
  const found = clock.exec(rest)
  const time = found ? timeOf(found.slice(1, 6)) : undefined
  if (!found || !time) return { days, rest }
  const end = timeOf(found.slice(6), time)
  return { days, time, ...(end && end > time && { endTime: end }), rest: without(rest, found) }
}
