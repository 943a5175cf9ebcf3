/** A choice of a picker. */
export interface Option {
  text: string
  value: string
  /** What the row shows when this is chosen, if not the text. */
  name?: string
  /** Makes the picker one of two linked columns. A group without choices of its own has one child with an empty text and value. */
  children?: Option[]
}

/** Options from names by number, or from a list of names. */
export const optionsOf = (names: Record<string, string> | string[] = []): Option[] =>
  Object.entries(names).map(([value, text]) => ({ value, text }))
