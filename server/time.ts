const clock = new Intl.DateTimeFormat('sv-SE', { timeZone: 'Asia/Shanghai', dateStyle: 'short', timeStyle: 'medium' })
/** "YYYY-MM-DD HH:mm:ss", in the firm's own zone. */
export const now = (at = new Date()) => clock.format(at)
