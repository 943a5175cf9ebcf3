import { table } from './db.ts'

/** A way in which the firm charges a client. */
type ChargeEntry = Record<string, string | number>

interface Charge {
  id: number
  /** 1 case, 2 project, 6 filing of a case, 7 filing of a project. */
  link_type: number
  link_id: number
  entries: ChargeEntry[]
}
const charges = table<Charge>('charges', { link_type: 'integer', link_id: 'integer', entries: 'json' }, ['unique link_type, link_id'])

const types: Record<string, string> = { 1: '定额收费', 2: '风险收费', 3: '计时收费', 4: '计件收费', 5: '免费' }
const payTypes: Record<string, string> = {
  1: '一次性支付',
  2: '分期支付',
  3: '全风险',
  4: '半风险',
  5: '不同费率',
  6: '单一费率',
  7: '不同单价',
  8: '同一单价',
}
const riskBases: Record<string, string> = { 1: '按标的额', 2: '按执行回款', 3: '按减损额' }
const known = [
  'charge_type',
  'pay_type',
  'contract_amount',
  'risk_rate_type',
  'rate',
  'yg_zx_amount',
  'yg_js_amount',
  'fixed_amount',
  'unit_price',
]

export function keepCharges(link_type: number, link_id: number, text: string | undefined) {
  const given: ChargeEntry[] = JSON.parse(text || '[]')
  const entries = given.map((entry) => Object.fromEntries(known.filter((key) => entry[key] !== undefined).map((key) => [key, entry[key]!])))
  const kept = charges.find({ link_type, link_id })
  if (kept) charges.update(kept.id, { entries })
  else charges.insert({ link_type, link_id, entries })
}

/** The entries with their words. */
export const chargesOf = (link_type: number, link_id: number) =>
  (charges.find({ link_type, link_id })?.entries ?? []).map((entry) => ({
    ...entry,
    charge_type_text: types[String(entry.charge_type)] ?? '',
    pay_type_text: payTypes[String(entry.pay_type)] ?? '',
    risk_rate_type_text: riskBases[String(entry.risk_rate_type)] ?? '',
  }))
