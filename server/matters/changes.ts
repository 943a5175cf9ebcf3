import { moneyRight } from '../money/scope.ts'
import type { Opened } from './door.ts'
import { customValues } from './matterForms.ts'
import type { Matter } from './matters.ts'

const amounts = ['c_amount', 'w_fee', 'funding']
const fees = ['c_amount', 'w_fee', 'fee_subject', 'charge_desc', 'fee_mark']

/** What differs from what is kept. A form sends everything back, and only that is a change. */
export function changesOf<T extends Matter>(
  { type, matter, rights, home }: Opened,
  given: Partial<T>,
  custom_fields: string | undefined,
): Partial<T> {
  // An amount that was never entered is one of 0; a state that was never chosen is not the first one.
  const kept = {
    ...matter,
    ...Object.fromEntries(amounts.filter((name) => name in matter).map((name) => [name, matter[name as 'w_fee'] ?? 0])),
  } as unknown as T
  const changed = Object.fromEntries(
    Object.entries(given).filter(([name, value]) => (value ?? '') !== (kept[name as keyof T] ?? '')),
  ) as Partial<T>
  // Fees are money: who may add none to the matter changes none.
  if (fees.some((name) => name in changed)) rights.need(moneyRight('add', type, 'Receive'))
  const custom = Object.entries(customValues(type, home, custom_fields)).filter(([id, value]) => value !== (matter.custom?.[id] ?? ''))
  if (custom.length) changed.custom = { ...matter.custom, ...Object.fromEntries(custom) } as T['custom']
  return changed
}
