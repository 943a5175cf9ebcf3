import { firmTime } from './clock.ts'

/** The start that a request sends for a to-do without a time. Answers have 0 instead. */
export const NO_START = '1970-01-01 08:00'

/** "YYYY-MM-DD HH:mm" of the seconds in an answer; empty for 0. */
export const timeText = (seconds: number): string => (seconds ? firmTime(seconds * 1000).format('YYYY-MM-DD HH:mm') : '')

const weekdayNames = ['星期日', '星期一', '星期二', '星期三', '星期四', '星期五', '星期六']
export const weekdayName = (day: string): string => weekdayNames[firmTime(day).day()]!

/** "2025-03-05 09:00" as "3月5日 星期三". */
export const dateLabel = (time: string): string => (time ? `${firmTime(time).format('M月D日')} ${weekdayName(time)}` : '')

/** The day for which a new item is planned: "03月05日星期三". */
export const plannedLabel = (day: string): string => firmTime(day).format('MM月DD日') + weekdayName(day)

/** Whether an entry of a calendar is shown on a day: from its first one to the one on which it ends, be it at 00:00. */
export const coversDay = ({ start_ymd, end_ymd }: { start_ymd: string; end_ymd: string }, day: string): boolean =>
  day >= start_ymd && day <= (end_ymd || start_ymd)
