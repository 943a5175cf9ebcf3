interface TreeOption {
  text: string
  value: string | number
  children?: Omit<TreeOption, 'children'>[]
}

/** Options for a picker with two linked columns. A group without children gets an empty one. */
export const linkedOptions = (tree: TreeOption[]) =>
  tree.map(({ text, value, children = [{ text: '', value: '' }] }) => ({
    text,
    value: String(value),
    children: children.map((child) => ({ text: child.text, value: String(child.value) })),
  }))
