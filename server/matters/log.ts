import type { Call } from '../call.ts'
import { run, table } from '../db.ts'
import { now } from '../people/accounts.ts'
import { beforeRemoval } from './door.ts'
import { type MatterType, matterLabel, matterTables } from './matters.ts'

/** What somebody did to a matter, or to the organisation itself. */
export interface LogEntry {
  id: number
  /** 0 for the organisation. */
  linktype: MatterType | 0
  linkid: number
  user_id: number
  /** The space in which it was done. */
  org_id: number
  /** The department that keeps the matter, else the same space. */
  home_id: number
  /** What the matter was called when it was deleted; nothing while it is there. */
  deleted_name: string | null
  /** The deed, as it stands behind the name: "添加了当事人". */
  name: string
  /** What it concerned. */
  detail: string
  created_at: string
}
export const logEntries = table<LogEntry>(
  'log_entries',
  {
    linktype: 'integer',
    linkid: 'integer',
    user_id: 'integer',
    org_id: 'integer',
    home_id: 'integer',
    deleted_name: 'text',
    name: 'text',
    detail: 'text',
    created_at: 'text',
  },
  ['linktype, linkid, id', 'home_id, id, name'],
)
beforeRemoval(({ type, matter: { id } }) =>
  run(`UPDATE ${logEntries.name} SET deleted_name = ? WHERE linktype = ? AND linkid = ?`, [matterLabel(type, id)!.name, type, id]),
)

/** Every write to a matter leaves an entry here. */
export function logged(
  { user, org }: Pick<Call, 'user' | 'org'>,
  { type, matter }: { type: MatterType; matter: { id: number } },
  name: string,
  detail = '',
) {
  const home_id = matterTables[type].get(matter.id)?.org_id ?? org.id
  logEntries.insert({ linktype: type, linkid: matter.id, user_id: user.id, org_id: org.id, home_id, name, detail, created_at: now() })
}

/** Every change of the organisation itself leaves one too: its people, roles, names and rules. */
export function noted({ user, org }: Pick<Call, 'user' | 'org'>, name: string) {
  const place = { org_id: org.id, home_id: org.id }
  logEntries.insert({ linktype: 0, linkid: 0, user_id: user.id, ...place, name, detail: '', created_at: now() })
}
