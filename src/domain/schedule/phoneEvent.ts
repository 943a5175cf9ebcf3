import { timestampOf } from '../time/clock'
import { minutesBetween } from './timeSpent'

interface ScheduledItem {
  title: string
  content: string
  htime: string
  endtime: string
  remind_time: string
}
const TWO_HOURS = 7_200_000

/** A schedule item as the phone's own calendar takes it. The link names the matter to which it belongs, or is empty. */
export function phoneEvent({ title, content, htime, endtime, remind_time }: ScheduledItem, matterText: string) {
  const start = timestampOf(htime)
  return {
    title,
    subtitle: matterText,
    description: matterText ? `[${matterText}]${content}` : content,
    dtstart: start,
    dtend: endtime ? timestampOf(endtime) : start + TWO_HOURS,
    inAdvance: remind_time ? minutesBetween(remind_time.slice(0, 16), htime) : 0,
  }
}
