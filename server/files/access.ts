import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { Call } from '../call.ts'
import { rightsOn } from '../matters/access/door.ts'
import { type MatterType, matterTables } from '../matters/matters.ts'
import { orgs } from '../organisation/orgs.ts'
import type { Rights } from '../organisation/rights.ts'
import { rightsIn } from '../organisation/spaces.ts'
import type { User } from '../people/accounts.ts'
import { readList } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { copyFile, type FileOwner, type FileType, files, type Ownership, type StoredFile } from './files.ts'

/** A user's rights on the files of a record. */
export interface Access {
  add: boolean
  edit: boolean
  del: boolean
}
/** Without a folder the file lies at the top level. */
type InFolder = Partial<Pick<StoredFile, 'folder_id'>>
type FindAccess = (linkid: number, user: User, file: Pick<StoredFile, 'user_id'> & InFolder) => Access | undefined

const accessFinders = new Map<string, FindAccess>()

/** Registers who may use the files of one kind of record. `access` returns undefined if the user may not see the record. */
export const registerFileAccess = (file_type: FileType, linktype: number, access: FindAccess) =>
  accessFinders.set(`${file_type} ${linktype}`, access)

/** Helpers change and delete their own files; people who may add files at the top level only, until a lawyer puts them into a folder. */
export const isOwnFile = (type: MatterType, rights: Rights, { user_id, folder_id }: Partial<StoredFile>, { id }: User) =>
  user_id === id && (rights.role === 'helper' || (!folder_id && !rights.may(`add${matterKinds[type].rightNoun}File`)))

for (const type of [1, 2, 3] as const) {
  registerFileAccess('casefile', type, (linkid, user, file) => {
    const matter = matterTables[type].get(linkid)
    const rights = matter && rightsOn(type, matter, user)
    if (!rights) return undefined
    const may = (verb: string) => rights.may(`${verb}${matterKinds[type].rightNoun}File`)
    const isOwn = isOwnFile(type, rights, file, user)
    // Everybody who sees the documents can send some: a client the photo of a contract.
    return { add: !file.folder_id || may('add'), edit: isOwn || may('edit'), del: isOwn || may('del') }
  })
}

/** The library that a user has alone; those of a team (2) and a firm (3) are shared. */
const PERSONAL_LIBRARY = 1
const fullAccess: Access = { add: true, edit: true, del: true }

/** The access to a file is that to its record. Until the form is saved, only the uploader has access. */
export function accessTo(file: Ownership & InFolder, user: User): Access | undefined {
  const isOwn = file.user_id === user.id
  if (file.is_tem_file || file.file_type === 'pass') return isOwn ? fullAccess : undefined
  if (file.file_type === 'document') {
    const rights = rightsIn(user, orgs.get(file.org_id)!)
    if (!rights.sees('knowledge') || (file.linktype === PERSONAL_LIBRARY && !isOwn)) return undefined
    return { add: true, edit: true, del: rights.may('delDocument') }
  }
  return accessFinders.get(`${file.file_type} ${file.linktype}`)?.(file.linkid, user, file)
}

/** Finds a file, and refuses users who lack the right for this purpose. */
export function fileOf(
  { user, id }: Pick<Call, 'user' | 'id'>,
  purpose: 'view' | 'edit' | 'del',
  fileId: string | number = id,
): StoredFile {
  const file = files.get(fileId)
  const access = file && accessTo(file, user)
  if (!access) refuse('文件不存在或无权限操作')
  if (purpose !== 'view' && !access[purpose]) refuse('无权限操作！')
  return file
}

/** The file as one of the record's own: an upload is attached, the file of another record is copied. undefined if the user may not. */
function bindFile(file: StoredFile, owner: FileOwner, user: User): StoredFile | undefined {
  const isOwn = file.user_id === user.id
  if (file.is_tem_file) {
    if (!isOwn) return undefined
    files.update(file.id, { ...owner, is_tem_file: 0 })
    return { ...file, ...owner, is_tem_file: 0 }
  }
  if (file.file_type !== owner.file_type || file.linktype !== owner.linktype) return undefined
  if (file.linkid === owner.linkid) return file
  // A form that is saved a second time, as another record, still names the files of the first.
  return isOwn && accessTo(file, user) ? copyFile(file, owner) : undefined
}

/** Attaches the files that a form lists by id to the record that the form has saved. Returns those that the record now has. */
export const bindFiles = (user: User, ids: string | undefined, owner: FileOwner): StoredFile[] =>
  readList(ids).flatMap((id) => {
    const file = files.get(id)
    return (file && bindFile(file, owner, user)) ?? []
  })
