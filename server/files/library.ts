import { type Call, refuse, told } from '../call.ts'
import { table } from '../db.ts'
import { type MatterType, mayOpenById } from '../matters/matters.ts'
import { pageOf } from '../paging.ts'
import { colleagues, orgs, rightsIn, spaceOf, type User, users } from '../people/accounts.ts'
import { type FileType, files, removeFile, type StoredFile, uploadPolicy } from './files.ts'

/** A folder of a matter (kind 1 to 3 with its id) or of a library (10 with the organisation's id). */
export interface Folder {
  id: number
  linktype: number
  linkid: number
  parent: number
  name: string
  created_at: string
}
export const folders = table<Folder>(
  'folders',
  { linktype: 'integer', linkid: 'integer', parent: 'integer', name: 'text', created_at: 'text' },
  ['linktype, linkid, parent'],
)

export const LIBRARY = 10
/** The library that a user has alone; those of a team (2) and a firm (3) are shared. */
const PERSONAL = 1

/** The kinds of matters as the names of rights have them. */
export const matterWords: Record<number, string> = { 1: 'Case', 2: 'Project', 3: 'Client' }

type Place = Pick<Folder, 'linktype' | 'linkid'>
type Asker = Pick<Call, 'user' | 'org' | 'rights'>
type Asked = Asker & Pick<Call, 'data'>

/** The library of the organisation in which the user works: a personal one, a team's or a firm's. */
export const libraryOf = ({ org }: Asker): Place => ({ linktype: LIBRARY, linkid: org.pid || org.id })

/** The matters that the user may open, and the own organisation's library. */
export function mayUse({ linktype, linkid }: Place, asker: Asker): boolean {
  const { user, org, rights } = asker
  if (linktype === LIBRARY) return linkid === libraryOf(asker).linkid && rights.sees('knowledge')
  return mayOpenById(linktype as MatterType, linkid, user, org, rights)
}
export function opened(place: Place, asker: Asker): Place {
  return mayUse(place, asker) ? place : refuse('抱歉，无权限查看')
}

/** Where the folders of a request are kept, if the user may see them. */
export function shelf(call: Asked): Place {
  const { data } = call
  const linktype = Number(data.linktype ?? data.type)
  return opened(linktype === LIBRARY ? libraryOf(call) : { linktype, linkid: Number(data.linkid ?? data.cid) }, call)
}

/** Where a new file will be listed; nowhere while its form has not been saved. */
function placeOfUpload(call: Asked): Place | undefined {
  const { file_type, type, linktype, linkid } = call.data
  if (file_type === 'document') return libraryOf(call)
  const place = { linktype: Number(linktype || type), linkid: Number(linkid) }
  return file_type === 'casefile' && place.linkid && matterWords[place.linktype] ? place : undefined
}

/** Lets the user store a file, if the place and the folder that it names are open to them. */
export function permitUpload(call: Asked) {
  const place = placeOfUpload(call)
  if (place) opened(place, call)
  const id = Number(call.data.folder_id)
  if (id) {
    if (!place || !folders.find({ ...place, id })) refuse('文件夹不存在')
    if (place.linktype !== LIBRARY) call.rights.need(`add${matterWords[place.linktype]}File`)
  }
  return uploadPolicy(call.user, call.org, call.data)
}

type Tree = Folder & { child: Tree[] }
/** The folders below one, each with its own inside. */
export function treeBelow(parent: number, all: Folder[]): Tree[] {
  return all.filter((folder) => folder.parent === parent).map((folder) => ({ ...folder, child: treeBelow(folder.id, all) }))
}

/** A folder goes only when nothing is lost with it. */
export function removeFolder(folder: Folder) {
  const held = folders.find({ parent: folder.id }) ?? files.find({ folder_id: folder.id })
  if (held) refuse('文件夹不为空，请先移动或删除其中的内容')
  folders.remove({ id: folder.id })
}

function listed(file: StoredFile) {
  const uploader = users.get(file.user_id)?.real_name ?? ''
  return { ...file, d_uid_text: uploader, add_uid_text: uploader, active: 0 }
}

const isPrivate = ({ file_type, linktype, user_id }: StoredFile, user: User) =>
  file_type === 'document' && linktype === PERSONAL && user_id !== user.id

/** One page of the files in a folder, the latest first. */
export function filesIn(file_type: FileType, owner: Partial<StoredFile>, { data, user }: Pick<Call, 'data' | 'user'>) {
  const found = files
    .all({ file_type, ...owner, folder_id: Number(data.folder_id) || 0, is_tem_file: 0 }, 'ORDER BY id DESC')
    .filter((file) => file.file_name.includes(data.key_word ?? '') && !isPrivate(file, user))
  return pageOf(found.map(listed), data)
}

/** Whether a file of the knowledge base is in a library of this user. */
export const isInLibrary = (file: StoredFile, asker: Asker) =>
  file.file_type === 'document' && mayUse({ linktype: LIBRARY, linkid: file.org_id }, asker) && !isPrivate(file, asker.user)

/** Whether a user may see a file at all: the own ones, those of matters that may be opened, and those of the organisation. */
export function mayRead(file: StoredFile, user: User): boolean {
  if (file.user_id === user.id) return true
  const org = spaceOf(user, undefined)
  const rights = rightsIn(user, org)
  if (file.file_type === 'casefile') return mayOpenById(file.linktype as MatterType, file.linkid, user, org, rights)
  if (file.file_type === 'document') return isInLibrary(file, { user, org, rights })
  // A colleague may be in another space at the moment.
  return colleagues(orgs.get(file.org_id)!).some(({ id }) => id === user.id)
}

/** What both stores do with one file: a matter's documents and the library. */
export function fileActions(file_type: FileType, mayTouch: (file: StoredFile, call: Call) => boolean) {
  const found = (call: Call, id = call.id): StoredFile => {
    const file = files.get(id)
    if (!file || !mayTouch(file, call)) refuse('文件不存在或无权限操作')
    return file
  }
  return {
    rename(call: Call) {
      const file_name = (call.data.file_name ?? '').trim()
      if (!file_name) refuse('文件名称为必填项')
      files.update(found(call).id, { file_name })
      return told('修改成功')
    },
    remove(call: Call) {
      removeFile(found(call))
      return told('删除成功')
    },
    address(call: Call) {
      const { save_path, file_name } = found(call)
      return { download_url: `${call.site}oss/${save_path}?download`, file_name }
    },
    move(call: Call) {
      // 0 is the top level.
      const folder_id = Number(call.data.folder_id) || 0
      const folder = folders.get(folder_id)
      for (const id of (call.data.ids ?? '').split(',').filter(Boolean)) {
        const file = found(call, id)
        const { linktype, linkid } = file_type === 'document' ? { linktype: LIBRARY, linkid: file.org_id } : file
        if (folder_id && (folder?.linktype !== linktype || folder.linkid !== linkid)) refuse('目标文件夹不存在')
        files.update(file.id, { folder_id })
      }
      return told('移动成功')
    },
  }
}
