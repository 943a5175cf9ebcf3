import { expect, it } from 'vitest'
import { delayedInterest } from './delayedInterest'

it.each([
  [30, '493.15元'],
  [365, '6000.00元'],
  [366, '6016.44元'],
  [0, '0.00元'],
])('100000 at 6 per cent for %i days', (days, interest) => expect(delayedInterest('100000', '6', days)).toBe(interest))
