/** A role that members can have in the organisation. */
export interface Role {
  id: number | string
  name: string
  color?: string
}

/** The roles after a tap on one: a held role is removed, another is added. Undefined if no role would be left. */
export function rolesAfter(held: string, tapped: Role['id']): string | undefined {
  const ids = held.split(',').filter(Boolean)
  const left = ids.includes(String(tapped)) ? ids.filter((id) => id !== String(tapped)) : [...ids, tapped]
  return left.join() || undefined
}
