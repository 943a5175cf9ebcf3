/** What a member can be in the organisation. */
export interface Role {
  id: number | string
  name: string
  color?: string
}

/** The roles after a tap on one of them: it is taken from who holds it, else added. Nothing when none would be left. */
export function rolesAfter(held: string, tapped: Role['id']): string | undefined {
  const ids = held.split(',').filter(Boolean)
  const left = ids.includes(String(tapped)) ? ids.filter((id) => id !== String(tapped)) : [...ids, tapped]
  return left.join() || undefined
}
