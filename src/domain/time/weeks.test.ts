import { expect, test } from 'vitest'
import { CURRENT_WEEK, daysOfWeek, weeksAround } from './weeks'

test.each([
  ['2026-12-28', '2026-12-28', '2027-01-03'],
  ['2026-12-27', '2026-12-21', '2026-12-27'],
])('the week of %s runs from %s to %s', (day, monday, sunday) => {
  const weeks = weeksAround(day)
  expect(weeks[CURRENT_WEEK]).toEqual({ monday, sunday })
  expect(daysOfWeek(weeks[CURRENT_WEEK]!)).toHaveLength(7)
  expect([weeks.length, weeks[0]!.monday]).toEqual([61, new Date(Date.parse(monday) - 210 * 86_400_000).toISOString().slice(0, 10)])
})
