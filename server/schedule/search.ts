import { firstDayFrom, lastDayUntil } from '../../src/domain/schedule/repeat/series.ts'
import { addDays, daysBetween } from '../../src/domain/time/days.ts'
import type { Call } from '../call.ts'
import { isOn, readDay, readInteger, readRecord } from '../readers.ts'
import { likePattern } from '../storage/db.ts'
import { itemsInSpace } from './access.ts'
import { dayOf, daysOf, items, type ScheduleItem } from './items.ts'
import { createLinkLookup, toCalendarEntries } from './itemViews.ts'
import { nextOccurrence, type Occurrence, occurrenceOn, today } from './occurrences.ts'

const MAX_RESULTS = 500

interface DayRange {
  start: string
  end: string
}
const readDayRange = (text: string | undefined): DayRange => {
  const { start, end } = readRecord(text)
  return { start: readDay(start), end: readDay(end) }
}

const latestDay = (...days: string[]) => days.sort().at(-1)!

/** The day of a series that a search shows: the next one in the requested range, or else the latest. */
function occurrenceWithin(series: ScheduleItem, startRange: DayRange, endRange: DayRange): Occurrence | undefined {
  if (!series.endtime && (endRange.start || endRange.end)) return undefined
  const length = series.endtime ? daysBetween(dayOf(series.htime), dayOf(series.endtime)) : 0
  const startDayFor = (date: string) => date && addDays(date, -length)
  const from = latestDay(startRange.start, startDayFor(endRange.start))
  const to = [startRange.end, startDayFor(endRange.end)].filter(Boolean).sort()[0] ?? '9999-12-31'
  const days = daysOf(series)
  const nextDay = firstDayFrom(days, latestDay(from, today()))
  const day = nextDay && nextDay <= to ? nextDay : lastDayUntil(days, to)
  return day && day >= from ? occurrenceOn(series, day) : undefined
}

/** Limits for times as texts. From "0" on, all items with a time are found. */
const timeBounds = ({ start, end }: DayRange) => [start || (end && '0'), `${end || '9999'} 99`]

/** Finds items by words, matter and days. A series is found once, on one of its days. */
export function searchItems(call: Call) {
  const { keyword, type, is_team, orderBy, orderDesc } = call.data
  const startRange = readDayRange(call.data.htime)
  const endRange = readDayRange(call.data.endtime)
  const visibleItems = itemsInSpace(call, isOn(is_team))
  const pattern = keyword?.trim() ? likePattern(keyword) : ''
  const matterType = type && type !== 'null' ? readInteger(type, { to: 3 }) : -1
  const isByTime = orderBy === 'htime'
  const isAscending = orderDesc === 'false'
  // The words may be in any item: reading the whole table in its order is faster than by an index.
  const foundItems = items.where(
    `id IN (SELECT id FROM schedule_items NOT INDEXED WHERE ${visibleItems.text} AND (? = '' OR title LIKE ? ESCAPE '\\' OR content LIKE ? ESCAPE '\\') AND (? < 0 OR type = ?)
     AND (repeat_rule > '' OR (htime >= ? AND htime <= ? AND endtime >= ? AND endtime <= ?))
     ORDER BY ${isByTime ? `repeat_rule > '' DESC, htime ${isAscending ? 'ASC' : 'DESC'}` : 'id DESC'} LIMIT ${MAX_RESULTS})`,
    [...visibleItems.values, pattern, pattern, pattern, matterType, matterType, ...timeBounds(startRange), ...timeBounds(endRange)],
  )

  const occurrences = foundItems.flatMap((item) =>
    item.repeat_rule ? (occurrenceWithin(item, startRange, endRange) ?? []) : nextOccurrence(item),
  )
  occurrences.sort((a, b) => (isByTime ? a.htime.localeCompare(b.htime) * (isAscending ? 1 : -1) : b.id - a.id))
  const linkOf = createLinkLookup(occurrences, call.user)
  return toCalendarEntries(occurrences).map((row, at) => ({ ...row, link_name: linkOf(occurrences[at]!)?.name ?? '' }))
}
