import { expect, test } from 'vitest'
import { firmTime } from '../time/clock'
import { allDayLeads, availableLeads, leadOf, reminderAt, reminderRefusal, timedLeads } from './reminders'

const now = firmTime('2025-03-04 08:35')
const labels = (choices: typeof timedLeads, start: string) =>
  availableLeads(choices, start, now)
    .map(({ label }) => label)
    .join(' ')

test.each([
  ['2025-03-04 09:00', timedLeads, '不提醒 提前5分钟 提前10分钟'],
  ['2025-03-04 08:45', timedLeads, ''],
  ['2025-03-04 08:46', timedLeads, '不提醒'],
  ['', timedLeads, ''],
  ['2025-03-04 00:00', allDayLeads, '不提醒 当天 09:00'],
  ['2025-03-05 00:00', allDayLeads, '不提醒 当天 09:00 前一天 09:00'],
])('at 08:35, an item at "%s" offers the reminders %s', (start, choices, expected) => expect(labels(choices, start)).toBe(expected))

test.each([
  ['2025-03-05 10:00', '30', false, '2025-03-05 09:30'],
  ['2025-03-05 00:00', '2', true, '2025-03-04 09:00'],
  ['2025-03-05 00:00', '8', true, '2025-02-26 09:00'],
])('a reminder for %s with lead %s', (start, lead, isAllDay, expected) => expect(reminderAt(start, lead, isAllDay)).toBe(expected))

test('the lead of a stored reminder is recognised', () => {
  expect(leadOf(timedLeads, '2025-03-05 10:00', '2025-03-05 09:30:00', false)).toBe('30')
  expect(leadOf(allDayLeads, '2025-03-05 00:00', '2025-03-04 09:00', true)).toBe('2')
  expect(leadOf(timedLeads, '2025-03-05 10:00', '', false)).toBe('')
  expect(leadOf(timedLeads, '2025-03-05 10:00', '2025-03-05 09:12', false)).toBeUndefined()
})

test.each([
  ['2025-03-04 08:34', '办理时间小于当前时间，不适合提醒'],
  ['2025-03-04 08:45', '办理时间太接近现在，不适合提醒'],
  ['2025-03-04 08:46', undefined],
  ['', undefined],
])('an item at "%s" has no reminder if it starts too soon', (start, expected) => expect(reminderRefusal(start, now)).toBe(expected))
