import { type ChargeEntry, type ChargeType, chargeMethods, riskBases, type StoredCharge } from '../../src/domain/money/charges.ts'
import { registerMatterRecords } from '../matters/access/door.ts'
import { readFen, readInteger, readRecords } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { defineTable } from '../storage/db.ts'

/** Added to the type of a matter for the charges of its filing: 6 for a case, 7 for a project. */
export const FILING_OFFSET = 5

interface Charge {
  id: number
  /** 1 case, 2 project, 6 filing of a case, 7 filing of a project. */
  link_type: number
  link_id: number
  entries: ChargeEntry[]
}
const charges = defineTable<Charge>('charges', { link_type: 'integer', link_id: 'integer', entries: 'json' }, ['unique link_type, link_id'])
registerMatterRecords(charges, 'link_type', 'link_id')
export const removeCharges = (link_type: number, link_id: number) => charges.remove({ link_type, link_id })

const codeFields = ['charge_type', 'pay_type', 'risk_rate_type']
const amountFields = ['contract_amount', 'rate', 'yg_zx_amount', 'yg_js_amount', 'fixed_amount', 'unit_price']

/** Amounts and rates stay as they were typed, as long as they are numbers. A rate may have more than two decimals. */
function checkNumber(name: string, text: string): string {
  if (name !== 'rate') readFen(text)
  else if (!(Number(text.replaceAll(',', '')) >= 0)) refuse('费率必须是数字')
  return text
}

export function saveCharges(link_type: number, link_id: number, text: string | undefined) {
  const entries = readRecords(text).map((entry) =>
    Object.fromEntries([
      ...codeFields.filter((key) => entry[key]).map((key) => [key, readInteger(entry[key])]),
      ...amountFields.filter((key) => entry[key] !== undefined).map((key) => [key, checkNumber(key, entry[key]!)]),
    ]),
  )
  const storedCharge = charges.find({ link_type, link_id })
  if (storedCharge) charges.update(storedCharge.id, { entries })
  else charges.insert({ link_type, link_id, entries })
}

/** The stored entries with the labels of their choices. */
export const chargesOf = (link_type: number, link_id: number): StoredCharge[] =>
  (charges.find({ link_type, link_id })?.entries ?? []).map((entry) => {
    const method = chargeMethods[Number(entry.charge_type) as ChargeType]
    return {
      ...entry,
      charge_type_text: method?.name ?? '',
      pay_type_text: method?.payTypes[Number(entry.pay_type)] ?? '',
      risk_rate_type_text: riskBases[Number(entry.risk_rate_type)] ?? '',
    }
  })
