import { firmTime } from '../time/clock'
import { NO_START } from '../time/times'

interface Times {
  htime: string
  endtime: string
  remind_time: string
}

/**
 * The times of an item in parts that two people can change independently: if a colleague moves the item, an end or a reminder that is
 * changed here keeps its distance from the start. `length` and `reminder` are minutes.
 */
export function partsOf({ htime, endtime, remind_time }: Times) {
  const fromStart = (time: string) => time && firmTime(time).diff(firmTime(htime || NO_START), 'minute')
  return { day: htime.slice(0, 10), hour: htime.slice(11), length: fromStart(endtime), reminder: fromStart(remind_time) }
}
export type TimeParts = ReturnType<typeof partsOf>

function timesOf({ day, hour, length, reminder }: TimeParts): Times {
  const htime = day ? `${day} ${hour}` : NO_START
  const after = (minutes: number | '') => (minutes === '' ? '' : firmTime(htime).add(minutes, 'minute').format('YYYY-MM-DD HH:mm'))
  return { htime, endtime: after(length), remind_time: after(reminder) }
}

/** Puts the times in place of their changed parts; the other parts are as in `stored`. */
export function withTimes(changed: Record<string, unknown>, stored: TimeParts): Record<string, unknown> {
  const others = Object.entries(changed).filter(([name]) => !(name in stored))
  if (others.length === Object.keys(changed).length) return changed
  return { ...Object.fromEntries(others), ...timesOf({ ...stored, ...changed }) }
}
