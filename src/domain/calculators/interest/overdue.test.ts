import { describe, expect, it } from 'vitest'
import { lprList, rateList } from '@/data/lending-rates'
import { addDays, daysBetween } from '../../time/days'
import { type InterestPeriod, interestAtOwnRate, interestOverPeriods, type OverdueDebt, sumPeriods } from './overdue'

const debt: OverdueDebt = {
  amount: '100000',
  startTime: '',
  endTime: '',
  yearDays: '360',
  rateType: 'benchmark',
  rate: '',
  method: 'segments',
  row: '',
  term: '2',
  lprMethod: 'segments',
  lprRow: '',
  lprTerm: '1',
}
const periodText = ({ start, end, days, rate, money }: InterestPeriod) => [start, end, days, rate, money].join(' ')
function calculateInterest(startTime: string, endTime: string, choices: Partial<OverdueDebt> = {}) {
  const { benchmark, lpr } = interestOverPeriods({ ...debt, startTime, endTime, ...choices })
  return { benchmark: benchmark.periods.map(periodText), lpr: lpr.periods.map(periodText), refusals: [benchmark.refusal, lpr.refusal] }
}

it('knows the days on which the rates changed', () => {
  expect([rateList.length, lprList.length]).toEqual([40, 68])
  expect(rateList.slice(0, 34).every(({ rates }) => rates.length === 5)).toBe(true)
  expect(rateList.slice(34).every(({ rates }) => rates.length === 3)).toBe(true)
  const lengthOf = (rows: typeof rateList, row: number) => daysBetween(rows[row - 1]!.start, rows[row]!.start)
  expect([1, 2, 3, 12, 34, 39].map((row) => lengthOf(rateList, row))).toEqual([755, 57, 539, 987, 869, 59])
  expect([36, 48, 50, 53, 54, 55, 56, 57, 59, 65].map((row) => lengthOf(lprList, row))).toEqual([33, 32, 30, 33, 29, 29, 33, 28, 32, 31])
})

describe('interest at the benchmark rate', () => {
  it.each([
    ['2015-10-01', '2015-10-31', ['2015-10-01 2015-10-23 23 4.60% 293.89', '2015-10-24 2015-10-31 8 4.35% 96.67']],
    ['2015-10-23', '2015-10-23', ['2015-10-23 2015-10-23 1 4.60% 12.78']],
    ['2015-10-24', '2015-11-30', ['2015-10-24 2015-11-30 38 4.35% 459.17']],
    ['2000-01-01', '2000-12-31', ['2000-01-01 2000-12-31 366 5.85% 5947.50']],
    ['1990-01-01', '1990-12-31', ['1990-01-01 1990-12-31 365 8.64% 8760.00']],
    ['1990-01-01', '1992-01-01', ['1990-01-01 1992-01-01 731 8.64% 17544.00']],
    [
      '1990-01-01',
      '1994-01-01',
      ['1990-01-01 1993-05-14 1230 8.64% 29520.00', '1993-05-15 1993-07-10 57 9.36% 1482.00', '1993-07-11 1994-01-01 175 10.98% 5337.50'],
    ],
    ['2048-01-01', '2050-01-01', ['2048-01-01 2050-01-01 732 4.35% 8845.00']],
  ])('is split by rate from %s to %s', (start, end, pieces) => expect(calculateInterest(start, end).benchmark).toEqual(pieces))

  it('has three terms instead of five since 2014-11-22', () => {
    const rates = ['1', '2', '3', '4', '5'].map((term) =>
      calculateInterest('2014-11-21', '2014-11-22', { term }).benchmark.map((it) => it.split(' ')[3]),
    )
    expect(rates).toEqual([
      ['5.60%', '5.60%'],
      ['6.00%', '5.60%'],
      ['6.15%', '6.00%'],
      ['6.40%', '6.00%'],
      ['6.55%', '6.15%'],
    ])
  })

  it('is charged at one published rate for the whole time if the user chooses that', () => {
    expect(calculateInterest('2014-01-01', '2014-12-31', { method: 'row', row: '40', term: '1' }).benchmark).toEqual([
      '2014-01-01 2014-12-31 365 4.35% 4410.42',
    ])
  })
})

