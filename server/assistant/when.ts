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
const YEAR = '(?:([去今明后]|\\d{4})年\\s?)?'

/** Undefined for a day that does not exist, such as 30 February. */
function calendarDay(year: number, month: number, day: number): string | undefined {
  const date = new Date(Date.UTC(year, month - 1, day))
  return date.getUTCMonth() === month - 1 && date.getUTCDate() === day ? date.toISOString().slice(0, 10) : undefined
}

const distance = (one: string, other: string) => Math.abs(Date.parse(one) - Date.parse(other))
const yearOffsets: Record<string, number> = { 去: -1, 今: 0, 明: 1, 后: 2 }
/** A day of the named year ("今", "2026"), or without one the nearest, before or after today. */
function nearestDay(today: string, month: number, day: number, namedYear?: string): string | undefined {
  const year = Number(today.slice(0, 4))
  const years = namedYear ? [Number(namedYear) || year + yearOffsets[namedYear]!] : [year - 1, year, year + 1]
  const days = years.flatMap((it) => calendarDay(it, month, day) ?? [])
  return days.sort((a, b) => distance(a, today) - distance(b, today))[0]
}

/** A number alone is a day of this month, or of the next one if that is over. */
function dayOfMonth(today: string, prefix: string | undefined, day: number): string | undefined {
  const [year, month] = today.split('-').map(Number) as [number, number]
  const isNext = prefix ? prefix.startsWith('下') : day < Number(today.slice(8))
  return isNext && month === 12 ? calendarDay(year + 1, 1, day) : calendarDay(year, month + Number(isNext), day)
}

const mondayOf = (day: string) => addDays(day, -((new Date(day).getUTCDay() + 6) % 7))
const weekOffsets: Record<string, number> = { 上: -7, 下: 7, 下下: 14 }

const dayOffsets: Record<string, number> = { 大后天: 3, 后天: 2, 明天: 1, 明日: 1, 今天: 0, 今日: 0, 昨天: -1, 昨日: -1, 前天: -2 }

type DayReader = (match: (string | undefined)[], today: string) => string | [string, string] | undefined
const dayPatterns: [RegExp, DayReader][] = [
  [
    /(\d{4})\s?[-/.年]\s?(\d{1,2})\s?[-/.月]\s?(\d{1,2})(?!\d)\s?[日号]?/,
    ([, year, month, day]) => calendarDay(Number(year), Number(month), Number(day)),
  ],
  [
    new RegExp(`${YEAR}(${NUMBER})\\s?月\\s?(${NUMBER})\\s?[日号]`),
    ([, year, month, day], today) => nearestDay(today, numberOf(month!), numberOf(day!), year),
  ],
  // "1.7上午9:00"
  [
    /(?<![\d.,/-])(\d{1,2})[./](\d{1,2})(?=\s?(?:周|星期|[上中下]午|早上|晚上|\d{1,2}[:：点时]))/,
    ([, month, day], today) => nearestDay(today, Number(month), Number(day)),
  ],
  // "初12号" ends the number of a case, "3号法庭" names a room, "15日内" a period. In "28号9点" a time follows.
  [
    new RegExp(
      `(?<![\\d初终执审申再字第])(下个?月|本月|这个?月)?(${NUMBER})[日号](?!\\d+(?![\\d:：点时])|[法审楼门线]|(?<=日)[之以]?[内后])`,
    ),
    ([, prefix, day], today) => dayOfMonth(today, prefix, numberOf(day!)),
  ],
  [/(?:未来|接下来|最近)一?个?(?:周|星期)/, (_, today) => [today, addDays(today, 6)]],
  [
    new RegExp(`(${NUMBER})(天|个?(?:周|星期|礼拜))[之以]?后`),
    ([, count, unit], today) => addDays(today, numberOf(count!) * (unit === '天' ? 1 : 7)),
  ],
  [new RegExp(Object.keys(dayOffsets).join('|')), ([word], today) => addDays(today, dayOffsets[word!]!)],
  // "看一下下周三" is about the next week, not the one after it.
  [
    /((?<!一)下下?|上|本|这)?个?(?:周|星期|礼拜)([一二三四五六天末]|日(?!程))/,
    ([, which, sign], today) => {
      const monday = addDays(mondayOf(today), weekOffsets[which ?? ''] ?? 0)
      if (sign === '末') return [addDays(monday, 5), addDays(monday, 6)]
      const day = addDays(monday, '一二三四五六日'.indexOf(sign!.replace('天', '日')))
      // A weekday alone is the next one.
      return which || day >= today ? day : addDays(day, 7)
    },
  ],
  [
    /((?<!一)下下?|上|本|这)个?(?:周|星期|礼拜)/,
    ([, which], today) => {
      const monday = addDays(mondayOf(today), weekOffsets[which!] ?? 0)
      return [monday, addDays(monday, 6)]
    },
  ],
  [
    new RegExp(`${YEAR}(?:(下|本|这)个?|(${NUMBER}))月份?`),
    ([, year, which, month], today) => {
      const first = month ? nearestDay(today, numberOf(month), 1, year) : dayOfMonth(today, which, 1)
      return first && [first, addDays(dayOfMonth(first, '下', 1)!, -1)]
    },
  ],
]

