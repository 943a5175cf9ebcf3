/** A role that members can have in the organisation. */
export interface Role {
  id: number | string
  name: string
  color?: string
}

/**
 * The roles after a tap on one: a role that the user saw as `held` is removed, another is added. `stored` are the latest ones, which a
 * colleague may have changed. Undefined if no role would be left.
 */
export function rolesAfter(held: string, tapped: Role['id'], stored = held): string | undefined {
  const others = stored.split(',').filter((id) => id && id !== String(tapped))
  const isHeld = held.split(',').includes(String(tapped))
  return (isHeld ? others : [...others, tapped]).join() || undefined
}
