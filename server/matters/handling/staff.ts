import { colleaguesOf } from '../../organisation/colleagues.ts'
import { type User, users } from '../../people/accounts.ts'
import { IN_LIST, queryRows } from '../../storage/db.ts'
import type { OpenedMatter } from '../access/door.ts'
import { type MatterType, workers } from '../matters.ts'

/** Names of a matter's staff in the order of their roles, each once. `roles` limits them to these roles. */
export function staffNames(type: MatterType, matter_id: number, roles?: number[]): string[] {
  const rows = queryRows<{ real_name: string }>(
    `SELECT u.real_name FROM workers w JOIN users u ON u.id = w.user_id
     WHERE w.type = ? AND w.matter_id = ?${roles ? ` AND w.role_id ${IN_LIST}` : ''}
     GROUP BY u.id ORDER BY min(w.role_id), min(w.id)`,
    [type, matter_id, ...(roles ? [JSON.stringify(roles)] : [])],
  )
  return rows.map(({ real_name }) => real_name)
}

/** The role of those who look after a client; others only observe it. */
const FOLLOWER = 10
/** Staff names for lists and cards, joined by "、". */
export const staffText = (type: MatterType, id: number) => staffNames(type, id, type === 3 ? [FOLLOWER] : undefined).join('、')

/** Users who can be chosen as staff: colleagues in the matter's organisation, and its present staff from outside. */
export function staffChoices({ type, matter, home }: OpenedMatter): User[] {
  const colleagues = colleaguesOf(home)
  const outsiderIds = new Set(workers.all({ type, matter_id: matter.id }).map(({ user_id }) => user_id))
  for (const { id } of colleagues) outsiderIds.delete(id)
  return [...colleagues, ...[...outsiderIds].flatMap((id) => users.get(id) ?? [])]
}
