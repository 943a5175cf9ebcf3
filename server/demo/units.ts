import { now } from '../time.ts'

const DAY = 86_400_000
/** "YYYY-MM-DD" so many days from today. */
export const dayFromToday = (days: number) => now(new Date(Date.now() + days * DAY)).slice(0, 10)
/** An amount of yuan in fen, as it is stored. */
export const yuanToFen = (amount: number) => Math.round(amount * 100)
