/** A role that members can have in the organisation. */
export interface Role {
  id: number | string
  name: string
  color?: string
}

/**
 * The roles after a tap on one: a role among the `visibleRoles` is removed, another is added. `storedRoles` are the latest ones, which a
 * colleague may have changed. Undefined if no role would be left.
 */
export function toggleRole(visibleRoles: string, roleId: Role['id'], storedRoles = visibleRoles): string | undefined {
  const otherRoles = storedRoles.split(',').filter((id) => id && id !== String(roleId))
  const isHeld = visibleRoles.split(',').includes(String(roleId))
  return (isHeld ? otherRoles : [...otherRoles, roleId]).join() || undefined
}
