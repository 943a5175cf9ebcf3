import { addDays, daysBetween } from '../../src/domain/schedule/days.ts'
import { daysWithin, firstDayFrom, lastDayUntil, takesPlaceOn } from '../../src/domain/schedule/repeat/series.ts'
import type { Call } from '../call.ts'
import { type Condition, rows } from '../db.ts'
import { now } from '../people/accounts.ts'
import { day } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { itemOf } from './access.ts'
import { dayOf, daysOf, items, later, type ScheduleItem } from './items.ts'

/** An item as it stands on one of its days. */
export interface Occurrence extends ScheduleItem {
  /** The day on which it starts; empty without a time. */
  date: string
}

export function occurrenceOn(item: ScheduleItem, date: string): Occurrence {
  if (date === dayOf(item.htime)) return { ...item, date }
  const days = daysBetween(dayOf(item.htime), date)
  const [htime, endtime, remind_time] = [item.htime, item.endtime, item.remind_time].map((time) => later(time, days)) as [
    string,
    string,
    string,
  ]
  return { ...item, htime, endtime, remind_time, date }
}

export const today = () => now().slice(0, 10)

/** An item as lists show it that have one row for each: a series on its next day, once it is over on its last. */
export function nowOf(item: ScheduleItem): Occurrence {
  const days = daysOf(item)
  return occurrenceOn(item, item.repeat_rule ? (firstDayFrom(days, today()) ?? lastDayUntil(days, '9999-12-31')!) : days.first)
}

/** The occurrence that a request is about: an item's code names a series on one of its days, or a row of its own. */
export function occurrenceOf(call: Call, purpose: 'see' | 'edit' | 'del'): Occurrence {
  const item = itemOf(call, purpose, { rcode: call.id })
  const date = day(call.data.repeat_modify_date)
  if (!item.repeat_rule || !date) return nowOf(item)
  const changed = items.find({ repeat_id: item.id, replaces: date })
  if (changed) return nowOf(itemOf(call, purpose, { id: changed.id }))
  return takesPlaceOn(daysOf(item), date) ? occurrenceOn(item, date) : refuse('该日程已不存在')
}

const read = (found: Record<string, unknown>[]) => found.map(items.read)

/** What takes place in a period, in order of time; what has begun before it and still goes on is there too. */
export function occurrencesBetween(from: string, to: string, { text, values }: Condition): Occurrence[] {
  const starting = read(rows(`SELECT * FROM schedule_items WHERE ${text} AND htime >= ? AND htime < ?`, [...values, from, `${to} 99`]))
  const goingOn = read(rows(`SELECT * FROM schedule_items WHERE ${text} AND until >= ? AND htime < ?`, [...values, from, from]))
  return [...goingOn, ...starting]
    .flatMap((item) => {
      if (!item.repeat_rule) return nowOf(item)
      const length = item.endtime ? daysBetween(dayOf(item.htime), dayOf(item.endtime)) : 0
      return daysWithin(daysOf(item), addDays(from, -length), to).map((date) => occurrenceOn(item, date))
    })
    .sort((a, b) => (a.htime < b.htime ? -1 : Number(a.htime > b.htime)) || a.id - b.id)
}
