import { type Dayjs, firmTime } from '../time/clock'
import { weekdayName } from '../time/times'

interface Timed {
  /** "YYYY-MM-DD HH:mm", or empty. */
  htime: string
  endtime: string
}
export type Planned<T> = T & {
  /** The start of an item that began before today and still goes on; `htime` then holds its end. */
  kr_start: string
  /** The line above it: "03月12日" and "星期三". */
  date_text: string
  weekTxt: string
}

/** The to-dos in three sections: from today on, without a day, and overdue with the latest first. */
export function todoSections<T extends Timed>(rows: T[], now: Dayjs): { planned: Planned<T>[]; unplanned: T[]; expired: T[] } {
  const today = now.format('YYYY-MM-DD')
  const inTime = (row: T) => (row.endtime || row.htime) >= today
  const planned = (row: T): Planned<T> => {
    const goesOn = row.endtime && row.htime < today
    const htime = goesOn ? row.endtime : row.htime
    const day = firmTime(htime)
    return {
      ...row,
      htime,
      kr_start: goesOn ? row.htime : '',
      date_text: day.format(day.isSame(now, 'year') ? 'MM月DD日' : 'YYYY年MM月DD日'),
      weekTxt: htime.startsWith(today) ? '今天' : weekdayName(htime),
    }
  }
  const timed = rows.filter(({ htime }) => htime)
  return {
    planned: timed
      .filter(inTime)
      .map(planned)
      .sort((a, b) => a.htime.localeCompare(b.htime)),
    unplanned: rows.filter(({ htime }) => !htime),
    expired: timed.filter((row) => !inTime(row)).sort((a, b) => b.htime.localeCompare(a.htime)),
  }
}
