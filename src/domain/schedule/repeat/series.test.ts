import { describe, expect, test } from 'vitest'
import { daysWithin, firstDayFrom, lastDayUntil, type Series, takesPlaceOn } from './series'

const rule = (freq: string, overrides: object = {}) =>
  JSON.stringify({ freq, interval: 1, byDay: '', byMonth: '', byMonthDay: '', ...overrides })
const series = (first: string, text: string, overrides: Partial<Series> = {}): Series => ({
  first,
  last: '',
  rule: text,
  skipped: [],
  ...overrides,
})

describe('the days of a series', () => {
  test.each<[string, Series, string, string, string]>([
    ['every day', series('2026-04-07', rule('DAILY')), '2026-04-01', '2026-04-09', '07 08 09'],
    ['every third day', series('2026-04-07', rule('DAILY', { interval: '3' })), '2026-04-08', '2026-04-16', '10 13 16'],
    ['its own weekday', series('2026-04-07', rule('WEEKLY')), '2026-04-01', '2026-04-30', '07 14 21 28'],
    // Wednesday the 8th belongs to the first week, Monday the 13th does not.
    ['every other week', series('2026-04-08', rule('WEEKLY', { interval: 2, byDay: 'MO,WE' })), '2026-04-01', '2026-04-30', '08 20 22'],
    [
      'Sunday ends a week',
      series('2026-04-05', rule('WEEKLY', { interval: 2, byDay: 'SU,MO' })),
      '2026-04-01',
      '2026-04-30',
      '05 13 19 27',
    ],
    ['a first day beside the rule', series('2026-04-07', rule('WEEKLY', { byDay: 'FR' })), '2026-04-01', '2026-04-18', '07 10 17'],
    ['two days of the month', series('2026-04-01', rule('MONTHLY', { byMonthDay: '1,15' })), '2026-04-01', '2026-04-30', '01 15'],
    ['up to its last day', series('2026-04-07', rule('DAILY'), { last: '2026-04-09' }), '2026-04-01', '2026-04-30', '07 08 09'],
    ['without the skipped ones', series('2026-04-07', rule('DAILY'), { skipped: ['2026-04-08'] }), '2026-04-07', '2026-04-09', '07 09'],
    ['no interval', series('2026-04-07', rule('DAILY', { interval: '' })), '2026-04-07', '2026-04-08', '07 08'],
    ['no rule', series('2026-04-07', ''), '2026-04-01', '2026-04-30', '07'],
    ['a damaged rule', series('2026-04-07', '{"freq":"HOURLY"}'), '2026-04-01', '2026-04-30', '07'],
    ['a rule that is none', series('2026-04-07', 'null'), '2026-04-08', '2026-04-30', ''],
  ])('%s', (_, days, from, to, expected) => {
    expect(
      daysWithin(days, from, to)
        .map((day) => day.slice(8))
        .join(' '),
    ).toBe(expected)
  })

  test('months without a 31st and years without a 29 February have none', () => {
    const monthly = series('2026-01-31', rule('MONTHLY'))
    expect(daysWithin(monthly, '2026-01-01', '2026-07-31')).toEqual(['2026-01-31', '2026-03-31', '2026-05-31', '2026-07-31'])
    const yearly = series('2024-02-29', rule('YEARLY'))
    expect(firstDayFrom(yearly, '2024-03-01')).toBe('2028-02-29')
    expect(lastDayUntil(yearly, '2027-12-31')).toBe('2024-02-29')
  })
})

test.each<[string, Series, string, string | undefined, string | undefined]>([
  ['far between', series('2026-04-07', rule('YEARLY', { interval: 50 })), '2026-04-08', '2076-04-07', '2026-04-07'],
  ['in some months', series('2026-04-07', rule('DAILY', { byMonth: '2,11' })), '2027-04-08', '2027-11-01', '2027-02-28'],
  ['never again', series('2026-04-07', rule('YEARLY', { byMonth: '2', byMonthDay: '30' })), '2026-04-08', undefined, '2026-04-07'],
  ['long over', series('1960-04-05', rule('WEEKLY'), { last: '1960-04-20' }), '2199-12-31', undefined, '1960-04-19'],
  ['over', series('2026-04-07', rule('WEEKLY'), { last: '2026-04-20' }), '2026-05-01', undefined, '2026-04-14'],
  ['not begun', series('2026-04-07', rule('WEEKLY')), '2026-03-01', '2026-04-07', undefined],
  ['once', series('2026-04-07', ''), '2026-05-01', undefined, '2026-04-07'],
])('the next day and the latest day of a series are found: %s', (_, days, day, next, latest) => {
  expect([firstDayFrom(days, day), lastDayUntil(days, day)]).toEqual([next, latest])
})

test('takesPlaceOn() tells whether a series has a certain day, even a hundred years later', () => {
  const days = series('2026-04-07', rule('WEEKLY'), { skipped: ['2026-04-14'] })
  expect(['2026-04-07', '2026-04-14', '2026-04-15', '2126-04-09'].map((day) => takesPlaceOn(days, day))).toEqual([true, false, false, true])
})
