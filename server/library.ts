import { type Org, rightsIn, spaceOf, type User, users, wholeOrg } from './accounts.ts'
import { type Call, refuse, told } from './call.ts'
import { table } from './db.ts'
import { type FileType, files, removeFile, type StoredFile } from './files.ts'
import { type MatterType, mayOpenById } from './matters.ts'
import { pageOf } from './paging.ts'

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

/** The organisation to which a library belongs: a personal one, a team's or a firm's. */
const libraryOf = (org: Org) => org.pid || org.id

/** Where the folders of a request are kept, if the user may see them. */
export function shelf({ data, user, org, rights }: Call): Pick<Folder, 'linktype' | 'linkid'> {
  const linktype = Number(data.linktype ?? data.type)
  if (linktype === LIBRARY) return { linktype, linkid: libraryOf(org) }
  const linkid = Number(data.linkid ?? data.cid)
  if (!mayOpenById(linktype as MatterType, linkid, user, org, rights)) refuse('抱歉，无权限查看')
  return { linktype, linkid }
}

export function mayUse({ linktype, linkid }: Pick<Folder, 'linktype' | 'linkid'>, { user, org, rights }: Call): boolean {
  return linktype === LIBRARY ? linkid === libraryOf(org) : mayOpenById(linktype as MatterType, linkid, user, org, rights)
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

const listed = (file: StoredFile) => ({ ...file, d_uid_text: users.get(file.user_id)?.real_name ?? '', active: 0 })

/** One page of the files in a folder, the latest first. */
export function filesIn(file_type: FileType, owner: Partial<StoredFile>, data: Record<string, string>) {
  const found = files
    .all({ file_type, ...owner, folder_id: Number(data.folder_id) || 0, is_tem_file: 0 }, 'ORDER BY id DESC')
    .filter(({ file_name }) => file_name.includes(data.key_word ?? ''))
  return pageOf(found.map(listed), data)
}

/** Whether a user may see a file at all: the own ones, those of matters that may be opened, and those of the organisation. */
export function mayRead(file: StoredFile, user: User): boolean {
  if (file.user_id === user.id) return true
  const org = spaceOf(user, undefined)
  if (file.file_type === 'casefile') return mayOpenById(file.linktype as MatterType, file.linkid, user, org, rightsIn(user, org))
  return wholeOrg(org).includes(file.org_id)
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
      const folder = folders.get(call.data.folder_id ?? '')
      if (!folder || !mayUse(folder, call)) refuse('目标文件夹不存在')
      for (const id of (call.data.ids ?? '').split(',').filter(Boolean)) {
        const file = found(call, id)
        const sameOwner = file_type === 'document' || (folder.linktype === file.linktype && folder.linkid === file.linkid)
        if (file.file_type !== file_type || !sameOwner) refuse('目标文件夹不存在')
        files.update(file.id, { folder_id: folder.id })
      }
      return told('移动成功')
    },
  }
}
