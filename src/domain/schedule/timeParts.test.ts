import { expect, test } from 'vitest'
import { toTimeParts, withTimes } from './timeParts'

const times = (htime: string, endtime: string, remind_time: string) => ({ htime, endtime, remind_time })
const loadedTimes = times('2026-02-15 14:00', '2026-02-15 17:00', '2026-02-14 14:00')
/** A colleague has moved the hearing meanwhile. */
const storedTimes = times('2026-03-22 09:00', '2026-03-22 12:00', '2026-03-21 09:00')

test.each([
  ['the end', { endtime: '2026-02-15 18:00' }, times('2026-03-22 09:00', '2026-03-22 13:00', '2026-03-21 09:00')],
  ['no end', { endtime: '' }, times('2026-03-22 09:00', '', '2026-03-21 09:00')],
  ['the reminder', { remind_time: '2026-02-15 13:30' }, times('2026-03-22 09:00', '2026-03-22 12:00', '2026-03-22 08:30')],
  ['the hour', { htime: '2026-02-15 15:00' }, times('2026-03-22 15:00', '2026-03-22 17:00', '2026-03-21 14:00')],
  ['no start', { htime: '', endtime: '', remind_time: '' }, times('1970-01-01 08:00', '', '')],
  ['the title', {}, undefined],
])('a change applies to the day to which a colleague has moved the item meanwhile: %s', (_name, enteredTimes, expected) => {
  const loadedParts = toTimeParts(loadedTimes)
  const editedParts = toTimeParts({ ...loadedTimes, ...enteredTimes })
  const changes = Object.fromEntries(
    Object.entries(editedParts).filter(([name, value]) => value !== loadedParts[name as keyof typeof loadedParts]),
  )
  expect(withTimes({ title: '庭审', ...changes }, toTimeParts(storedTimes))).toEqual({ title: '庭审', ...expected })
})
