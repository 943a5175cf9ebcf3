import { firstDayFrom, lastDayUntil } from '../../src/domain/schedule/repeat/series.ts'
import { addDays, daysBetween } from '../../src/domain/time/days.ts'
import type { Call } from '../call.ts'
import { isOn, readDay, readInteger, readRecord } from '../readers.ts'
import { likePattern } from '../storage/db.ts'
import { itemsHere } from './access.ts'
import { dayOf, daysOf, items, type ScheduleItem } from './items.ts'
import { nowOf, type Occurrence, occurrenceOn, today } from './occurrences.ts'
import { entries, linksOf } from './shown.ts'

const MOST = 500

interface Range {
  start: string
  end: string
}
const rangeIn = (text: string | undefined): Range => {
  const { start, end } = readRecord(text)
  return { start: readDay(start), end: readDay(end) }
}

const latest = (...days: string[]) => days.sort().at(-1)!

/** The day of a series that a search shows: the next one in the asked range, or else the latest. */
function dayWithin(series: ScheduleItem, starts: Range, ends: Range): Occurrence | undefined {
  if (!series.endtime && (ends.start || ends.end)) return undefined
  const length = series.endtime ? daysBetween(dayOf(series.htime), dayOf(series.endtime)) : 0
  const earlier = (date: string) => date && addDays(date, -length)
  const from = latest(starts.start, earlier(ends.start))
  const to = [starts.end, earlier(ends.end)].filter(Boolean).sort()[0] ?? '9999-12-31'
  const days = daysOf(series)
  const next = firstDayFrom(days, latest(from, today()))
  const shown = next && next <= to ? next : lastDayUntil(days, to)
  return shown && shown >= from ? occurrenceOn(series, shown) : undefined
}

/** Limits for times as texts. From "0" on, all items with a time are found. */
const bounds = ({ start, end }: Range) => [start || (end && '0'), `${end || '9999'} 99`]

/** Finds items by words, matter and days. A series is found once, on one of its days. */
export function searchItems(call: Call) {
  const { keyword, type, is_team, orderBy, orderDesc } = call.data
  const starts = rangeIn(call.data.htime)
  const ends = rangeIn(call.data.endtime)
  const here = itemsHere(call, isOn(is_team))
  const words = keyword?.trim() ? likePattern(keyword) : ''
  const kind = type && type !== 'null' ? readInteger(type, { to: 3 }) : -1
  const byTime = orderBy === 'htime'
  const isRising = orderDesc === 'false'
  // The words may be in any item: reading the whole table in its order is faster than by an index.
  const found = items.where(
    `id IN (SELECT id FROM schedule_items NOT INDEXED WHERE ${here.text} AND (? = '' OR title LIKE ? ESCAPE '\\' OR content LIKE ? ESCAPE '\\') AND (? < 0 OR type = ?)
     AND (repeat_rule > '' OR (htime >= ? AND htime <= ? AND endtime >= ? AND endtime <= ?))
     ORDER BY ${byTime ? `repeat_rule > '' DESC, htime ${isRising ? 'ASC' : 'DESC'}` : 'id DESC'} LIMIT ${MOST})`,
    [...here.values, words, words, words, kind, kind, ...bounds(starts), ...bounds(ends)],
  )

  const shown = found.flatMap((item) => (item.repeat_rule ? (dayWithin(item, starts, ends) ?? []) : nowOf(item)))
  shown.sort((a, b) => (byTime ? a.htime.localeCompare(b.htime) * (isRising ? 1 : -1) : b.id - a.id))
  const links = linksOf(shown, call.user)
  return entries(shown).map((row, at) => ({ ...row, link_name: links(shown[at]!)?.name ?? '' }))
}
