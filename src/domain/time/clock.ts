import dayjs, { type Dayjs } from 'dayjs'
import utc from 'dayjs/plugin/utc.js'

dayjs.extend(utc)

export type { Dayjs }

const AHEAD = 8 * 3_600_000

/**
 * What the firm's clocks show at a moment (now, unless another is given), or the day or time that a text of the firm names.
 * It is counted in UTC, which has every hour: neither the phone's zone nor anybody's summer time has a part in it.
 */
export const firmTime = (given: string | number = Date.now()): Dayjs => dayjs.utc(typeof given === 'string' ? given : given + AHEAD)

/** "YYYY-MM-DD" */
export const firmToday = (): string => firmTime().format('YYYY-MM-DD')

/** The moment that a text of the firm means, for what counts in the phone's own time. */
export const momentOf = (text: string): number => firmTime(text).valueOf() - AHEAD
