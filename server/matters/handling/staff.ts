import { anyOf, rows } from '../../db.ts'
import { colleagues, type User, users } from '../../people/accounts.ts'
import type { Opened } from '../door.ts'
import { type MatterType, workers } from '../matters.ts'

/** The names of those who work on a matter, in the order of their roles and each once; with roles only of those in them. */
export function staffNames(type: MatterType, matter_id: number, roles?: number[]): string[] {
  const found = rows<{ real_name: string }>(
    `SELECT u.real_name FROM workers w JOIN users u ON u.id = w.user_id
     WHERE w.type = ? AND w.matter_id = ?${roles ? ` AND w.role_id ${anyOf}` : ''}
     GROUP BY u.id ORDER BY min(w.role_id), min(w.id)`,
    [type, matter_id, ...(roles ? [JSON.stringify(roles)] : [])],
  )
  return found.map(({ real_name }) => real_name)
}

/** The role of those who look after a client; others only observe it. */
const FOLLOWER = 10
/** Who works on a matter, as lists and cards name them. */
export const shownStaff = (type: MatterType, id: number) => staffNames(type, id, type === 3 ? [FOLLOWER] : undefined).join('、')

/** Who can be chosen to handle a matter: the colleagues there, and who has joined it from elsewhere. */
export function offeredStaff({ type, matter, home }: Opened): User[] {
  const own = colleagues(home)
  const joined = new Set(workers.all({ type, matter_id: matter.id }).map(({ user_id }) => user_id))
  for (const { id } of own) joined.delete(id)
  return [...own, ...[...joined].flatMap((id) => users.get(id) ?? [])]
}