/** The day, week or month that a sentence names, with the words for it. */
function daysIn(sentence: string, today: string) {
  for (const [words, read] of dayPatterns) {
    const match = words.exec(sentence)
    if (!match) continue
    const namedDays = read([...match], today)
    return { match, days: typeof namedDays === 'string' ? ([namedDays, namedDays] as [string, string]) : namedDays }
  }
  return undefined
}

const DAY_PART = '凌晨|清晨|早上|早晨|上午|中午|下午|傍晚|晚上|晚间|夜里'
const CLOCK = `(${DAY_PART})?\\s?(?:(\\d{1,2})[:：](\\d{2})|(${NUMBER})[点时](?![间候])(半|[一三]刻|${NUMBER}分|\\d{2}(?!\\d)|[二三四五]?十[一二三四五六七八九]?)?(?:钟|整(?!理))?)`
const clock = new RegExp(`${CLOCK}(?:\\s?[到至~—-]\\s?${CLOCK})?`)

const timeFirst = new RegExp(`^(?:请|麻烦|提醒|一下|我)*\\s?${CLOCK}`)
/** "提醒我下午3点开会", "11点半提醒我吃饭", but not "元旦上午9点": no day that was not recognised can stand before the time. */
export const beginsWithTime = (sentence: string): boolean => timeFirst.test(sentence)

const connector = new RegExp(`^\\s?(?:${CLOCK})?\\s?[到至和与、~—-]\\s?$`)
/** "周三" and "5日" after a first day mean the next such day after it. Other words, such as "下周三", count from today. */
const bareDay = new RegExp(`^(?:周|星期|礼拜|${NUMBER}\\s?[日号])`)
/** The last of several days, as in "周一到周三" and "明天和后天", from what stands after the first one. */
function lastDay(textAfter: string, first: string, today: string): string | undefined {
  const { match } = daysIn(textAfter, today) ?? {}
  if (!match || !connector.test(textAfter.slice(0, match.index))) return undefined
  const last = daysIn(textAfter, bareDay.test(match[0]) ? first : today)?.days?.[1]
  return last && last > first ? last : undefined
}

const minuteWords: Record<string, number> = { 半: 30, 一刻: 15, 三刻: 45 }

function timeOf([dayPart = '', hour24, minute24, hourWord, minuteWord = '']: (string | undefined)[], startTime = ''): string | undefined {
  const hourText = hour24 ?? hourWord
  if (!hourText) return undefined
  let hour = numberOf(hourText)
  const minute = minute24 ? Number(minute24) : (minuteWords[minuteWord] ?? (minuteWord ? numberOf(minuteWord.replace('分', '')) : 0))
  if (/下午|傍晚|晚|夜/.test(dayPart) ? hour < 12 : dayPart === '中午' && hour < 3) hour += 12
  // Without "上午" or "下午", hours before 7 are in the afternoon, and so is an end that would lie before the start.
  else if (!dayPart && !hourText.startsWith('0') && hour < (startTime ? Math.min(12, Number(startTime.slice(0, 2))) : 7)) hour += 12
  else if (dayPart === '凌晨' && hour === 12) hour = 0
  // "晚上12点" is the end of the named day, not its start.
  else if (/晚|夜/.test(dayPart) && hour === 12) return '23:59'
  return hour < 24 && minute < 60 ? `${String(hour).padStart(2, '0')}:${String(minute).padStart(2, '0')}` : undefined
}

const leadingWords = new RegExp(`^(?:\\s|${DAY_PART}|[和与跟及、到至~—-]|还有|以及|然后)*`)
/** Whether a task also names another day: where it or one of its clauses begins. "准备周三的开庭" has a day that belongs to the task. */
export const namesOtherDay = (task: string, day: string, today: string): boolean =>
  task.split(/[，。；]/).some((clause) => {
    const words = clause.replace(leadingWords, '')
    // "12月25日周五" names one day twice. "下个月续签" names none.
    const matches = [today, day].map((from) => daysIn(words, from)).filter((it) => it?.match.index === 0 && it.days?.[0] === it.days?.[1])
    return matches.length > 0 && !matches.some((it) => it!.days?.[0] === day)
  })

/** The sentence without these words, and without what ties them to it: "在…之前". */
function removeMatch(sentence: string, { 0: words, index }: RegExpExecArray): string {
  const textBefore = sentence.slice(0, index).replace(/[在于]$/, '')
  return textBefore + sentence.slice(index + words.length).replace(/^(?:[之以]前|前(?![往台去]))/, '')
}

/** Reads the day, week or month, and the time as people write them. */
export function whenIn(sentence: string, today: string): When {
  let rest = sentence
    .replace('元月', '1月')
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
    const textAfter = rest.slice(first.match.index + first.match[0].length)
    if (days) days = [days[0], lastDay(textAfter, days[1], today) ?? days[1]]
    rest = removeMatch(rest, first.match)
  }
  const clockMatch = clock.exec(rest)
  const time = clockMatch ? timeOf(clockMatch.slice(1, 6)) : undefined
  if (!clockMatch || !time) return { days, rest }
  const end = timeOf(clockMatch.slice(6), time)
  return { days, time, ...(end && end > time && { endTime: end }), rest: removeMatch(rest, clockMatch) }
}
