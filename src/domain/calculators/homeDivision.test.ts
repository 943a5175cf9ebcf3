import { expect, it } from 'vitest'
import { homeDivision } from './homeDivision'

it.each([
  ['150', '133%', '53.10'],
  ['113', '100%', '40.00'],
  ['56.5', '50%', '20.00'],
  ['129.837', '115%', '45.96'],
])('a home that cost 113 and is worth %s', (endPrice, improveRate, improveMoney) => {
  const home = { startPrice: '100', endPrice, interest: '10', other: '3', common: '40' }
  expect(homeDivision(home)).toEqual({ improveRate, improveMoney })
})
