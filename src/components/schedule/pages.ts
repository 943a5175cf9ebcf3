import { ACA } from '@/api'
import { modal, navigateTo, type Values } from '@/container'
import type { CalendarEntry } from '@/domain/schedule/entries'

const page = 'packageOther/calendar/create'

/** Opens an item on the day on which a calendar shows it. */
export const openEntry = ({ rcode, date, repeat_id, repeat_rule }: Pick<CalendarEntry, 'rcode' | 'date' | 'repeat_id' | 'repeat_rule'>) =>
  navigateTo(page, { code: rcode, repeat_modify_date: date, no_repeat: !repeat_id && !repeat_rule })

/** Begins a new item. */
export const openNewItem = (query?: Values) =>
  ACA('addCalendarProcess') ? navigateTo(page, query) : modal({ text: '无权限操作！', cancel: false })
