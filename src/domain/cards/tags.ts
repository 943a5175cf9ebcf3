import { namesIn } from './cards'

/** The areas of practice that a card offers. Users can type others. */
const areas = [
  ...['金融', '公司商事', '知识产权', '反垄断与反倾销', '海事海商', '证券', '工程、能源与资源', '房地产', '建筑工程'],
  ...['争端解决', '税务', '破产重组', '基金', '刑事', '国际业务'],
]
export const MOST = 5

export interface Tags {
  chips: { name: string; on: boolean }[]
  /** The chosen names in the order of the card, which is not that of `chips`. */
  names: string[]
}

/** Tags that the user once typed stand before the areas. */
export function openTags(text: string): Tags {
  const given = namesIn(text)
  const chips = areas.map((name) => ({ name, on: given.includes(name) }))
  const names = areas.filter((name) => given.includes(name))
  for (const name of given) {
    if (areas.includes(name)) continue
    chips.unshift({ name, on: true })
    names.unshift(name)
  }
  return { chips, names }
}

/** Chooses a tag or takes it back. Undefined if `MOST` are chosen already. */
export function tapped({ chips, names }: Tags, at: number): Tags | undefined {
  const { name } = chips[at]!
  const place = names.indexOf(name)
  if (place < 0 && names.length >= MOST) return undefined
  return {
    chips: chips.map((chip, index) => (index === at ? { name, on: !chip.on } : chip)),
    names: place < 0 ? [...names, name] : names.toSpliced(place, 1),
  }
}

/** Adds a typed tag, and chooses it unless `MOST` are chosen already. */
export function withTyped({ chips, names }: Tags, name: string): Tags {
  const on = names.length < MOST
  return { chips: [{ name, on }, ...chips], names: on ? [name, ...names] : names }
}

/** A short label for all tags: the first name and "等". */
export const tagLabel = ([first = '', ...others]: string[]) => (others.length ? `${first}等` : first)
