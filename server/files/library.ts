import { matterKinds } from '../../src/domain/matters/matters.ts'
import { type Call, withMessage } from '../call.ts'
import { matterOf, registerMatterRecords } from '../matters/access/door.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import type { MatterType } from '../matters/matters.ts'
import { type User, users } from '../people/accounts.ts'
import { readInteger, readList } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { defineTable, likePattern } from '../storage/db.ts'
import { queryPage } from '../storage/paging.ts'
import { accessTo, fileOf } from './access.ts'
import { files, type Ownership, readFileType, removeFile, type StoredFile } from './files.ts'
import { uploadPolicy } from './uploadPolicy.ts'

/** A folder of a matter (kind 1 to 3 with its id) or of a library (10 with the organisation's id). */
export interface Folder {
  id: number
  linktype: number
  linkid: number
  parent: number
  name: string
  created_at: string
}
export const folders = defineTable<Folder>(
  'folders',
  { linktype: 'integer', linkid: 'integer', parent: 'integer', name: 'text', created_at: 'text' },
  ['linktype, linkid, parent'],
)
registerMatterRecords(folders, 'linktype', 'linkid')

export const LIBRARY_LINKTYPE = 10

type ShelfCall = Pick<Call, 'user' | 'org' | 'rights' | 'data'>
type Verb = 'add' | 'edit' | 'del'

/** The place of folders, and a check of the user's rights there. */
export interface Shelf {
  place: Pick<Folder, 'linktype' | 'linkid'>
  need(verb: Verb): void
}

/** The library of the organisation in which the user works: a personal one, a team's or a firm's. */
function libraryShelf({ org, rights }: ShelfCall): Shelf {
  if (!rights.sees('knowledge')) refuse('抱歉，无权限查看')
  return {
    place: { linktype: LIBRARY_LINKTYPE, linkid: org.pid || org.id },
    // In a library only deleting needs a right.
    need: (verb) => verb === 'del' && rights.need('delFolder'),
  }
}

/** The folders that a request is about: those of a matter, or of the library. */
export function shelfOf(call: ShelfCall, linktype = Number(call.data.linktype || call.data.type), linkid?: number): Shelf {
  if (linktype === LIBRARY_LINKTYPE) return libraryShelf(call)
  const { type, matter, rights } = linkid ? matterOf(call, linktype as 1, linkid) : matterOf(call)
  return { place: { linktype: type, linkid: matter.id }, need: (verb) => rights.need(`${verb}${matterKinds[type].rightNoun}Folder`) }
}

/** Finds a folder and its shelf; refuses folders that the user may not see. */
export function folderOf(call: Call): Shelf & { folder: Folder } {
  const folder = folders.get(call.id) ?? refuse('文件夹不存在')
  const shelf = shelfOf(call, folder.linktype, folder.linkid)
  return shelf.place.linkid === folder.linkid ? { ...shelf, folder } : refuse('文件夹不存在')
}

/** Refuses a file where its record or its folder is not open to the user, or is gone. */
export function checkPlace(file: Ownership & Pick<StoredFile, 'folder_id'>, user: User) {
  const access = accessTo(file, user)
  if (!access) refuse('抱歉，无权限查看')
  if (!access.add) refuse('无权限操作！')
  if (!file.folder_id) return
  const { linktype, linkid } = file.file_type === 'document' ? { linktype: LIBRARY_LINKTYPE, linkid: file.org_id } : file
  if (file.is_tem_file || !folders.find({ linktype, linkid, id: file.folder_id })) refuse('文件夹不存在')
}

/** Lets the user store a file, if the record and the folder that it names are open to them. */
export function permitUpload(call: ShelfCall) {
  const { linktype, type, linkid, folder_id } = call.data
  const file_type = readFileType(call.data.file_type)
  const owner = {
    file_type,
    linktype: readInteger(linktype || type),
    linkid: file_type === 'document' ? 0 : readInteger(linkid),
    org_id: call.org.pid || call.org.id,
    user_id: call.user.id,
    // Without `linkid` the file belongs to a form that has not been saved yet, as do all pictures of forms ("pass").
    is_tem_file: Number(file_type === 'pass' || (file_type !== 'document' && !readInteger(linkid))),
  }
  checkPlace({ ...owner, folder_id: readInteger(folder_id) }, call.user)
  return uploadPolicy(owner, call.data)
}

