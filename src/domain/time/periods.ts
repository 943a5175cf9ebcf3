import type { Dayjs } from './clock'

/** 1 today, 2 this week from Monday to Sunday, 3 this month. */
export type Period = 1 | 2 | 3
export const periodNames: Record<Period, string> = { 1: '今日', 2: '本周', 3: '本月' }

export function periodRange(period: Period, today: Dayjs): { start_time: string; end_time: string } {
  const monday = today.subtract((today.day() + 6) % 7, 'day')
  const [start, end] = {
    1: [today, today],
    2: [monday, monday.add(6, 'day')],
    3: [today.startOf('month'), today.endOf('month')],
  }[period] as [Dayjs, Dayjs]
  return { start_time: start.format('YYYY-MM-DD'), end_time: end.format('YYYY-MM-DD') }
}
