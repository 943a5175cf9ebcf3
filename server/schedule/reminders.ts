import { lastDayUntil } from '../../src/domain/schedule/repeat/series.ts'
import { addDays, daysBetween } from '../../src/domain/time/days.ts'
import { sendByChat } from '../people/letters.ts'
import { readSetting, saveSetting } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { peopleOf } from './access.ts'
import { dayOf, daysOf, items, type ScheduleItem } from './items.ts'
import { notifyOfItem } from './notices.ts'
import { nextOccurrence, type Occurrence, occurrenceOn } from './occurrences.ts'

const HAS_DUE_REMINDER = "hstatus = 0 AND remind_time > '' AND remind_time <= ?"

/** The latest day of a series whose reminder has come. */
function latestDueOccurrence(series: ScheduleItem, currentMinute: string): Occurrence | undefined {
  const isToday = series.remind_time.slice(11) <= currentMinute.slice(11)
  const lastReminderDay = addDays(dayOf(currentMinute), isToday ? 0 : -1)
  const day = lastDayUntil(daysOf(series), addDays(lastReminderDay, daysBetween(dayOf(series.remind_time), dayOf(series.htime))))
  return day === undefined ? undefined : occurrenceOn(series, day)
}

/** The reminders after one minute and up to another. A series that was missed several times comes once, with its last day. */
function dueOccurrences(previousMinute: string, currentMinute: string): Occurrence[] {
  const singleItems = items
    .where(`${HAS_DUE_REMINDER} AND remind_time > ? AND repeat_rule = ''`, [currentMinute, previousMinute])
    .map(nextOccurrence)
  const seriesOccurrences = items
    .where(`${HAS_DUE_REMINDER} AND repeat_rule > '' AND until >= ?`, [currentMinute, dayOf(previousMinute)])
    .flatMap((series) => latestDueOccurrence(series, currentMinute) ?? [])
  return [...singleItems, ...seriesOccurrences.filter(({ remind_time }) => remind_time > previousMinute)]
}

/** The minute of the last run in this process. */
let latestMinute: string | undefined

/** Host and assistants are reminded once, by a notice and, if they can be reached so, by chat. */
export function remindOfItems(currentMinute = now().slice(0, 16)) {
  const storedMinute = readSetting('reminded') ?? currentMinute
  // If the stored minute has not come yet, the clock was ahead before or is behind now: reminders go on by the present clock.
  const isAhead = storedMinute > currentMinute
  for (const item of dueOccurrences(isAhead ? (latestMinute ?? currentMinute) : storedMinute, currentMinute)) {
    const itemText = `${item.title}（${item.allday ? dayOf(item.htime) : item.htime}）`
    for (const user of notifyOfItem(item, peopleOf(item), `提醒：${itemText}`)) sendByChat(user, `日程提醒：${itemText}`)
  }
  latestMinute = currentMinute
  if (!isAhead) saveSetting('reminded', currentMinute)
}
