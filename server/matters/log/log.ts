import type { Call } from '../../call.ts'
import { defineTable, run } from '../../storage/db.ts'
import { now } from '../../time.ts'
import { onMatterRemoval } from '../access/door.ts'
import { type MatterType, matterLabel, matterTables } from '../matters.ts'

/** The kinds of money, as the rights on a matter name them. */
export type MoneyKind = 'Expense' | 'Receive' | 'Distribution' | 'Invioce'

/** What somebody did to a matter, or to the organisation itself. */
export interface LogEntry {
  id: number
  /** 0 for the organisation. */
  linktype: MatterType | 0
  linkid: number
  user_id: number
  /** The space in which it was done. */
  org_id: number
  /** The organisation or department that keeps the matter; for other entries the same as `org_id`. */
  home_id: number
  /** The matter's name when it was deleted; null while it exists. */
  deleted_name: string | null
  /** The action, as it stands after the user's name: "添加了当事人". */
  name: string
  /** Name of the record that was changed, such as a party's. */
  detail: string
  /** The kind of money that the entry is about; null for none. Only users who may see that money read the entry. */
  money: MoneyKind | null
  created_at: string
}
export const logEntries = defineTable<LogEntry>(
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
    money: 'text',
    created_at: 'text',
  },
  ['linktype, linkid, id', 'home_id, id, money, linktype, user_id, linkid'],
)
onMatterRemoval(({ type, matter: { id } }) =>
  run(`UPDATE ${logEntries.name} SET deleted_name = ? WHERE linktype = ? AND linkid = ?`, [matterLabel(type, id)!.name, type, id]),
)

/** Every write to a matter leaves an entry here. */
export function logMatterActivity(
  { user, org }: Pick<Call, 'user' | 'org'>,
  { type, matter }: { type: MatterType; matter: { id: number } },
  name: string,
  detail = '',
  money: MoneyKind | null = null,
) {
  const home_id = matterTables[type].get(matter.id)?.org_id ?? org.id
  const place = { linktype: type, linkid: matter.id, org_id: org.id, home_id }
  logEntries.insert({ ...place, user_id: user.id, name, detail, money, created_at: now() })
}

/** Fills `money` in entries that were stored before this column existed, by the words in `name`. */
export function fillMoneyColumn() {
  const words = { 收款: 'Receive', 收款计划: 'Receive', 支出: 'Expense', 收入分配: 'Distribution', 发票: 'Invioce' }
  for (const [word, kind] of Object.entries(words))
    run(`UPDATE ${logEntries.name} SET money = ? WHERE money IS NULL AND substr(name, 4) = ?`, [kind, word])
}

/** Logs a change of the organisation itself: its people, roles, names and rules. */
export function logOrgActivity({ user, org }: Pick<Call, 'user' | 'org'>, name: string) {
  const place = { org_id: org.id, home_id: org.id }
  logEntries.insert({ linktype: 0, linkid: 0, user_id: user.id, ...place, name, detail: '', created_at: now() })
}
