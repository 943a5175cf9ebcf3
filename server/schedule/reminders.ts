import { lastDayUntil } from '../../src/domain/schedule/repeat/series.ts'
import { addDays, daysBetween } from '../../src/domain/time/days.ts'
import { sendLetter } from '../people/letters.ts'
import { readSetting, saveSetting } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { peopleOf } from './access.ts'
import { dayOf, daysOf, items, type ScheduleItem } from './items.ts'
import { tell } from './notices.ts'
import { nowOf, type Occurrence, occurrenceOn } from './occurrences.ts'

const open = "hstatus = 0 AND remind_time > '' AND remind_time <= ?"

/** The latest day of a series whose reminder has come. */
function latestReminded(series: ScheduleItem, until: string): Occurrence | undefined {
  const isToday = series.remind_time.slice(11) <= until.slice(11)
  const reminded = addDays(dayOf(until), isToday ? 0 : -1)
  const day = lastDayUntil(daysOf(series), addDays(reminded, daysBetween(dayOf(series.remind_time), dayOf(series.htime))))
  return day === undefined ? undefined : occurrenceOn(series, day)
}

/** The reminders after one minute and up to another. A series that was missed several times comes once, with its last day. */
function dueBetween(after: string, until: string): Occurrence[] {
  const single = items.where(`${open} AND remind_time > ? AND repeat_rule = ''`, [until, after]).map(nowOf)
  const repeated = items
    .where(`${open} AND repeat_rule > '' AND until >= ?`, [until, dayOf(after)])
    .flatMap((series) => latestReminded(series, until) ?? [])
  return [...single, ...repeated.filter(({ remind_time }) => remind_time > after)]
}

/** Host and assistants are reminded once, by a notice and, if they can be reached so, by chat. */
export function remindOfItems(until = now().slice(0, 16)) {
  const after = readSetting('reminded') ?? until
  for (const item of dueBetween(after, until)) {
    const about = `${item.title}（${item.allday ? dayOf(item.htime) : item.htime}）`
    for (const user of tell(item, peopleOf(item), `提醒：${about}`)) sendLetter(user, ['微信'], `日程提醒：${about}`)
  }
  if (until >= after) saveSetting('reminded', until)
}
