import dayjs, { type Dayjs } from 'dayjs'
import utc from 'dayjs/plugin/utc.js'

dayjs.extend(utc)

export type { Dayjs }

export const FIRM_OFFSET = 8 * 3_600_000

/**
 * A moment (now, unless another is given) in the firm's time, or a day or time from a text that is in the firm's time already.
 * The result counts in UTC, so that neither the phone's time zone nor summer time can change it.
 */
export const firmTime = (time: string | number = Date.now()): Dayjs => dayjs.utc(typeof time === 'string' ? time : time + FIRM_OFFSET)

/** "YYYY-MM-DD" */
export const firmToday = (): string => firmTime().format('YYYY-MM-DD')

/** The timestamp of a text in the firm's time, for everything that counts in the phone's own time. */
export const timestampOf = (text: string): number => firmTime(text).valueOf() - FIRM_OFFSET
