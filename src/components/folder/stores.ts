import { ACA, api, type Envelope, type ListPage } from '@/api'
import { modal } from '@/container'
import { type MatterType, matterKinds } from '@/domain/matters/matters'
import type { Owner } from '@/files'

export interface Folder {
  id: number
  name: string
  /** The subfolders; only in the list of all folders. */
  child?: Folder[]
}

export interface FileRow {
  id: number
  file_name: string
  ext: string
  /** To be joined to `oss_url`. */
  save_path: string
  created_at: string
  d_uid_text?: string
  add_uid_text?: string
  /** 1: the name is blue like a link. */
  active?: number
  /** The user has stored the file, and so may change and delete it without the permission for other files. */
  is_own?: boolean
}

/** Whose folders: a matter (`type` 1 case, 2 project, 3 client; `details` "details"), or the knowledge base (`type` 10, no id). */
export interface FolderOwner {
  id?: string | number
  type?: string | number
  details?: string
}

type Id = string | number

/** The differences between the file lists of matters and of the knowledge base. */
export interface FileStore {
  owner: FolderOwner
  list: (query: { folder_id: number; page: number; pageSize: number; key_word: string }) => Promise<Envelope<ListPage<FileRow>>>
  rename: (data: { file_name: string }, id: Id) => Promise<Envelope<unknown>>
  remove: (id: Id) => Promise<Envelope<unknown>>
  download: (id: Id) => Promise<Envelope<{ download_url: string }>>
  /** The kind of file for the server's viewer. */
  filetype: 1 | 2
  upload: Owner
  /** In megabytes. */
  limit?: number
  /** Sent to the upload page, which returns it. */
  sign: 'details' | 'knowledge'
  /** Names of permissions. Without a name every user is allowed. */
  rights: {
    removeFile: string
    removeFolder: string
    /** Into a folder; the top level takes files from everybody. */
    addFile?: string
    changeFile?: string
    addFolder?: string
    changeFolder?: string
  }
  /** The key and the feature of the camera notice. */
  notice: [key: string, feature: string]
  /** The message for a file that cannot be shown. */
  refusal: string
  /** Rows on a page: when the list opens, and after that. */
  pageSizes: [number, number]
}

export function matterDocuments({ id, type }: FolderOwner): FileStore {
  const { rightNoun } = matterKinds[Number(type) as MatterType]
  return {
    owner: { id, type, details: 'details' },
    list: (query) => api.file.list({ cid: id, type, ...query }),
    rename: api.file.save,
    remove: (file) => api.file.deleted({}, file),
    download: api.file.fileDown,
    filetype: 1,
    upload: { file_type: 'casefile', linkid: id, type, record_id: 0 },
    sign: 'details',
    rights: {
      removeFile: `del${rightNoun}File`,
      removeFolder: `del${rightNoun}Folder`,
      addFile: `add${rightNoun}File`,
      changeFile: `edit${rightNoun}File`,
      addFolder: `add${rightNoun}Folder`,
      changeFolder: `edit${rightNoun}Folder`,
    },
    notice: ['myFile', '上传文件'],
    refusal: '该文件无法用微信打开',
    pageSizes: [10, 20],
  }
}

/** The library of a person (1), a team (2) or a firm (3); they share their folders. */
export function knowledgeBase(linktype: Id): FileStore {
  return {
    owner: { id: '', type: 10 },
    list: (query) => api.document.document(query.folder_id ? query : { linktype, ...query }),
    rename: api.document.documentChange,
    remove: (file) => api.document.documentDelete({}, file),
    download: api.document.documentDown,
    filetype: 2,
    upload: { file_type: 'document', linktype, record_id: 0 },
    limit: 100,
    sign: 'knowledge',
    rights: { removeFile: 'delDocument', removeFolder: 'delFolder' },
    notice: ['fileList', '知识库文件上传'],
    refusal: '无法预览该文件',
    pageSizes: [20, 20],
  }
}

/** The same store for the panel that shows one folder. */
export const insideFolder = (store: FileStore): FileStore => ({
  ...store,
  limit: undefined,
  notice: ['myFile', '上传图片'],
  refusal: '该文件无法用微信打开',
  pageSizes: [20, 10],
})

export const hasPermission = (right?: string) => !right || ACA(right)
/** Checks a permission when the user taps, and shows a message if it is missing. */
export function checkPermission(right?: string) {
  const isAllowed = hasPermission(right)
  if (!isAllowed) void modal({ text: '无权限操作！', cancel: false })
  return isAllowed
}
