import { describe, expect, it } from 'vitest'
import { commonSingle, toDecimalText, toFeeBands } from './tiered'

describe('commonSingle', () => {
  const bands = toFeeBands([1000, 50000], [4, 4, 3])

  it.each([
    ['0', 40],
    ['999', 40],
    ['1000', 40],
    ['1001', 40.04],
    ['50000', 2000],
    ['50001', 2000.03],
    ['60000', 2300],
  ])('charges %s by its bands', (amount, fee) => expect(commonSingle(amount, bands, { minimum: 40 })).toBe(fee))

  it.each([
    ['19999', 200, 200],
    ['20000', 160, 200],
    ['20001', 160.005, 160.005],
  ])('charges %s the minimum up to the first bound, and at it only with includesFirstBound', (amount, expectedAbove, expectedWithin) => {
    const bands = toFeeBands([20000], [0.8, 0.5])
    expect(commonSingle(amount, bands, { minimum: 200 })).toBe(expectedAbove)
    expect(commonSingle(amount, bands, { minimum: 200, includesFirstBound: true })).toBe(expectedWithin)
  })

  it('charges nothing for an amount of 0 without a minimum', () => expect(commonSingle('0', bands)).toBe(0))
})

it('reads the rates of fee bands as percentages', () =>
  expect(toFeeBands([50000], [0.002, 0.35])).toEqual([
    { min: 0, max: 50000, rate: 0.00002 },
    { min: 50000, max: 'last', rate: 0.0035 },
  ]))

it.each([
  [2300, '2300'],
  [49.3824, '49.3824'],
  [0.00000005, '0.00000005'],
  [0.000000125, '0.000000125'],
])('writes %d without an exponent', (value, text) => expect(toDecimalText(value)).toBe(text))
