/** The colours of an item's title: "#" and six digits each. */
export interface ItemColour {
  bg: string
  text: string
}

/** Those that can be chosen. */
export const itemColours: ItemColour[] = [
  { bg: '#FFE6E6', text: '#E12E2E' },
  { bg: '#FFF0E6', text: '#FF8D1A' },
  { bg: '#E6F0FF', text: '#0A6CFF' },
  { bg: '#E0D6FF', text: '#6A2FDE' },
  { bg: '#D6F7FF', text: '#0099E7' },
  { bg: '#E6FFE6', text: '#2F855A' },
  { bg: '#E6FFFA', text: '#234E52' },
  { bg: '#FFE6F0', text: '#CA2175' },
  { bg: '#FDF6E9', text: '#3C2A1C' },
]

const isColour = (value: unknown) => /^#[\da-f]{6}$/i.test(String(value))

/** Reads an item's colours from their JSON text; undefined for an invalid one. */
export function readColour(text: string | undefined | null): ItemColour | undefined {
  try {
    const { bg, text: ink } = JSON.parse(text || '{}') ?? {}
    return isColour(bg) && isColour(ink) ? { bg, text: ink } : undefined
  } catch {
    return undefined
  }
}