describe('interest at the benchmark rate and then at the LPR', () => {
  const both = { rateType: 'both', term: '1' }
  it.each([
    [
      '2019-08-01',
      '2019-09-30',
      ['2019-08-01 2019-08-19 19 4.35% 229.58'],
      ['2019-08-20 2019-09-19 31 4.25% 365.97', '2019-09-20 2019-09-30 11 4.20% 128.33'],
    ],
    ['2019-01-01', '2019-08-20', ['2019-01-01 2019-08-19 231 4.35% 2791.25'], ['2019-08-20 2019-08-20 1 4.25% 11.81']],
    ['2019-08-01', '2019-08-19', ['2019-08-01 2019/8/19 19 4.35% 229.58'], []],
    ['2019-08-01', '2019-08-05', ['2019-08-01 2019/8/5 5 4.35% 60.42'], []],
    ['2015-10-23', '2015-10-24', ['2015-10-23 2015-10-23 1 4.60% 12.78', '2015-10-24 2015-10-24 1 4.35% 12.08'], []],
    ['2019-08-20', '2019-08-31', [], ['2019-08-20 2019-08-31 12 4.25% 141.67']],
  ])('from %s to %s', (start, end, benchmark, lpr) => expect(calculateInterest(start, end, both)).toMatchObject({ benchmark, lpr }))

  it('is charged at one published benchmark rate until 2019-08-19 if the user chooses that', () => {
    const row = { ...both, method: 'row', row: '40' }
    expect(calculateInterest('2019-01-01', '2019-08-18', row)).toMatchObject({
      benchmark: ['2019-01-01 2019-08-18 230 4.35% 2779.17'],
      lpr: [],
    })
    expect(calculateInterest('2019-01-01', '2019-08-19', row)).toMatchObject({
      benchmark: ['2019-01-01 2019-08-19 231 4.35% 2791.25'],
      lpr: [],
    })
  })

  it('covers every day of a long period once', () => {
    const { benchmark, lpr } = interestOverPeriods({ ...debt, ...both, startTime: '1989-12-31', endTime: '2030-06-30' })
    const periods = [...benchmark.periods, ...lpr.periods]
    expect(periods).toHaveLength(108)
    expect(sumPeriods(periods).days).toBe(daysBetween('1989-12-31', '2030-07-01'))
    expect(periods.slice(1).map(({ start }) => start)).toEqual(periods.slice(0, -1).map(({ end }) => addDays(end, 1)))
    expect(benchmark.periods.at(-1)).toMatchObject({ start: '2015-10-24', end: '2019-08-19', days: 1396 })
  })
})

describe('interest at the LPR', () => {
  it.each([
    ['2019-08-20', '2019-08-31', {}, ['2019-08-20 2019-08-31 12 4.25% 141.67']],
    ['2021-01-05', '2021-01-15', { lprTerm: '2', yearDays: '365' }, ['2021-01-05 2021-01-15 11 4.65% 140.14']],
    ['2024-01-21', '2024-01-22', {}, ['2024-01-21 2024-01-21 1 3.45% 9.58', '2024-01-22 2024-01-22 1 3.45% 9.58']],
    ['2024-07-21', '2024-07-22', {}, ['2024-07-21 2024-07-21 1 3.45% 9.58', '2024-07-22 2024-07-22 1 3.35% 9.31']],
    ['2019-08-20', '2020-08-18', { lprMethod: 'row', lprRow: '68' }, ['2019-08-20 2020-08-18 365 3.10% 3143.06']],
  ])('is split by rate from %s to %s', (start, end, choices, pieces) => {
    expect(calculateInterest(start, end, { rateType: 'lpr', ...choices })).toMatchObject({ benchmark: [], lpr: pieces })
  })
})

it.each([
  ['2025-03-31', {}, undefined],
  ['2025-04-01', {}, '2025年3月之后暂按最近公布的利率计算'],
  ['2025-04-01', { lprMethod: 'row', lprRow: '68' }, undefined],
])('tells from which month on the latest published rate is used: until %s with %o', (endTime, choices, note) => {
  expect(interestOverPeriods({ ...debt, rateType: 'lpr', startTime: '2025-03-01', endTime, ...choices }).lpr.note).toBe(note)
})

it.each([
  ['benchmark', { term: '', method: '' }, '请选择贷款基准利率', undefined],
  ['benchmark', { method: '' }, '请选择贷款的计算方式', undefined],
  ['benchmark', { method: 'row' }, '请选择基准利率公布日期', undefined],
  ['lpr', { lprMethod: '', lprTerm: '' }, undefined, '请选择LPR的计算方式'],
  ['lpr', { lprMethod: 'row', lprTerm: '' }, undefined, '请选择LPR公布日期'],
  ['lpr', { lprTerm: '' }, undefined, '请选择LPR档次'],
  ['lpr', { startTime: '2019-08-19' }, undefined, 'LPR首次发布时间2019-08-20， 开始时间不可小于首次发布时间'],
])('refuses to calculate while a choice is missing or wrong: %s with %o', (rateType, choices, benchmark, lpr) => {
  expect(calculateInterest('2019-08-20', '2019-08-31', { rateType, ...choices })).toEqual({
    benchmark: [],
    lpr: [],
    refusals: [benchmark, lpr],
  })
})

it('charges the LPR when only the benchmark lacks a choice', () => {
  const { benchmark, lpr, refusals } = calculateInterest('2019-08-01', '2019-08-31', { rateType: 'both', term: '' })
  expect([benchmark.length, lpr.length, refusals[0]]).toEqual([0, 1, '请选择贷款基准利率'])
})

it('charges nothing while the LPR lacks a choice, because a part would look like the whole', () => {
  const { benchmark, lpr, refusals } = calculateInterest('2019-08-01', '2019-08-31', { rateType: 'both', lprTerm: '' })
  expect([benchmark, lpr, refusals]).toEqual([[], [], [undefined, '请选择LPR档次']])
})

it('explains how the interest of a period was calculated', () => {
  const { benchmark } = interestOverPeriods({ ...debt, startTime: '2015-10-01', endTime: '2015-10-31' })
  expect(benchmark.periods[0]!.formula).toBe('100000*(4.60%÷360)*23')
  expect(sumPeriods(benchmark.periods)).toEqual({ days: 31, money: '390.56' })
})

it('charges a rate that the user has typed', () => {
  expect(interestAtOwnRate({ ...debt, startTime: '2020-01-01', endTime: '2020-12-31', rate: '24' })).toEqual({
    days: 366,
    rate: '0.240000',
    money: '24400.00',
  })
})
