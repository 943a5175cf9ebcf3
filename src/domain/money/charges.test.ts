import { expect, test } from 'vitest'
import { blankCharges, type ChargeEntry, chargeAmounts, chargeFacts, chosenCharges, withoutZeros } from './charges'

test.each<[string, ChargeEntry, string[]]>([
  ['a fixed fee', { charge_type: 1, pay_type: 2 }, ['contract_amount']],
  ['a full risk fee of the amount in dispute', { charge_type: 2, pay_type: 3, risk_rate_type: 1 }, ['rate']],
  [
    'a half risk fee of what is collected',
    { charge_type: 2, pay_type: '4', risk_rate_type: '2' },
    ['rate', 'yg_zx_amount', 'fixed_amount'],
  ],
  ['a full risk fee of the loss avoided', { charge_type: 2, pay_type: 3, risk_rate_type: 3 }, ['rate', 'yg_js_amount']],
  ['hours at several rates', { charge_type: 3, pay_type: 5 }, ['fixed_amount']],
  ['hours at one rate', { charge_type: 3, pay_type: 6 }, ['rate', 'fixed_amount']],
  ['pieces at several prices', { charge_type: 4, pay_type: 7 }, ['fixed_amount']],
  ['pieces at one price', { charge_type: 4, pay_type: 8 }, ['unit_price', 'fixed_amount']],
  ['no fee', { charge_type: 5 }, []],
])('%s needs these amounts', (_name, entry, fields) => {
  expect(chargeAmounts(entry).map(({ field }) => field)).toEqual(fields)
})

test('the chosen methods are sent in the order of their codes, each with all its fields', () => {
  expect(chosenCharges(blankCharges(0), [5, 4, 2])).toEqual([
    { charge_type: 2, pay_type: '', risk_rate_type: '', rate: 0, yg_zx_amount: 0, yg_js_amount: 0, fixed_amount: 0 },
    { charge_type: 4, pay_type: '', unit_price: '', fixed_amount: 0 },
    { charge_type: 5 },
  ])
})

test('a stored zero counts as not typed, every other entry stays as it is', () => {
  expect(withoutZeros({ c_amount: '0.00', w_fee: '0.50', rate: '0', fee_mark: '', unit_price: null })).toEqual({
    c_amount: 0,
    w_fee: '0.50',
    rate: '0',
    fee_mark: '',
    unit_price: null,
  })
})

test('a stored method is told with its units, and an amount that is missing with none', () => {
  const risk = { charge_type: 2, charge_type_text: '风险收费', pay_type: 3, pay_type_text: '全风险', rate: 30, fixed_amount: 500 } as const
  expect(chargeFacts({ ...risk, risk_rate_type: 1, risk_rate_type_text: '按标的额' })).toEqual([
    { label: '付款方式', value: '全风险' },
    { label: '风险收费比例', value: '按标的额的30%' },
  ])
  expect(
    chargeFacts({ charge_type: 4, charge_type_text: '计件收费', pay_type: 8, pay_type_text: '同一单价', unit_price: '', fixed_amount: 0 }),
  ).toEqual([
    { label: '付款方式', value: '同一单价' },
    { label: '单价', value: '' },
    { label: '固定收费金额', value: '0' },
  ])
})
