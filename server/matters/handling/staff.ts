import { anyOf, rows } from '../../db.ts'
import type { MatterType } from '../matters.ts'

/** The names of those who work on a matter, in the order of their roles; with roles only of those in them. */
export function staffNames(type: MatterType, matter_id: number, roles?: number[]): string[] {
  const found = rows<{ real_name: string }>(
    `SELECT u.real_name FROM workers w JOIN users u ON u.id = w.user_id
     WHERE w.type = ? AND w.matter_id = ?${roles ? ` AND w.role_id ${anyOf}` : ''} ORDER BY w.role_id, w.id`,
    [type, matter_id, ...(roles ? [JSON.stringify(roles)] : [])],
  )
  return found.map(({ real_name }) => real_name)
}
