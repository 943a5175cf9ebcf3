import { expect, test } from 'vitest'
import { type Instalment, isSamePayment, mergeInstalment, newInstalment, refreshPlan } from './instalments'

const payment = (id: number | undefined, changes: Partial<Instalment> = {}): Instalment => ({
  ...newInstalment(),
  id,
  amount: '100.00',
  uid: 7,
  ...changes,
})
const receivedValues = { status: 2, date_r: '2026-12-23' } as const

test('a plan takes over what colleagues have deleted or received meanwhile, and keeps the rest as typed', () => {
  const loadedPlan = [1, 2, 3, 4].map((id) => payment(id))
  const editedPlan = [...loadedPlan.map((it) => ({ ...it, amount: '60' })), payment(undefined, { amount: '40' })]
  const storedPlan = [payment(1), payment(2, receivedValues), payment(4, { kp_amount: '5.00' })]
  expect(refreshPlan(editedPlan, loadedPlan, storedPlan)).toEqual([editedPlan[0], payment(2, receivedValues), editedPlan[3], editedPlan[4]])
  expect(editedPlan.map((it) => mergeInstalment(storedPlan, loadedPlan, it)).slice(3)).toEqual([
    { ...payment(4, { amount: '60', kp_amount: '5.00' }), shown_status: 1 },
    editedPlan[4],
  ])
})

test.each<[string, Partial<Instalment>, same: boolean]>([
  ['the same', {}, true],
  ['another amount', { amount: '100.01' }, false],
  ['another day', { r_date: '2026-12-30' }, false],
  ['a colleague as payee', { uid: 8 }, false],
  ['received already', receivedValues, false],
  ['a remark', { remark: '钱芸收到' }, false],
])('an instalment counts as stored already only if all its values are the same: %s', (_, changes, same) => {
  expect(isSamePayment(payment(undefined, { amount: '100', uid: '' }), payment(9, changes), '7')).toBe(same)
})
