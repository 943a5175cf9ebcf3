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
export function toTimeParts({ htime, endtime, remind_time }: Times) {
  const minutesFromStart = (time: string) => time && firmTime(time).diff(firmTime(htime || NO_START), 'minute')
  return { day: htime.slice(0, 10), hour: htime.slice(11), length: minutesFromStart(endtime), reminder: minutesFromStart(remind_time) }
}
export type TimeParts = ReturnType<typeof toTimeParts>

function toTimes({ day, hour, length, reminder }: TimeParts): Times {
  const htime = day ? `${day} ${hour}` : NO_START
  const timeAfterStart = (minutes: number | '') => (minutes === '' ? '' : firmTime(htime).add(minutes, 'minute').format('YYYY-MM-DD HH:mm'))
  return { htime, endtime: timeAfterStart(length), remind_time: timeAfterStart(reminder) }
}

/** Puts the times in place of their changed parts; the other parts are as in `storedParts`. */
export function withTimes(changes: Record<string, unknown>, storedParts: TimeParts): Record<string, unknown> {
  const otherChanges = Object.entries(changes).filter(([name]) => !(name in storedParts))
  if (otherChanges.length === Object.keys(changes).length) return changes
  return { ...Object.fromEntries(otherChanges), ...toTimes({ ...storedParts, ...changes }) }
}
