import { expect, test } from 'vitest'
import { dayMark } from '@/data/publicHolidays'
import { addDays } from './days'
import { lunarText } from './lunar'
import { weeksOfMonth } from './month'

test.each([
  ['2026-02', 4, '2026-02-01', '2026-02-28'],
  ['2025-03', 6, '2025-02-23', '2025-04-05'],
  ['2026-01', 5, '2025-12-28', '2026-01-31'],
])('%s has %s weeks, from %s to %s', (month, weeks, first, last) => {
  const grid = weeksOfMonth(month)
  expect([grid.length, grid[0]![0], grid.at(-1)![6]]).toEqual([weeks, first, last])
})

test.each([
  ['2025-10-06', '中秋节', '休'],
  ['2025-10-08', '十七', '休'],
  ['2025-10-11', '二十', '班'],
  ['2026-01-19', '腊月', undefined],
  ['2026-02-17', '春节', '休'],
  ['2025-07-25', '闰六月', undefined],
  ['2027-10-01', '国庆节', undefined],
])('the calendar shows %s as %s', (day, text, mark) => {
  expect([lunarText(day), dayMark(day)]).toEqual([text, mark])
})

test('two years have 61 days off and 11 extra working days', () => {
  const marks = Array.from({ length: 730 }, (_, at) => dayMark(addDays('2025-01-01', at)))
  expect([marks.filter((mark) => mark === '休').length, marks.filter((mark) => mark === '班').length]).toEqual([61, 11])
})
