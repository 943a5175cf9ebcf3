import { defineTable, queryRows } from '../storage/db.ts'

export interface Org {
  id: number
  /** 1 personal, 2 team, 3 firm. */
  type: 1 | 2 | 3
  /** The organisation above a department; 0 for none. */
  pid: number
  name: string
  img_path: string
  /** The most members that it may have; null for the usual number. */
  places: number | null
  /** The number of members that its founder expects. */
  userRequire: string
  created_at: string
}
export const orgs = defineTable<Org>(
  'orgs',
  { type: 'integer', pid: 'integer', name: 'text', img_path: 'text', places: 'integer', userRequire: 'text', created_at: 'text' },
  ['pid'],
)

export interface Member {
  id: number
  org_id: number
  user_id: number
  /** One or several roles, joined by commas. For a department the role in the organisation above it counts, not this one. */
  role: string
  /** The title in the firm. */
  job: string
  created_at: string
}
export const members = defineTable<Member>(
  'members',
  { org_id: 'integer', user_id: 'integer', role: 'text', job: 'text', created_at: 'text' },
  ['unique org_id, user_id', 'user_id'],
)

/** A user who has left an organisation. The name stays on old records, but nothing there is open to the user. */
interface FormerMember {
  id: number
  org_id: number
  user_id: number
  left_at: string
}
export const formerMembers = defineTable<FormerMember>('former_members', { org_id: 'integer', user_id: 'integer', left_at: 'text' }, [
  'unique org_id, user_id',
  'user_id',
])

/** The organisation itself, or the one of which it is a department. */
export const mainOrgOf = (org: Org): Org => (org.pid ? orgs.get(org.pid)! : org)

/** The ids of an organisation and its departments, or of a department alone. */
export const orgIdsWithin = ({ id }: Org): number[] =>
  queryRows<{ id: number }>('SELECT id FROM orgs WHERE id = ? OR pid = ?', [id, id]).map((part) => part.id)
/** The organisation with all its departments, also if `org` is one of these. */
export const wholeOrgIds = (org: Org): number[] => orgIdsWithin(mainOrgOf(org))
