import { daysWithin, firstDayFrom, lastDayUntil, takesPlaceOn } from '../../src/domain/schedule/repeat/series.ts'
import { addDays, daysBetween } from '../../src/domain/time/days.ts'
import type { Call } from '../call.ts'
import { readDay } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { type Condition, queryLongList } from '../storage/db.ts'
import { now } from '../time.ts'
import { itemOf } from './access.ts'
import { dayOf, daysOf, items, type ScheduleItem, shiftTime } from './items.ts'

/** An item as it stands on one of its days. */
export type OnDay<T> = T & {
  /** The day on which it starts; empty without a time. */
  date: string
}
export type Occurrence = OnDay<ScheduleItem>

export function occurrenceOn<T extends Pick<ScheduleItem, 'htime' | 'endtime' | 'remind_time'>>(item: T, date: string): OnDay<T> {
  if (date === dayOf(item.htime)) return { ...item, date }
  const days = daysBetween(dayOf(item.htime), date)
  const [htime, endtime, remind_time] = [item.htime, item.endtime, item.remind_time].map((time) => shiftTime(time, days)) as [
    string,
    string,
    string,
  ]
  return { ...item, htime, endtime, remind_time, date }
}

export const today = () => now().slice(0, 10)

/** An item for lists with one row for each: a series shows its next day, or its last one if it is over. */
export function nextOccurrence(item: ScheduleItem): Occurrence {
  const days = daysOf(item)
  return occurrenceOn(item, item.repeat_rule ? (firstDayFrom(days, today()) ?? lastDayUntil(days, '9999-12-31')!) : days.first)
}

/** A series on one of its days, also if this day belongs to an earlier part that was cut off. */
function findOccurrence(series: ScheduleItem, date: string): Occurrence | undefined {
  const changedRow = items.find({ repeat_id: series.id, replaces: date })
  if (changedRow) return nextOccurrence(changedRow)
  if (takesPlaceOn(daysOf(series), date)) return occurrenceOn(series, date)
  for (const part of items.all({ cut_from: series.id })) {
    const occurrence = findOccurrence(part, date)
    if (occurrence) return occurrence
  }
}

/** The occurrence that a request is about. The code is that of a series, with a day, or of a single item. */
export function occurrenceOf(call: Call, purpose: 'view' | 'edit' | 'del'): Occurrence {
  const { repeat_modify_date } = call.data
  const date = readDay(repeat_modify_date)
  const series = date ? items.find({ rcode: call.id }) : undefined
  const occurrence = series?.repeat_rule ? findOccurrence(series, date) : undefined
  // The day decides who may see it: the earlier part of a series that was cut may have other people.
  if (occurrence) {
    itemOf(call, purpose, { id: occurrence.id })
    return occurrence
  }
  const item = itemOf(call, purpose, { rcode: call.id })
  // The form that has just created a series names no day when it saves the series again.
  if (purpose === 'edit' && repeat_modify_date === undefined) return occurrenceOn(item, dayOf(item.htime))
  return item.repeat_rule && date ? refuse('该日程已不存在') : nextOccurrence(item)
}

const columns = [
  ...([
    'id',
    'rcode',
    'title',
    'content',
    'type',
    'linkid',
    'stage',
    'hstatus',
    'allday',
    'is_private',
    'color',
    'huser',
    'assit',
  ] as const),
  ...(['htime', 'endtime', 'remind_time', 'repeat_rule', 'repeat_end_date', 'skipped', 'repeat_id', 'created_at'] as const),
] as const
/** The columns that lists need. */
export type ItemSummary = Pick<ScheduleItem, (typeof columns)[number]>

/** Lists show only so many characters of the content. */
export const MAX_EXCERPT_LENGTH = 100
/** Limit for the items of a period: many times the busiest month of a large firm. */
const MAX_OCCURRENCES = 10_000

/**
 * The occurrences of a period in order of time, also those that began before it and still go on. Undefined if there are
 * more than `maxCount`.
 */
export function occurrencesUpTo(
  maxCount: number,
  from: string,
  to: string,
  { text, values }: Condition,
  contentLength = MAX_EXCERPT_LENGTH,
) {
  const selectedColumns = columns.map((name) => (name === 'content' ? 'substr(content, 1, ?) AS content' : name))
  const queryItems = (days: string, ...bounds: string[]) =>
    queryLongList<ItemSummary>(columns, `SELECT ${selectedColumns} FROM schedule_items WHERE ${text} AND ${days} LIMIT ?`, [
      contentLength,
      ...values,
      ...bounds,
      maxCount + 1,
    ])
  const occurrences: OnDay<ItemSummary>[] = []
  for (const item of [...queryItems('until >= ? AND htime < ?', from, from), ...queryItems('htime >= ? AND htime < ?', from, `${to} 99`)]) {
    if (item.repeat_rule) {
      const length = item.endtime ? daysBetween(dayOf(item.htime), dayOf(item.endtime)) : 0
      const days = daysWithin(daysOf(items.toRecord(item)), addDays(from, -length), to)
      for (const date of days) occurrences.push(occurrenceOn(item, date))
    } else occurrences.push(Object.assign(item, { date: dayOf(item.htime) }))
    if (occurrences.length > maxCount) return undefined
  }
  return occurrences.sort((a, b) => (a.htime < b.htime ? -1 : Number(a.htime > b.htime)) || a.id - b.id)
}

/** The same for calendars, which are refused when there are too many items. */
export const occurrencesBetween = (from: string, to: string, where: Condition): OnDay<ItemSummary>[] =>
  occurrencesUpTo(MAX_OCCURRENCES, from, to, where) ?? refuse(`日程超过${MAX_OCCURRENCES}项，请缩短查询的时间`)
