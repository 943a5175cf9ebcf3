import { type ChargeType, chargeMethods, riskBases } from '../../src/domain/money/charges.ts'
import { table } from '../db.ts'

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
  (charges.find({ link_type, link_id })?.entries ?? []).map((entry) => {
    const method = chargeMethods[Number(entry.charge_type) as ChargeType]
    return {
      ...entry,
      charge_type_text: method?.name ?? '',
      pay_type_text: method?.payTypes[Number(entry.pay_type)] ?? '',
      risk_rate_type_text: riskBases[Number(entry.risk_rate_type)] ?? '',
    }
  })
