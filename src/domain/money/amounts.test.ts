import { expect, test } from 'vitest'
import { enteredAmount, typedAmount } from './amounts'

test.each([
  ['', '0.00'],
  ['0', '0.00'],
  ['00.0', '0.00'],
  ['.', '0.00'],
  ['12.345', '12.34'],
  ['0012.345', '0012.34'],
  ['0012', '12'],
  ['1.2.3', '1.23'],
  ['12..345', '12.34'],
  ['12.3', '12.3'],
  ['.5', '.5'],
  ['1,200.00', '1200.00'],
  ['999999999999.99', '999999999999.99'],
])('the amount "%s" is left as %s', (typed, left) => {
  expect(enteredAmount(typed)).toBe(left)
})

test('letters never enter an amount', () => {
  expect(typedAmount('1a2元.5')).toBe('12.5')
})
