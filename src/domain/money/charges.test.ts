import { expect, test } from 'vitest'
import {
  blankCharges,
  type ChargeEntry,
  chargeAmounts,
  chargeFacts,
  chargeWords,
  type StoredCharge,
  selectedCharges,
  withoutZeros,
} from './charges'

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
])('the form for %s asks only for the amounts that it needs', (_name, entry, fields) => {
  expect(chargeAmounts(entry).map(({ field }) => field)).toEqual(fields)
})

test('the chosen methods are sent in the order of their codes, each with all its fields', () => {
  expect(selectedCharges(blankCharges(0), [5, 4, 2])).toEqual([
    { charge_type: 2, pay_type: '', risk_rate_type: '', rate: 0, yg_zx_amount: 0, yg_js_amount: 0, fixed_amount: 0 },
    { charge_type: 4, pay_type: '', unit_price: '', fixed_amount: 0 },
    { charge_type: 5 },
  ])
})

test('a stored amount of 0.00 counts as not typed, and every other value stays as it is', () => {
  expect(withoutZeros({ c_amount: '0.00', w_fee: '0.50', rate: '0', fee_mark: '', unit_price: null })).toEqual({
    c_amount: 0,
    w_fee: '0.50',
    rate: '0',
    fee_mark: '',
    unit_price: null,
  })
})

test.each<[keyof typeof chargeWords, string, string, string]>([
  ['request', '按标的额的30%', '800元/小时', '500元/件'],
  ['case', '按标的额30%', '800（ 元/小时）', '500 （ 元/件）'],
  ['project', '按标的额30%', '800元/小时', '500'],
])('the page of a %s shows the agreed charges in its own words', (page, risk, hour, piece) => {
  const facts = (entry: Partial<StoredCharge>) =>
    chargeFacts({ charge_type_text: '', ...entry } as StoredCharge, chargeWords[page]).map(({ label, value }) => `${label}：${value}`)
  const ofAmount = { risk_rate_type: 1, risk_rate_type_text: '按标的额' }
  expect(facts({ charge_type: 2, pay_type: 3, pay_type_text: '全风险', ...ofAmount, rate: 30, fixed_amount: 500 })).toEqual([
    '付款方式：全风险',
    `风险收费比例：${risk}`,
  ])
  expect(facts({ charge_type: 3, pay_type: 6, rate: '800' })).toEqual(['付款方式：', `费率：${hour}`, '固定收费金额：'])
  expect(facts({ charge_type: 4, pay_type: 8, unit_price: 500, fixed_amount: 0 })).toEqual([
    '付款方式：',
    `单价：${piece}`,
    '固定收费金额：0',
  ])
  expect(facts({ charge_type: 4, pay_type: 8, unit_price: '' })[1]).toBe('单价：')
  expect(facts({ charge_type: 1, contract_amount: 0 })[1]).toBe('委托合同金额：')
  expect(facts({ charge_type: 1, contract_amount: '80,000' })[1]).toBe('委托合同金额：80,000')
})
