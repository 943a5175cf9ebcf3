import { readAmount } from './amounts.ts'

/** How a firm charges for a matter: one entry for each method that was agreed. */
export type ChargeType = 1 | 2 | 3 | 4 | 5

/** Yuan, or a rate; as typed, or as the server gives it. */
type Amount = string | number

interface Amounts {
  contract_amount?: Amount
  rate?: Amount
  /** The amount that enforcement is expected to bring. */
  yg_zx_amount?: Amount
  /** The loss that is expected to be avoided. */
  yg_js_amount?: Amount
  unit_price?: Amount
  fixed_amount?: Amount
}

export interface ChargeEntry extends Amounts {
  charge_type: ChargeType
  pay_type?: Amount
  risk_rate_type?: Amount
}

/** An entry in an answer of the server, with the words for its codes. */
export interface StoredCharge extends ChargeEntry {
  charge_type_text: string
  pay_type_text?: string
  risk_rate_type_text?: string
}

/** The fees beside the charge methods. The agency fee is `w_fee` of a matter and `contract_amount` of its filing request. */
export interface Fees {
  c_amount: Amount
  fee_subject: string
  w_fee?: Amount
  contract_amount?: Amount
  charge_desc: string
  fee_mark: string
}

interface AmountLine {
  field: keyof Amounts
  label: string
  unit?: string
  /** The line counts only with this choice. */
  with?: { pay_type: number } | { risk_rate_type: number }
}

interface ChargeMethod {
  name: string
  payTypes: Record<number, string>
  amounts: AmountLine[]
}

const fixedAmountLine: AmountLine = { field: 'fixed_amount', label: '固定收费金额' }

export const chargeMethods: Record<ChargeType, ChargeMethod> = {
  1: {
    name: '定额收费',
    payTypes: { 1: '一次性支付', 2: '分期支付' },
    amounts: [{ field: 'contract_amount', label: '委托合同金额' }],
  },
  2: {
    name: '风险收费',
    payTypes: { 3: '全风险', 4: '半风险' },
    amounts: [
      { field: 'rate', label: '风险收费比例', unit: '%' },
      { field: 'yg_zx_amount', label: '预估执行回款', with: { risk_rate_type: 2 } },
      { field: 'yg_js_amount', label: '预估减损额', with: { risk_rate_type: 3 } },
      { ...fixedAmountLine, with: { pay_type: 4 } },
    ],
  },
  3: {
    name: '计时收费',
    payTypes: { 5: '不同费率', 6: '单一费率' },
    amounts: [{ field: 'rate', label: '费率', unit: '元/小时', with: { pay_type: 6 } }, fixedAmountLine],
  },
  4: {
    name: '计件收费',
    payTypes: { 7: '不同单价', 8: '同一单价' },
    amounts: [{ field: 'unit_price', label: '单价', unit: '元/件', with: { pay_type: 8 } }, fixedAmountLine],
  },
  5: { name: '免费', payTypes: {}, amounts: [] },
}
export const chargeTypes = Object.keys(chargeMethods).map(Number) as ChargeType[]

/** The base of a risk fee's rate. */
export const riskBases: Record<number, string> = { 1: '按标的额', 2: '按执行回款', 3: '按减损额' }

/** The amounts that belong to the chosen `pay_type` or `risk_rate_type`. */
export const chargeAmounts = (entry: ChargeEntry) =>
  chargeMethods[entry.charge_type].amounts.filter(({ with: choice = {} }) =>
    Object.entries(choice).every(([field, code]) => Number(entry[field as 'pay_type']) === code),
  )

/** An entry for every method, to be filled in. It keeps what was typed while its method is not chosen. */
export const blankCharges = (amount: 0 | ''): ChargeEntry[] =>
  chargeTypes.map((charge_type) => ({
    charge_type,
    ...(charge_type !== 5 && { pay_type: '' }),
    ...(charge_type === 2 && { risk_rate_type: '' }),
    ...Object.fromEntries(chargeMethods[charge_type].amounts.map(({ field }) => [field, field === 'unit_price' ? '' : amount])),
  }))

/** The server's "0.00" becomes 0, which in a form means that the user has not typed an amount. */
export const withoutZeros = (storedValues: object) =>
  Object.fromEntries(Object.entries(storedValues).map(([field, value]) => [field, /^0\.0+$/.test(value) ? 0 : value]))

/** The chosen methods, in the order of their codes. */
export const selectedCharges = (entries: ChargeEntry[], selectedTypes: ChargeType[]) =>
  entries.filter(({ charge_type }) => selectedTypes.includes(charge_type))

/** The words with which a page shows a stored entry. */
export interface ChargeWords {
  /** Stands between the base of a rate and the rate. */
  of: string
  /** Stand behind the rate of an hour and the price of a piece. */
  hour: string
  piece: string
  /** Free work is listed too. */
  free?: boolean
}
export const chargeWords = {
  request: { of: '的', hour: '元/小时', piece: '元/件' },
  case: { of: '', hour: '（ 元/小时）', piece: ' （ 元/件）' },
  project: { of: '', hour: '元/小时', piece: '', free: true },
} satisfies Record<string, ChargeWords>

function toAmountText(entry: StoredCharge, { field, unit = '' }: AmountLine, { hour, piece }: ChargeWords) {
  const amount = entry[field] ?? ''
  // A fixed fee of 0 has not been agreed.
  if (amount === '' || (field === 'contract_amount' && !readAmount(amount).fen)) return ''
  if (field === 'unit_price') return amount + piece
  return field === 'rate' && entry.charge_type !== 2 ? amount + hour : amount + unit
}

/** The labels and values of a stored entry. */
export const chargeFacts = (entry: StoredCharge, words: ChargeWords) => [
  { label: '付款方式', value: entry.pay_type_text ?? '' },
  ...chargeAmounts(entry).map((line) => {
    // "按标的额的30%"
    const base = line.field === 'rate' && entry.risk_rate_type_text
    return { label: line.label, value: [base, toAmountText(entry, line, words)].filter(Boolean).join(words.of) }
  }),
]
