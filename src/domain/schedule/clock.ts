const AHEAD = 8 * 60

/**
 * Now, or another moment, on the firm's clock: the local fields of this date are those at UTC+8, whatever the phone's own zone.
 * All texts with a day or a time are the firm's, and only such dates are compared with them.
 */
export function firmTime(moment = Date.now()): Date {
  const shown = new Date(moment)
  shown.setMinutes(shown.getMinutes() + shown.getTimezoneOffset() + AHEAD)
  return shown
}

/** The moment that "YYYY-MM-DD HH:mm" means, for what counts in the phone's own time. */
export const momentOf = (text: string): number => Date.parse(`${text.slice(0, 16).replace(' ', 'T')}+08:00`)
