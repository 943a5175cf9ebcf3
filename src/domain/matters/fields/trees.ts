interface Entry {
  text: string
  value: string | number
  children?: Omit<Entry, 'children'>[]
}

/** A tree of the server as a picker with two linked columns takes it; a group without entries of its own has an empty one. */
export const linkedOptions = (tree: Entry[]) =>
  tree.map(({ text, value, children = [{ text: '', value: '' }] }) => ({
    text,
    value: String(value),
    children: children.map((child) => ({ text: child.text, value: String(child.value) })),
  }))
