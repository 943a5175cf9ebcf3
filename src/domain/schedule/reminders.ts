import { type Dayjs, firmTime } from '../time/clock'

/** How long before the start somebody is reminded: minutes, or for all-day items days with 1 for the day itself. */
export interface ReminderLead {
  label: string
  value: string
}

const toReminderLeads = (labels: Record<string, string>): ReminderLead[] => [
  { label: '不提醒', value: '' },
  ...Object.entries(labels).map(([value, label]) => ({ label, value })),
]
export const timedLeads = toReminderLeads({
  5: '提前5分钟',
  10: '提前10分钟',
  30: '提前30分钟',
  60: '提前1小时',
  120: '提前2小时',
  720: '提前12小时',
  1440: '提前1天',
  2880: '提前2天',
  10080: '提前1周',
  43200: '提前1个月',
})
export const allDayLeads = toReminderLeads({ 1: '当天 09:00', 2: '前一天 09:00', 3: '前两天 09:00', 8: '前一周 09:00' })

const MIN_LEAD = 10 * 60_000
/** A reminder has to lie more than ten minutes ahead. */
const isAhead = (moment: string, now: Dayjs) => firmTime(moment).diff(now) > MIN_LEAD

/** The moment of a reminder, counted back from "YYYY-MM-DD HH:mm". */
export function reminderAt(start: string, lead: string, isAllDay: boolean): string {
  if (!isAllDay) return firmTime(start).subtract(Number(lead), 'minute').format('YYYY-MM-DD HH:mm')
  return firmTime(start)
    .subtract(Number(lead) - 1, 'day')
    .format('YYYY-MM-DD 09:00')
}

/** The choices whose reminder still lies ahead; none without a start. */
export const availableLeads = (choices: ReminderLead[], start: string, now: Dayjs): ReminderLead[] =>
  start ? choices.filter(({ value }) => isAhead(reminderAt(start, value, choices === allDayLeads), now)) : []

/** The lead that gives this reminder; undefined if no choice does. */
export const leadOf = (choices: ReminderLead[], start: string, reminder: string, isAllDay: boolean): string | undefined =>
  choices.find(({ value }) => (value && reminderAt(start, value, isAllDay)) === reminder.slice(0, 16))?.value

/** Why an item with this start cannot have a reminder any more; undefined if it can. */
export function reminderRefusal(start: string, now: Dayjs): string | undefined {
  if (!start || isAhead(start, now)) return undefined
  return firmTime(start).isBefore(now) ? '办理时间小于当前时间，不适合提醒' : '办理时间太接近现在，不适合提醒'
}
