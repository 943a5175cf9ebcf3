import { afterAll, describe, expect, it } from 'vitest'
import { addDays, daysBetween, toChineseDate, toDurationTexts } from './days'

const originalZone = process.env.TZ
afterAll(() => {
  process.env.TZ = originalZone
})

// China had summer time from 1986 to 1991; New York changes its clocks at 2 in the morning, Havana at midnight.
describe.each(['Asia/Shanghai', 'America/New_York', 'America/Havana'])('with the phone in %s', (zone) => {
  it.each([
    ['1986-05-03', '1986-05-04', 1],
    ['1986-05-04', '1986-05-05', 1],
    ['1986-09-13', '1986-09-15', 2],
    ['1985-01-01', '1991-07-01', 2372],
    ['1991-07-01', '1991-12-31', 183],
    ['2024-02-28', '2024-03-01', 2],
    ['2023-02-28', '2023-03-01', 1],
    ['2024-03-09', '2024-03-11', 2],
    ['2024-03-01', '2024-03-01', 0],
  ])('%s to %s are %i days', (from, to, days) => {
    process.env.TZ = zone
    expect(daysBetween(from, to)).toBe(days)
    expect(addDays(from, days)).toBe(to)
    expect(addDays(to, -days)).toBe(from)
  })
})

it.each([
  [45, ['45天', '1月-15天', '6周3天']],
  [30, ['30天', '1月-0天', '4周2天']],
  [10, ['10天', '0月-10天', '1周3天']],
  [0, ['0天', '0月-0天', '0周0天']],
])('%i days in months and weeks', (days, expected) => expect(toDurationTexts(days)).toEqual(expected))

it('writes a day in words', () => expect(toChineseDate('2024-03-05')).toBe('2024年03月05日'))
