import { type ItemColor, readColor } from './colors'

/** An item of the schedule on one of its days, as the calendars list it. */
export interface CalendarEntry {
  id: number
  rcode: string
  title: string
  content: string
  linkid: number
  hstatus: 0 | 1
  color: string
  huser: number
  huser_text: string
  /** The ids of those who help, joined by commas. */
  assit: string
  repeat_rule: string
  repeat_id: number
  /** The day on which it starts, as the item's page wants it. */
  date: string
  htime_text: string
  start_ymd: string
  start_hi: string
  end_ymd: string
  status: number
}

/** Whether somebody hosts the item or helps with it. */
export const takesPart = (uid: number, { huser, assit }: Pick<CalendarEntry, 'huser' | 'assit'>) =>
  huser === uid || assit.split(',').includes(String(uid))

/** The colours in which an entry stands in a calendar: its own, else those of a to-do or of what is done. */
export const entryColors = ({ color }: Pick<CalendarEntry, 'color'>): ItemColor | undefined => readColor(color)
