import { expect, test } from 'vitest'
import { firmTime } from '../time/clock'
import { defaultStart, endsTooEarly, type Span, toAllDaySpan, toTimedSpan, withEndDay, withStartDay } from './span'

const span = (htime: string, endtime = '', allday: 0 | 1 = 0): Span => ({ htime, endtime, allday })
const at = (time: string) => firmTime(`2025-03-05 ${time}`)

test.each([
  ['14:20', '2025-03-05', '2025-03-05 15:00'],
  ['23:40', '2025-03-05', '2025-03-05 23:00'],
  ['14:20', '2025-03-07', '2025-03-07 09:00'],
  ['14:20', undefined, '2025-03-05 09:00'],
  ['14:20', 'none', ''],
])('at %s an item planned for %s starts at "%s"', (time, day, start) => {
  expect(defaultStart(day, at(time))).toBe(start)
})

test.each([
  [span('2025-03-05 10:00', '2025-03-06 11:00'), span('2025-03-05 00:00', '2025-03-06 23:59', 1)],
  [span('2025-03-05 10:00'), span('2025-03-05 00:00', '2025-03-05 23:59', 1)],
  [span(''), span('', '', 1)],
])('%j lasts all day as %j', (previousSpan, expected) => {
  expect(toAllDaySpan(previousSpan)).toEqual(expected)
})

test.each([
  ['14:20', span('2025-03-05 00:00', '2025-03-05 23:59', 1), span('2025-03-05 15:00', '2025-03-05 16:00')],
  ['22:15', span('2025-03-05 00:00', '2025-03-05 23:59', 1), span('2025-03-05 23:00', '2025-03-06 00:00')],
  ['23:10', span('2025-03-05 00:00', '2025-03-05 23:59', 1), span('2025-03-05 23:00', '2025-03-05 23:30')],
  ['14:20', span('2025-03-05 00:00', '', 1), span('2025-03-05 15:00')],
  ['14:20', span('2025-03-08 00:00', '2025-03-09 23:59', 1), span('2025-03-08 09:00', '2025-03-09 10:00')],
])('at %s %j no longer lasts all day: %j', (time, previousSpan, expected) => {
  expect(toTimedSpan(previousSpan, at(time))).toEqual(expected)
  expect(endsTooEarly(expected)).toBe(false)
})

test('a new start day keeps the time, and a new end comes after the start', () => {
  expect(withStartDay(span('2025-03-05 10:30'), '2025-03-07').htime).toBe('2025-03-07 10:30')
  expect(withStartDay(span(''), '2025-03-07').htime).toBe('2025-03-07 09:00')
  expect(withStartDay(span('2025-03-05 00:00', '', 1), '2025-03-07').htime).toBe('2025-03-07 00:00')
  const endAfter = (start: string, end = '') => withEndDay(span(start, end), '2025-03-07').endtime
  expect([
    endAfter('2025-03-07 10:30'),
    endAfter('2025-03-07 23:30'),
    endAfter('2025-03-05 10:30'),
    endAfter('2025-03-07 10:30', '2025-03-08 17:00'),
  ]).toEqual(['2025-03-07 11:00', '2025-03-07 23:59', '2025-03-07 09:00', '2025-03-07 17:00'])
  expect(endsTooEarly(span('2025-03-07 10:30', endAfter('2025-03-07 10:30')))).toBe(false)
})
