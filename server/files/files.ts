import { closeSync, linkSync, mkdirSync, openSync, readSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { refuse } from '../refusal.ts'
import { afterCommit, defineTable } from '../storage/db.ts'
import { randomName } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { type IncomingFile, isDiskFull } from './incoming.ts'

/** The kinds of files, by the names that the app sends. */
const fileTypes = ['casefile', 'document', 'firmfile', 'pass'] as const
export type FileType = (typeof fileTypes)[number]
/** Only a known kind: it becomes part of the file's path. */
export const readFileType = (text = ''): FileType => fileTypes.find((it) => it === text) ?? refuse('文件类型有误')

export interface StoredFile {
  id: number
  file_type: FileType
  user_id: number
  org_id: number
  /** The kind of the owner and its id; 0 while a form that has not been saved holds the file. */
  linktype: number
  linkid: number
  record_id: number
  folder_id: number
  file_name: string
  ext: string
  size: number
  /** Its address behind `oss/`, made by the server. */
  save_path: string
  /** 1: uploaded into a form that has not been saved yet. */
  is_tem_file: number
  created_at: string
}
export const files = defineTable<StoredFile>(
  'files',
  {
    file_type: 'text',
    user_id: 'integer',
    org_id: 'integer',
    linktype: 'integer',
    linkid: 'integer',
    record_id: 'integer',
    folder_id: 'integer',
    file_name: 'text',
    ext: 'text',
    size: 'integer',
    save_path: 'text',
    is_tem_file: 'integer',
    created_at: 'text',
  },
  ['file_type, linktype, linkid, folder_id', 'unique save_path', 'is_tem_file, created_at'],
)

let folder = ''
export function openFiles(data: string) {
  folder = join(data, 'files')
  // Uploads that a restart has cut off are never finished.
  rmSync(join(folder, 'incoming'), { recursive: true, force: true })
  mkdirSync(join(folder, 'incoming'), { recursive: true })
}
/** Whether no more files may be uploaded. */
export const isStorageFull = () => isDiskFull(folder)
/** A temporary path for a file while it is received. */
export const temporaryPath = () => join(folder, 'incoming', randomName())
// A file is stored under its number: no name from outside ever becomes a path.
export const pathOf = ({ id }: Pick<StoredFile, 'id'>) => join(folder, String(id))

/** Reads `length` bytes of a file, and nothing else of it. */
export function readBytes(file: StoredFile | IncomingFile, from: number, length: number): Buffer {
  const bytes = Buffer.alloc(Math.max(0, Math.min(length, file.size - from)))
  const descriptor = openSync('path' in file ? file.path : pathOf(file), 'r')
  try {
    return bytes.subarray(0, readSync(descriptor, bytes, 0, bytes.length, from))
  } finally {
    closeSync(descriptor)
  }
}

/** The extension in lower case, for comparisons; `ext` stays as it was uploaded. */
export const formatOf = ({ ext }: Pick<StoredFile, 'ext'>) => ext.toLowerCase()

const removalCallbacks: ((file: StoredFile) => void)[] = []
/** Registers a function that runs before a file is deleted, and deletes what refers to it. */
export const onFileRemoval = (callback: (file: StoredFile) => void) => removalCallbacks.push(callback)

export function removeFile(file: StoredFile) {
  for (const callback of removalCallbacks) callback(file)
  files.remove({ id: file.id })
  afterCommit(() => rmSync(pathOf(file), { force: true }))
}

/** A deleted record takes its files along; `owners` selects the ids of the records. */
export function removeFilesOf(file_type: FileType, linktype: number, owners: string, values: unknown[]) {
  const removedFiles = files.where(`file_type = ? AND linktype = ? AND linkid IN (${owners})`, [file_type, linktype, ...values])
  for (const file of removedFiles) removeFile(file)
}

/** The record to which a file belongs. */
export type FileOwner = Pick<StoredFile, 'file_type' | 'linktype' | 'linkid'>
/** The record, the organisation and the user to which a file belongs. */
export type Ownership = Pick<StoredFile, 'file_type' | 'linktype' | 'linkid' | 'org_id' | 'user_id' | 'is_tem_file'>

export function copyFile({ id, ...file }: StoredFile, to: FileOwner): StoredFile {
  const copy = files.insert({ ...file, ...to, save_path: `${to.file_type}/${randomName()}.${file.ext}` })
  // Stored bytes never change: the copy is a hard link to the same data.
  afterCommit(() => {
    // An upload that was rolled back may have left its bytes under this number.
    rmSync(pathOf(copy), { force: true })
    linkSync(pathOf({ id }), pathOf(copy))
  })
  return copy
}
/** The copy of a record gets its own copies of the files; answers their ids. */
export const copyFiles = (from: FileOwner, to: FileOwner) => files.all({ ...from }).map((file) => copyFile(file, to).id)

const HOUR = 3_600_000
let lastSweep = 0
/** Deletes files uploaded into forms that were not saved within 30 days. An open form may wait over the holidays. */
function sweepUploads() {
  if (Date.now() - lastSweep < HOUR) return
  lastSweep = Date.now()
  const oldest = now(new Date(Date.now() - 30 * 24 * HOUR))
  for (const file of files.where('is_tem_file = 1 AND created_at < ?', [oldest])) removeFile(file)
}

export function storeFile(record: Partial<StoredFile>, content: Buffer | IncomingFile): StoredFile {
  sweepUploads()
  const isIncoming = 'path' in content
  const file = files.insert({ ...record, size: isIncoming ? content.size : content.length, created_at: now() })
  if (isIncoming) renameSync(content.path, pathOf(file))
  else writeFileSync(pathOf(file), content)
  return file
}
