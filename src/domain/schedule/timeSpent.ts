import { firmTime } from '../time/clock'

/** Time spent is kept in whole minutes; the user sees and types it in one of these. */
export type TimeUnit = 'minute' | 'hour'
export const timeUnits: Record<TimeUnit, string> = { hour: '小时', minute: '分钟' }

/** 0 minutes are "0", not "0.00", so that the user can type on behind it. */
export const spentText = (minutes: number, unit: TimeUnit, decimals: number): string =>
  minutes && unit === 'hour' ? (minutes / 60).toFixed(decimals) : String(minutes)

/** NaN for a text that is no number. */
export const spentMinutes = (text: string, unit: TimeUnit): number => Math.round(Number(text) * (unit === 'hour' ? 60 : 1))

export const minutesBetween = (start: string, end: string): number => Math.max(0, firmTime(end).diff(firmTime(start), 'minute'))
