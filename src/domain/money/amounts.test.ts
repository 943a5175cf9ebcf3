import { expect, test } from 'vitest'
import { filterAmountInput, normalizeAmount, readAmount } from './amounts'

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
])('the typed amount "%s" is corrected to %s', (input, expected) => {
  expect(normalizeAmount(input)).toBe(expected)
})

test('letters never enter an amount', () => {
  expect(filterAmountInput('1a2元.5')).toBe('12.5')
})

test.each<[string | number, number | string]>([
  ['', 0],
  ['1,000', 100_000],
  [' 1,234,567.8 ', 123_456_780],
  ['19.99', 1999],
  [0.29, 29],
  ['.5', 50],
  ['999999999999.99', 99_999_999_999_999],
  ['1000000000000', '金额过大'],
  ['1.005', '金额最多两位小数'],
  ['10万', '金额必须是数字'],
  ['1e3', '金额必须是数字'],
  ['0x10', '金额必须是数字'],
  ['-1', '金额不能为负数'],
])('reads %j as %j', (input, expected) => {
  const { fen, message } = readAmount(input)
  expect(message || fen).toBe(expected)
})

test('a text of a megabyte is refused at once', () => {
  expect(readAmount(`${'1'.repeat(1_000_000)}x`).message).toBe('金额必须是数字')
})
