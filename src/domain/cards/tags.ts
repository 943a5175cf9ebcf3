import { splitNames } from './cards'

/** The areas of practice that a card offers. Users can type others. */
const practiceAreas = [
  ...['金融', '公司商事', '知识产权', '反垄断与反倾销', '海事海商', '证券', '工程、能源与资源', '房地产', '建筑工程'],
  ...['争端解决', '税务', '破产重组', '基金', '刑事', '国际业务'],
]
export const MAX_TAGS = 5

export interface TagSelection {
  chips: { name: string; on: boolean }[]
  /** The chosen names in the order of the card, which is not that of `chips`. */
  names: string[]
}

/** Tags that the user once typed stand before the areas. */
export function toTagSelection(text: string): TagSelection {
  const tagNames = splitNames(text)
  const chips = practiceAreas.map((name) => ({ name, on: tagNames.includes(name) }))
  const names = practiceAreas.filter((name) => tagNames.includes(name))
  for (const name of tagNames) {
    if (practiceAreas.includes(name)) continue
    chips.unshift({ name, on: true })
    names.unshift(name)
  }
  return { chips, names }
}

/** Chooses a tag or takes it back. Undefined if `MAX_TAGS` are chosen already. */
export function withToggledTag({ chips, names }: TagSelection, at: number): TagSelection | undefined {
  const { name } = chips[at]!
  const place = names.indexOf(name)
  if (place < 0 && names.length >= MAX_TAGS) return undefined
  return {
    chips: chips.map((chip, index) => (index === at ? { name, on: !chip.on } : chip)),
    names: place < 0 ? [...names, name] : names.filter((_, index) => index !== place),
  }
}

/** Adds a typed tag, and chooses it unless `MAX_TAGS` are chosen already. */
export function addTypedTag({ chips, names }: TagSelection, name: string): TagSelection {
  const on = names.length < MAX_TAGS
  return { chips: [{ name, on }, ...chips], names: on ? [name, ...names] : names }
}

/** A short label for all tags: the first name and "等". */
export const tagLabel = ([first = '', ...others]: string[]) => (others.length ? `${first}等` : first)
