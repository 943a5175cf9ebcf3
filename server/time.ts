const TIME_DIFFERENCE = 8 * 3_600_000
/** "YYYY-MM-DD HH:mm:ss", in the firm's own zone. */
export const now = (at = new Date()) => new Date(at.getTime() + TIME_DIFFERENCE).toISOString().slice(0, 19).replace('T', ' ')
