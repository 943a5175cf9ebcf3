import { type Dayjs, firmTime } from '../time/clock'
import { weekdayName } from '../time/times'

interface TimedItem {
  /** "YYYY-MM-DD HH:mm", or empty. */
  htime: string
  endtime: string
}
export type PlannedTodo<T> = T & {
  /** The start of an item that began before today and still goes on; `htime` then holds its end. */
  kr_start: string
  /** The line above it: "03月12日" and "星期三". */
  date_text: string
  weekTxt: string
}

/** The to-dos in three sections: from today on, without a day, and overdue with the latest first. */
export function todoSections<T extends TimedItem>(rows: T[], now: Dayjs): { planned: PlannedTodo<T>[]; unplanned: T[]; expired: T[] } {
  const today = now.format('YYYY-MM-DD')
  const isCurrent = (row: T) => (row.endtime || row.htime) >= today
  const toPlannedTodo = (row: T): PlannedTodo<T> => {
    const isOngoing = row.endtime && row.htime < today
    const htime = isOngoing ? row.endtime : row.htime
    const day = firmTime(htime)
    return {
      ...row,
      htime,
      kr_start: isOngoing ? row.htime : '',
      date_text: day.format(day.isSame(now, 'year') ? 'MM月DD日' : 'YYYY年MM月DD日'),
      weekTxt: htime.startsWith(today) ? '今天' : weekdayName(htime),
    }
  }
  const rowsWithDay = rows.filter(({ htime }) => htime)
  return {
    planned: rowsWithDay
      .filter(isCurrent)
      .map(toPlannedTodo)
      .sort((a, b) => a.htime.localeCompare(b.htime)),
    unplanned: rows.filter(({ htime }) => !htime),
    expired: rowsWithDay.filter((row) => !isCurrent(row)).sort((a, b) => b.htime.localeCompare(a.htime)),
  }
}
