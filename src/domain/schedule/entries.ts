import type { MatterType } from '@/domain/matters/matters'
import { type ItemColour, readColour } from './colours'

/** An item of the schedule on one of its days, as the calendars list it. */
export interface CalendarEntry {
  id: number
  rcode: string
  title: string
  content: string
  /** The kind of matter to which it belongs; 0 none. */
  type: 0 | MatterType
  linkid: number
  hstatus: 0 | 1
  color: string
  huser: number
  huser_text: string
  /** The ids of those who help, joined by commas. */
  assit: string
  assit_text: string
  repeat_rule: string
  repeat_id: number
  /** The day on which it starts, as the item's page wants it. */
  date: string
  htime_text: string
  endtime_text: string
  start_ymd: string
  start_hi: string
  end_ymd: string
  status: number
}

/** The fields that every list of items has. */
export type ListedItem = Pick<CalendarEntry, 'rcode' | 'date' | 'title' | 'content' | 'type' | 'hstatus' | 'repeat_rule' | 'repeat_id'>

/** Whether somebody hosts the item or helps with it. */
export const isParticipant = (uid: number, { huser, assit }: Pick<CalendarEntry, 'huser' | 'assit'>) =>
  huser === uid || assit.split(',').includes(String(uid))

/** The entry's own colours. Undefined if the calendar shall use those for to-dos or for done items. */
export const entryColours = ({ color }: Pick<CalendarEntry, 'color'>): ItemColour | undefined => readColour(color)
