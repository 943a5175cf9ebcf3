import { FIRM_OFFSET } from '../src/domain/time/clock.ts'

/** "YYYY-MM-DD HH:mm:ss", in the firm's own zone. */
export const now = (at = new Date()) => new Date(at.getTime() + FIRM_OFFSET).toISOString().slice(0, 19).replace('T', ' ')
