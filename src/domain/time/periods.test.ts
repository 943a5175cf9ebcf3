import { expect, test } from 'vitest'
import { firmTime } from './clock'
import { type Period, periodRange } from './periods'

test.each<[string, Period, string, string]>([
  ['2026-12-22', 1, '2026-12-22', '2026-12-22'],
  ['2026-12-20', 2, '2026-12-14', '2026-12-20'],
  ['2026-12-21', 2, '2026-12-21', '2026-12-27'],
  ['2026-12-31', 2, '2026-12-28', '2027-01-03'],
  ['2028-02-10', 3, '2028-02-01', '2028-02-29'],
])('on %s period %i runs from %s to %s', (today, period, start_time, end_time) => {
  expect(periodRange(period, firmTime(today))).toEqual({ start_time, end_time })
})
