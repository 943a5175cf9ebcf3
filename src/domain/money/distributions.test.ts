import { expect, test } from 'vitest'
import { completeShareSize, ratioOf, type ShareSize, shareRows } from './distributions'

test('each share is a row under the name of its receivable', () => {
  const receivable = { receivable_id: 7, title: '合同律师费', linktype: 1, linkid: 3, link_type_name: '案件' }
  const share = { type: '办案', uid_text: '周敏', amount: '100.00', ratio: 25, distribute_date: '2026-03-05', remark: '庭审' }
  const shares = [1, 2].map((receiptDistribution_id) => ({ ...share, receiptDistribution_id }))
  const rows = shareRows([
    { ...receivable, link_receiptDistributions: shares },
    { ...receivable, receivable_id: 8, link_receiptDistributions: [] },
    { ...receivable, receivable_id: 9 },
  ])
  expect(rows).toEqual(shares.map((it) => ({ ...it, ...receivable })))
  const titled = { ...share, title: '其他', receiptDistribution_id: 1 }
  expect(shareRows([{ ...receivable, link_receiptDistributions: [titled] }])[0]!.title).toBe('合同律师费')
})

test.each([
  [16320, 54400, 30],
  [1, 3, 33.33],
  [0.00125, 1, 0.13],
  [5, 0, 0],
])('%d of %d is %d percent', (amount, distributable, percent) => {
  expect(ratioOf(amount, distributable)).toBe(percent)
})

const tooMuch = { amount: '分配金额不能大于待分配金额', ratio: '分配比例不能大于待分配比例' }
test.each<[keyof ShareSize, input: string, remaining: number, object]>([
  ['amount', '100', 100, { amount: '100', ratio: 33.33 }],
  ['ratio', '40', 100, { ratio: 33.33, amount: 99.99, text: tooMuch.ratio }],
  ['amount', '151', 150, { amount: 150, ratio: 50, text: tooMuch.amount }],
  ['amount', '5', 0, { amount: 0, text: tooMuch.amount }],
  ['ratio', '0.34', 1, { ratio: 0.33, amount: 0.99, text: tooMuch.ratio }],
  ['ratio', '66.67', 200, { ratio: '66.67', amount: 200 }],
  ['amount', '0', 100, { amount: '0', ratio: 0 }],
  ['amount', '', 100, { amount: '' }],
  ['ratio', '十', 100, { ratio: '十' }],
])('the typed %s %s is completed, and limited by the %d left of 300', (side, input, remaining, expected) => {
  expect(completeShareSize(side, input, { distributable: 300, amount: remaining })).toEqual(expected)
})
test('commas in an amount change neither its percentage nor its limit', () => {
  const remaining = { distributable: 54_400, amount: 54_400 }
  expect(completeShareSize('amount', '18,000', remaining)).toEqual({ amount: '18,000', ratio: 33.09 })
  expect(completeShareSize('amount', '500,000', remaining)).toEqual({ amount: 54_400, ratio: 100, text: tooMuch.amount })
})
test('without a receivable there is no share', () => {
  expect(completeShareSize('ratio', '5', { distributable: 0, amount: 0 })).toEqual({ ratio: '', text: '请先选择关联收款' })
})
