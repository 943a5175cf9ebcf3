import { matterKinds } from '../../../src/domain/matters/matters.ts'
import type { Call } from '../../call.ts'
import { type FileType, removeFilesOf } from '../../files/files.ts'
import { mainOrgOf, type Org, orgs, wholeOrgIds } from '../../organisation/orgs.ts'
import { type Rights, rightsOf } from '../../organisation/rights.ts'
import { hasLeft, roleIn } from '../../organisation/spaces.ts'
import type { User } from '../../people/accounts.ts'
import { refuse } from '../../refusal.ts'
import { queryRow, run, type Table } from '../../storage/db.ts'
import {
  type Case,
  type Client,
  type Matter,
  type MatterType,
  matterByCode,
  matterTables,
  type Project,
  tableNames,
  workers,
} from '../matters.ts'
import { mattersOfContact } from './scope.ts'

interface MatterByType {
  1: Case
  2: Project
  3: Client
}

/** A matter that the user may open, with the rights that hold for it: those in the organisation that keeps it. */
export interface OpenedMatter<K extends MatterType = MatterType> {
  type: K
  matter: MatterByType[K]
  rights: Rights
  /** The organisation that keeps it. */
  home: Org
}

/**
 * The user's rights on a matter; undefined if it is not open to them. Members need to work on it or to see all data. Invited outsiders have
 * a helper's rights, contacts a client's, former members none.
 */
export function rightsOn(type: MatterType, { id, org_id, user_id }: Matter, user: User): Rights | undefined {
  const home = orgs.get(org_id)!
  const role = roleIn(user, home)
  const worker = workers.find({ type, matter_id: id, user_id: user.id })
  if (role && role !== 'client') {
    const rights = rightsOf(role)
    return worker || user_id === user.id || rights.may('viewOrgData') ? rights : undefined
  }
  if (worker && !role && !hasLeft(user, home)) return rightsOf('helper')
  const { text, values } = mattersOfContact(type, user)
  return queryRow(`SELECT 1 FROM ${tableNames[type]} WHERE id = ? AND ${text}`, [id, ...values]) ? rightsOf('client') : undefined
}

const readMatterType = ({ linktype, link_type, type }: Call['data']) => Number(linktype || link_type || type) as MatterType
const readMatterKey = ({ cid, linkid, link_id, link_code, case_code, pr_code, code }: Call['data']) =>
  cid || linkid || link_id || link_code || case_code || pr_code || code || ''

/** The user's rights on a matter and the name that opens its page, for the permission lists; undefined if it is not open to them. */
export function entranceTo(type: MatterType, code: string, user: User): { rights: Rights; entrance: string } | undefined {
  const matter = matterByCode(type, code)
  const rights = matter && rightsOn(type, matter, user)
  return rights && { rights, entrance: `${matterKinds[type].name}Basic` }
}

type Requester = Pick<Call, 'user' | 'data' | 'admitsClients'>

/** The matter that a request names by its id or its code, if the user may open it. Every handler comes to a matter through here. */
export function matterOf<K extends MatterType>(
  { user, data, admitsClients }: Requester,
  type: K = readMatterType(data) as K,
  matterKey: string | number = readMatterKey(data),
): OpenedMatter<K> {
  const table = matterTables[type]
  const matter = table && (matterByCode(type, String(matterKey)) ?? table.get(matterKey))
  const rights = matter && rightsOn(type, matter, user)
  if (!rights) refuse(`${matterKinds[type]?.word ?? '案件'}不存在或无权限查看`)
  // The handler's own check sees the role in the current space, which may be the client's personal one.
  if (rights.role === 'client' && !admitsClients) refuse('抱歉，无权限查看')
  return { type, matter: matter as MatterByType[K], rights, home: orgs.get(matter.org_id)! }
}

/** `matterOf` for a matter that a record of `home` will be linked to: `home` or one of its departments must keep it. */
export function matterIn<K extends MatterType>(home: Org, call: Requester, type: K, matterKey: string | number): OpenedMatter<K> {
  const opened = matterOf(call, type, matterKey)
  return wholeOrgIds(home).includes(opened.home.id) ? opened : refuse(`该${matterKinds[type].word}属于其他组织，不能关联`)
}

/** The user with the matter's organisation and rights instead of those of the current space. */
export const requesterIn = ({ home, rights }: Pick<OpenedMatter, 'home' | 'rights'>, { user }: Pick<Call, 'user'>) => ({
  user,
  org: mainOrgOf(home),
  rights,
})

interface MatterRecords {
  table: string
  /** Column with the type of the matter, or the type itself if all records have the same. */
  type: string | MatterType
  id: string
  /** File type and `linktype` of the records' files. */
  files?: [FileType, linktype: number]
}
const matterRecords: MatterRecords[] = [{ table: workers.name, type: 'type', id: 'matter_id' }]

/**
 * Registers a table whose records belong to matters and are deleted with them. The result opens a record if the user may open its matter,
 * and adds the rights there.
 */
export function registerMatterRecords<T extends { id: number }>(
  records: Table<T>,
  type: (keyof T & string) | MatterType,
  id: keyof T & string,
  files?: MatterRecords['files'],
) {
  matterRecords.push({ table: records.name, type, id, files })
  return (call: Call, recordId: string | number = call.id): OpenedMatter & { record: T } => {
    const record = records.get(recordId) ?? refuse('记录不存在或无权限查看')
    const matterType = typeof type === 'number' ? type : (record[type] as MatterType)
    return { ...matterOf(call, matterType, record[id] as number), record }
  }
}

/** Columns in which other records refer to a matter of this type; `removeMatter` sets them to 0. */
const linkColumns: Record<MatterType, [table: string, column: string][]> = {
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

const removalCallbacks: ((opened: OpenedMatter) => void)[] = []
/** Registers a clean-up that `registerMatterRecords` does not cover. It runs before anything of the matter is deleted. */
export const onMatterRemoval = (callback: (opened: OpenedMatter) => void) => removalCallbacks.push(callback)

/** Deletes a matter with everything that belongs to it alone. */
export function removeMatter(opened: OpenedMatter) {
  const {
    type,
    matter: { id },
  } = opened
  for (const callback of removalCallbacks) callback(opened)
  for (const { table, type: typeOrColumn, id: idColumn, files } of matterRecords) {
    if (typeof typeOrColumn === 'number' && typeOrColumn !== type) continue
    const where = `${typeof typeOrColumn === 'number' ? '' : `${typeOrColumn} = ${type} AND `}${idColumn} = ?`
    if (files) removeFilesOf(...files, `SELECT id FROM ${table} WHERE ${where}`, [id])
    run(`DELETE FROM ${table} WHERE ${where}`, [id])
  }
  for (const kind of ['casefile', 'pass'] as const) removeFilesOf(kind, type, 'SELECT ?', [id])
  run('DELETE FROM comments WHERE linktype = ? AND linkid = ?', [matterKinds[type].comment_type, id])
  run('UPDATE schedule_items SET type = 0, linkid = 0, stage = 0, related_process_id = 0 WHERE type = ? AND linkid = ?', [type, id])
  for (const [table, column] of linkColumns[type]) run(`UPDATE ${table} SET ${column} = 0 WHERE ${column} = ?`, [id])
  matterTables[type].remove({ id })
}

/** A record of the current organisation or its departments. Others are refused as if they did not exist. */
export function orgRecord<T extends { id: number; org_id: number }>(
  records: Table<T>,
  { org, id }: Call,
  recordId: string | number = id,
): T {
  const record = records.get(recordId)
  return record && wholeOrgIds(org).includes(record.org_id) ? record : refuse('记录不存在或无权限查看')
}
