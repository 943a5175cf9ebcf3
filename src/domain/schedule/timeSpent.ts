import { firmTime } from '../time/clock'

/** Time spent is kept in whole minutes; the user sees and types it in one of these. */
export type TimeUnit = 'minute' | 'hour'
export const timeUnits: Record<TimeUnit, string> = { hour: '小时', minute: '分钟' }

/** None is a plain "0" in both units: typing goes on behind it. */
export const spentText = (minutes: number, unit: TimeUnit, decimals: number): string =>
  minutes && unit === 'hour' ? (minutes / 60).toFixed(decimals) : String(minutes)

/** No number for a text that is none. */
export const spentMinutes = (text: string, unit: TimeUnit): number => Math.round(Number(text) * (unit === 'hour' ? 60 : 1))

export const minutesBetween = (start: string, end: string): number => Math.max(0, firmTime(end).diff(firmTime(start), 'minute'))
