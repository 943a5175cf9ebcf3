import { expect, test } from 'vitest'
import { moveSeries } from './moveSeries'
import { daysWithin, type Series } from './series'

const rule = (freq: string, overrides: object = {}) =>
  JSON.stringify({ freq, interval: 1, byDay: '', byMonth: '', byMonthDay: '', ...overrides })

// The first six days from then on, each as month and day.
const firstSixDays = (series: Series) =>
  daysWithin(series, series.first, `${Number(series.first.slice(0, 4)) + 3}-12-31`)
    .slice(0, 6)
    .map((day) => day.slice(5))
    .join(' ')

test.each<[string, Partial<Series>, string, string, string]>([
  ['weekdays shift along', { rule: rule('WEEKLY', { byDay: 'TU,SU' }) }, '2026-04-12', '2026-04-13', '04-08 04-13 04-15 04-20 04-22 04-27'],
  [
    'skipped days go along',
    { rule: rule('WEEKLY'), skipped: ['2026-04-14'] },
    '2026-04-21',
    '2026-04-22',
    '04-08 04-22 04-29 05-06 05-13 05-20',
  ],
  ['its last day goes along', { rule: rule('WEEKLY'), last: '2026-04-21' }, '2026-04-14', '2026-04-16', '04-09 04-16 04-23'],
  ['every other day', { rule: rule('DAILY', { interval: 2 }), last: '2026-04-11' }, '2026-04-09', '2026-04-10', '04-08 04-10 04-12'],
  ['every month, to another date', { rule: rule('MONTHLY'), last: '2026-06-30' }, '2026-05-07', '2026-05-20', '04-20 05-20 06-20'],
  [
    'twice a month, with only one date changed',
    { rule: rule('MONTHLY', { byMonthDay: '7,21' }), skipped: ['2026-04-21', '2026-05-07'] },
    '2026-05-21',
    '2026-05-23',
    '04-07 05-23 06-07 06-23 07-07 07-23',
  ],
  [
    'into the next month',
    { first: '2026-01-31', rule: rule('MONTHLY'), skipped: ['2026-03-31'] },
    '2026-05-31',
    '2026-06-01',
    '02-01 03-01 05-01 06-01 07-01 08-01',
  ],
  ['to a date that the first month lacks', { rule: rule('MONTHLY') }, '2026-05-07', '2026-05-31', '05-31 07-31 08-31 10-31 12-31 01-31'],
  ['to an earlier date, with no extra day', { rule: rule('MONTHLY'), last: '2026-06-05' }, '2026-05-07', '2026-05-02', '04-02 05-02'],
  ['every year', { rule: rule('YEARLY'), skipped: ['2027-04-07'] }, '2026-04-07', '2026-05-08', '05-08 05-08 05-08'],
  [
    'twice a year',
    { rule: rule('YEARLY', { byMonth: '4,9' }), skipped: ['2026-09-07'] },
    '2027-04-07',
    '2027-05-07',
    '05-07 05-07 09-07 05-07 09-07 05-07',
  ],
  [
    'every other week, into the next week',
    { rule: rule('WEEKLY', { interval: 2, byDay: 'TU,SU' }) },
    '2026-04-12',
    '2026-04-13',
    '04-13 04-15 04-27 04-29 05-11 05-13',
  ],
  [
    'every other month, into a month between',
    { rule: rule('MONTHLY', { interval: 2, byMonthDay: '7,21' }) },
    '2026-06-21',
    '2026-07-01',
    '05-01 05-07 07-01 07-07 09-01 09-07',
  ],
  [
    'past its last day',
    { rule: rule('MONTHLY', { byMonthDay: '7,21' }), last: '2026-05-10' },
    '2026-05-07',
    '2026-06-21',
    '04-21 05-21 06-21',
  ],
  ['a damaged rule', { rule: 'x' }, '2026-04-07', '2026-04-09', '04-09'],
])('a series moves with one of its days: %s', (_, overrides, from, to, expected) => {
  const series = { first: '2026-04-07', last: '', rule: '', skipped: [], ...overrides }
  expect(firstSixDays(moveSeries(series, from, to).series)).toBe(expected)
})
