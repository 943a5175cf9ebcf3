import { expect, test } from 'vitest'
import { ratioOf, shareRows } from './distributions'

test('each share is a row under the name of its receivable', () => {
  const receivable = { receivable_id: 7, title: '合同律师费', linktype: 1, linkid: 3 }
  const share = { type: '办案', uid_text: '周敏', amount: '100.00', ratio: 25, distribute_date: '2026-03-05', remark: '庭审' }
  const shares = [1, 2].map((receiptDistribution_id) => ({ ...share, receiptDistribution_id }))
  const rows = shareRows([
    { ...receivable, link_receiptDistributions: shares },
    { ...receivable, receivable_id: 8, link_receiptDistributions: [] },
    { ...receivable, receivable_id: 9 },
  ])
  expect(rows).toEqual(shares.map((it) => ({ ...it, ...receivable })))
  expect(
    shareRows([{ ...receivable, link_receiptDistributions: [{ ...share, ...{ title: '其他' }, receiptDistribution_id: 1 }] }])[0]!.title,
  ).toBe('合同律师费')
})

test.each([
  [16320, 54400, 30],
  [1, 3, 33.33],
  [0.00125, 1, 0.13],
  [5, 0, 0],
])('%d of %d is %d percent', (amount, distributable, percent) => {
  expect(ratioOf(amount, distributable)).toBe(percent)
})
