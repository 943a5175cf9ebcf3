/** The prices of a region: items in groups. */
export interface PriceList<Item = unknown> {
  name: string
  groups: { label: string; children: (Item & { label: string })[] }[]
}

/** The unique name of an item in the picker: several groups may have an item with the same label. */
export const itemName = (group: string, item: string) => `${group}-${item}`

export function findPriceItem<Item>(lists: PriceList<Item>[], region: string, name: string): Item | undefined {
  const groups = lists.find((list) => list.name === region)?.groups ?? []
  return groups.flatMap(({ label, children }) => children.filter((item) => itemName(label, item.label) === name))[0]
}
