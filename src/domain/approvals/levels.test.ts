import { expect, test } from 'vitest'
import { numberChinese, quorum } from './levels'

test('levels are numbered in words', () => {
  expect([1, 10, 11, 20, 35, 99, 100].map(numberChinese)).toEqual(['一', '十', '十一', '二十', '三十五', '九十九', ''])
})
test.each([
  ['5', 3, 3],
  ['0', 3, 1],
  ['', 3, ''],
  ['2', 3, '2'],
  [1, 0, 1],
])('a quorum of %s is limited to the %d approvers of its level', (requestedCount, approverCount, expected) => {
  expect(quorum(requestedCount, approverCount)).toBe(expected)
})
