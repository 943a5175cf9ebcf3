import type { Option } from '@/components/form/option'
import { itemName, type PriceList } from '@/domain/calculators/fees/priceList'

const itemsIn = ({ groups }: PriceList): Option[] =>
  groups.map(({ label: group, children }) => ({
    text: group,
    value: group,
    children: children.map(({ label }) => ({ text: label, value: itemName(group, label), name: itemName(group, label) })),
  }))

/** What the pickers of price lists offer: the regions, and the items of the chosen one in their groups. */
export function priceListChoices(lists: PriceList[]) {
  const items = new Map(lists.map((list) => [list.name, itemsIn(list)]))
  return {
    regions: lists.map(({ name }): Option => ({ text: name, value: name })),
    itemsOf: ({ region }: { region: string }) => items.get(region)!,
  }
}