type FolderTree = Folder & { child: FolderTree[] }
/** The folders inside `parent`, as a tree. */
export function buildFolderTree(parent: number, allFolders: Folder[]): FolderTree[] {
  const childrenById = new Map<number, FolderTree[]>([[parent, []]])
  for (const { id } of allFolders) childrenById.set(id, [])
  for (const folder of allFolders) childrenById.get(folder.parent)?.push({ ...folder, child: childrenById.get(folder.id)! })
  return childrenById.get(parent)!
}

/** Limit for folders inside folders. */
const MAX_DEPTH = 50
/** Refuses a parent folder that is not in this place or lies too deep; 0 is the top level. */
export function checkParent(place: Shelf['place'], parent: number) {
  for (let [at, depth] = [parent, 1]; at; depth++) {
    at = (folders.find({ ...place, id: at }) ?? refuse('文件夹不存在')).parent
    if (depth >= MAX_DEPTH) refuse(`文件夹最多${MAX_DEPTH}层`)
  }
}

/** Deletes a folder only if it is empty. */
export function removeFolder(folder: Folder) {
  const content = folders.find({ parent: folder.id }) ?? files.find({ folder_id: folder.id })
  if (content) refuse('文件夹不为空，请先移动或删除其中的内容')
  folders.remove({ id: folder.id })
}

function toFileRow(file: StoredFile) {
  const uploader = users.get(file.user_id)?.real_name ?? ''
  return { ...file, d_uid_text: uploader, add_uid_text: uploader, active: 0 }
}

/** One page of the files in a folder, the latest first. */
export function filesIn(owner: Partial<StoredFile>, { data, user }: Pick<Call, 'data' | 'user'>) {
  const conditions = Object.entries({ ...owner, folder_id: readInteger(data.folder_id), is_tem_file: 0 }).filter(
    ([, value]) => value !== undefined,
  )
  // Files of a personal library are shown only to their uploader.
  const text = `${conditions.map(([name]) => `${name} = ?`).join(' AND ')} AND concat_ws('.', file_name, ext) LIKE ? ESCAPE '\\' AND (file_type <> 'document' OR linktype <> 1 OR user_id = ?)`
  const values = [...conditions.map(([, value]) => value), likePattern(data.key_word ?? ''), user.id]
  return queryPage(files, { text, values, order: 'id DESC' }, data, toFileRow)
}

/** Adds what was done with a matter's file to the matter's log. */
export function logFileActivity(
  call: Pick<Call, 'user' | 'org'>,
  { file_type, linktype, linkid, is_tem_file, file_name, ext }: StoredFile,
  action: string,
) {
  if (file_type !== 'casefile' || is_tem_file || !(linktype in matterKinds)) return
  logMatterActivity(call, { type: linktype as MatterType, matter: { id: linkid } }, action, `${file_name}.${ext}`)
}

/** Actions on a file of the library ("document") or on any other file ("casefile"), attachments of forms included. */
export function fileActions(file_type: 'casefile' | 'document') {
  const findFile = (call: Call, purpose: 'view' | 'edit' | 'del', id = call.id): StoredFile => {
    const file = fileOf(call, purpose, id)
    return (file.file_type === 'document') === (file_type === 'document') ? file : refuse('文件不存在或无权限操作')
  }
  return {
    rename(call: Call) {
      const file_name = (call.data.file_name ?? '').trim()
      if (!file_name) refuse('文件名称为必填项')
      const file = findFile(call, 'edit')
      files.update(file.id, { file_name })
      logFileActivity(call, { ...file, file_name }, '修改了文件名')
      return withMessage('修改成功')
    },
    remove(call: Call) {
      const file = findFile(call, 'del')
      removeFile(file)
      logFileActivity(call, file, '删除了文件')
      return withMessage('删除成功')
    },
    address(call: Call) {
      const { save_path, file_name } = findFile(call, 'view')
      return { download_url: `${call.site}oss/${save_path}?download`, file_name }
    },
    move(call: Call) {
      // 0 is the top level.
      const folder_id = readInteger(call.data.folder_id)
      for (const id of readList(call.data.ids)) {
        const file = findFile(call, 'edit', id)
        checkPlace({ ...file, folder_id }, call.user)
        files.update(file.id, { folder_id })
        logFileActivity(call, file, '移动了文件')
      }
      return withMessage('移动成功')
    },
  }
}
