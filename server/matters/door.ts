import type { Call } from '../call.ts'
import { row, run, type Table } from '../db.ts'
import { type FileType, removeFilesOf } from '../files/files.ts'
import { hasLeft, headOf, type Org, orgs, roleIn, type User, wholeOrg } from '../people/accounts.ts'
import { type Rights, rightsOf } from '../people/rights.ts'
import { refuse } from '../refusal.ts'
import {
  type Case,
  type Client,
  type Matter,
  type MatterType,
  matterByCode,
  matterKindWords,
  matterTables,
  type Project,
  tableNames,
  workers,
} from './matters.ts'
import { contactIn } from './scope.ts'

interface Kinds {
  1: Case
  2: Project
  3: Client
}

/** A matter that the user may open, with the rights that hold for it: those in the organisation that keeps it. */
export interface Opened<K extends MatterType = MatterType> {
  type: K
  matter: Kinds[K]
  rights: Rights
  /** The organisation that keeps it. */
  home: Org
}

/**
 * What a user may do with a matter; nothing when it is not open to them. Colleagues have their own rights, if they
 * work on it or see all the organisation's data. Who was invited from outside has a helper's, a contact a client's.
 * Who has left the organisation keeps nothing.
 */
export function rightsOn(type: MatterType, { id, org_id, user_id }: Matter, user: User): Rights | undefined {
  const home = orgs.get(org_id)!
  const role = roleIn(user, home)
  const works = workers.find({ type, matter_id: id, user_id: user.id })
  if (role && role !== 'client') {
    const rights = rightsOf(role)
    return works || user_id === user.id || rights.may('viewOrgData') ? rights : undefined
  }
  if (works && !role && !hasLeft(user, home)) return rightsOf('helper')
  const { text, values } = contactIn(type, user)
  return row(`SELECT 1 FROM ${tableNames[type]} WHERE id = ? AND ${text}`, [id, ...values]) ? rightsOf('client') : undefined
}

const kindIn = ({ linktype, link_type, type }: Call['data']) => Number(linktype || link_type || type) as MatterType
const nameIn = ({ cid, linkid, link_id, link_code, case_code, pr_code, code }: Call['data']) =>
  cid || linkid || link_id || link_code || case_code || pr_code || code || ''

const entrances = { 1: 'caseBasic', 2: 'projectBasic', 3: 'clientBasic' }

/** The user's rights on a matter and the name that opens its page, for the permission lists; nothing for a stranger. */
export function entranceTo(type: MatterType, code: string, user: User): { rights: Rights; entrance: string } | undefined {
  const matter = matterByCode(type, code)
  const rights = matter && rightsOn(type, matter, user)
  return rights && { rights, entrance: entrances[type] }
}

type Asker = Pick<Call, 'user' | 'data' | 'forClients'>

/** The matter that a request names by its id or its code, if the user may open it. Every handler comes to a matter through here. */
export function matterOf<K extends MatterType>(
  { user, data, forClients }: Asker,
  type: K = kindIn(data) as K,
  named: string | number = nameIn(data),
): Opened<K> {
  const table = matterTables[type]
  const matter = table && (matterByCode(type, String(named)) ?? table.get(named))
  const rights = matter && rightsOn(type, matter, user)
  if (!rights) refuse(`${matterKindWords[type] ?? '案件'}不存在或无权限查看`)
  // In a space of their own clients are no staff of this matter either.
  if (rights.role === 'client' && !forClients) refuse('抱歉，无权限查看')
  return { type, matter: matter as Kinds[K], rights, home: orgs.get(matter.org_id)! }
}

/**
 * The second door, for every further matter that a request names: what is tied to a record of this organisation is kept by
 * it too. A firm and its departments are one.
 */
export function matterIn<K extends MatterType>(home: Org, call: Asker, type: K, named: string | number): Opened<K> {
  const opened = matterOf(call, type, named)
  return wholeOrg(home).includes(opened.home.id) ? opened : refuse(`该${matterKindWords[type]}属于其他组织，不能关联`)
}

/** The user as somebody who asks in the organisation that keeps a matter, whatever space they work in. */
export const askerIn = ({ home, rights }: Pick<Opened, 'home' | 'rights'>, { user }: Pick<Call, 'user'>) => ({
  user,
  org: headOf(home),
  rights,
})

interface Hanging {
  table: string
  /** The column of the matter's kind, or the kind itself. */
  type: string | MatterType
  id: string
  /** The files that hang on its records. */
  files?: [FileType, linktype: number]
}
const hanging: Hanging[] = [{ table: workers.name, type: 'type', id: 'matter_id' }]

/**
 * Says that the records of a table belong to matters, and answers the way to one of them: it is reached through its
 * matter, with the rights there, and goes with it.
 */
export function onMatters<T extends { id: number }>(
  records: Table<T>,
  type: (keyof T & string) | MatterType,
  id: keyof T & string,
  files?: Hanging['files'],
) {
  hanging.push({ table: records.name, type, id, files })
  return (call: Call, wanted: string | number = call.id): Opened & { record: T } => {
    const record = records.get(wanted) ?? refuse('记录不存在或无权限查看')
    const kind = typeof type === 'number' ? type : (record[type] as MatterType)
    return { ...matterOf(call, kind, record[id] as number), record }
  }
}

/** Where other matters name the one to which they belong. */
const linked: Record<MatterType, [table: string, column: string][]> = {
  1: [],
  2: [
    ['cases', 'link_pr'],
    ['invoices', 'pr_id'],
  ],
  3: [
    ['cases', 'cl_id'],
    ['projects', 'cl_id'],
  ],
}

const farewells: ((opened: Opened) => void)[] = []
/** For what goes with a matter without naming it. It runs while everything is still there. */
export const beforeRemoval = (act: (opened: Opened) => void) => farewells.push(act)

/** Deletes a matter with everything that belongs to it alone. */
export function removeMatter(opened: Opened) {
  const {
    type,
    matter: { id },
  } = opened
  for (const act of farewells) act(opened)
  for (const { table, type: kind, id: owner, files } of hanging) {
    if (typeof kind === 'number' && kind !== type) continue
    const where = `${typeof kind === 'number' ? '' : `${kind} = ${type} AND `}${owner} = ?`
    if (files) removeFilesOf(...files, `SELECT id FROM ${table} WHERE ${where}`, [id])
    run(`DELETE FROM ${table} WHERE ${where}`, [id])
  }
  for (const kind of ['casefile', 'pass'] as const) removeFilesOf(kind, type, 'SELECT ?', [id])
  // Comments count the kinds of matters from 5.
  run('DELETE FROM comments WHERE linktype = ? AND linkid = ?', [type + 4, id])
  run('UPDATE schedule_items SET type = 0, linkid = 0, stage = 0, related_process_id = 0 WHERE type = ? AND linkid = ?', [type, id])
  for (const [table, column] of linked[type]) run(`UPDATE ${table} SET ${column} = 0 WHERE ${column} = ?`, [id])
  matterTables[type].remove({ id })
}

/** A record of the organisation in which the user works. Those of others do not exist for it. */
export function ownRecord<T extends { id: number; org_id: number }>(records: Table<T>, { org, id }: Call, wanted: string | number = id): T {
  const found = records.get(wanted)
  return found && wholeOrg(org).includes(found.org_id) ? found : refuse('记录不存在或无权限查看')
}
