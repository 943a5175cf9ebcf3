import type { Call } from '../call.ts'
import { table } from '../db.ts'
import { now } from '../people/accounts.ts'
import { onMatters } from './door.ts'
import type { MatterType } from './matters.ts'

/** What somebody did to a matter. */
export interface LogEntry {
  id: number
  linktype: MatterType
  linkid: number
  user_id: number
  /** The space in which it was done. */
  org_id: number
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
    name: 'text',
    detail: 'text',
    created_at: 'text',
  },
  ['linktype, linkid, id', 'org_id, id'],
)
onMatters(logEntries, 'linktype', 'linkid')

/** Every write to a matter leaves an entry here. */
export function logged(
  { user, org }: Pick<Call, 'user' | 'org'>,
  { type, matter }: { type: MatterType; matter: { id: number } },
  name: string,
  detail = '',
) {
  logEntries.insert({ linktype: type, linkid: matter.id, user_id: user.id, org_id: org.id, name, detail, created_at: now() })
}
