import { closeSync, createReadStream, linkSync, mkdirSync, openSync, readSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { User } from '../people/accounts.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { afterCommit, defineTable } from '../storage/db.ts'
import { createRepeatFilter } from '../storage/memory.ts'
import { isSigned, randomName, signText } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { DISK_FULL, type IncomingFile, isDiskFull } from './incoming.ts'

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

const MAX_FILE_SIZE = 200 * 1024 * 1024
const allowedExtensions = new Set(
  'jpg jpeg png bmp gif webp heic doc docx xls xlsx ppt pptx pdf txt md csv rtf wps et dps ofd zip rar 7z mp3 m4a wav amr mp4 mov avi eml'.split(
    ' ',
  ),
)

let folder = ''
export function openFiles(data: string) {
  folder = join(data, 'files')
  // Uploads that a restart has cut off are never finished.
  rmSync(join(folder, 'incoming'), { recursive: true, force: true })
  mkdirSync(join(folder, 'incoming'), { recursive: true })
}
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

export type FileOwner = Pick<StoredFile, 'file_type' | 'linktype' | 'linkid'>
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
/** Deletes files uploaded into forms that were not saved within a day. */
function sweepUploads() {
  if (Date.now() - lastSweep < HOUR) return
  lastSweep = Date.now()
  const yesterday = now(new Date(Date.now() - 24 * HOUR))
  for (const file of files.where('is_tem_file = 1 AND created_at < ?', [yesterday])) removeFile(file)
}

/** The place and the user to which a new file will belong. */
export type Ownership = Pick<StoredFile, 'file_type' | 'linktype' | 'linkid' | 'org_id' | 'user_id' | 'is_tem_file'>

interface UploadPermission extends Ownership {
  record_id: number
  folder_id: number
  ext: string
  size: number
  key: string
  until: number
}
/** Milliseconds for which an upload policy is valid. */
const POLICY_LIFETIME = 10 * 60_000
const isFirstUse = createRepeatFilter(POLICY_LIFETIME)

function checkUpload(ext: string, size: number) {
  if (!allowedExtensions.has(ext.toLowerCase())) refuse(`不支持上传${ext ? `“${ext}”` : '该类型的'}文件`)
  if (!(size > 0)) refuse('文件内容为空')
  if (size > MAX_FILE_SIZE) refuse('上传文件大小不能超过200MB!')
  if (isDiskFull(folder)) refuse(DISK_FULL)
}

/** A signed permission to upload one file of this kind and size, once and within ten minutes. */
export function uploadPolicy(owner: Ownership, { ext = '', size: sizeText, record_id, folder_id }: Record<string, string>) {
  const size = Number(sizeText)
  checkUpload(ext, size)
  const name = randomName()
  const dir = `${owner.file_type}/${now().slice(0, 7).replace('-', '')}/`
  const permission: UploadPermission = {
    ...owner,
    record_id: readInteger(record_id),
    folder_id: readInteger(folder_id),
    ext,
    size,
    key: dir + name,
    until: Date.now() + POLICY_LIFETIME,
  }
  const policy = Buffer.from(JSON.stringify(permission)).toString('base64')
  return {
    policy,
    signature: signText(policy),
    accessid: 'morvane',
    host: 'oss',
    callback: 'cfile',
    dir,
    'callback-var': { 'x:uniqid_filename': name },
  }
}

/** Stores a file that came with a policy, if the user may still add files there. The file's name is data, never part of a path. */
export function storeUpload(
  user: User,
  form: Record<string, string>,
  file: IncomingFile,
  checkPlace: (owner: UploadPermission, user: User) => void,
): StoredFile {
  const { policy = '', signature = '', key = '' } = form
  if (!isSigned(policy, signature)) refuse('上传凭证无效')
  const permission = JSON.parse(Buffer.from(policy, 'base64').toString()) as UploadPermission
  if (permission.user_id !== user.id || permission.key !== key || permission.until < Date.now()) refuse('上传凭证已失效')
  if (file.size !== permission.size) refuse('文件大小与申请不符')
  if (!isFirstUse(key)) refuse('上传凭证已失效')
  checkPlace(permission, user)
  const { name } = file
  const dot = name.lastIndexOf('.')
  const { size: _size, key: _key, until: _until, ...owner } = permission
  return storeFile(
    { ...owner, file_name: (dot > 0 ? name.slice(0, dot) : name).slice(0, 200) || '未命名', save_path: `${key}.${formatOf(owner)}` },
    file,
  )
}

export function storeFile(record: Partial<StoredFile>, content: Buffer | IncomingFile): StoredFile {
  sweepUploads()
  const isIncoming = 'path' in content
  const file = files.insert({ ...record, size: isIncoming ? content.size : content.length, created_at: now() })
  if (isIncoming) renameSync(content.path, pathOf(file))
  else writeFileSync(pathOf(file), content)
  return file
}

/** The answer to the app after an upload. */
export const toUploadAnswer = ({ id, file_name, ext, save_path }: StoredFile) => ({ file_id: id, file_name, ext, file_path: save_path })

const contentTypes: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  bmp: 'image/bmp',
  webp: 'image/webp',
  pdf: 'application/pdf',
  txt: 'text/plain; charset=utf-8',
  md: 'text/plain; charset=utf-8',
  csv: 'text/plain; charset=utf-8',
}

/** Reads the file only as fast as it is sent: large videos for several users at once would not fit into memory. */
function streamFile(path: string) {
  const parts = (async function* () {
    yield* createReadStream(path)
  })()
  const pull = async (stream: ReadableStreamDefaultController) => {
    const { done, value } = await parts.next()
    if (done) stream.close()
    else stream.enqueue(value)
  }
  return new ReadableStream({ pull, cancel: () => void parts.return() }, { highWaterMark: 0 })
}

/** A stored file as an answer. Scripts inside it cannot run under the server's address. */
export function fileResponse(path: string, download?: string): Response {
  const file = files.find({ save_path: path })
  const stats = file && statSync(pathOf(file), { throwIfNoEntry: false })
  if (!stats) return new Response('文件不存在', { status: 404 })
  const type = contentTypes[formatOf(file)]
  const name = encodeURIComponent(`${file.file_name}.${file.ext}`)
  return new Response(streamFile(pathOf(file)), {
    headers: {
      'content-length': String(stats.size),
      'content-type': type ?? 'application/octet-stream',
      'content-disposition': `${type && download === undefined ? 'inline' : 'attachment'}; filename*=UTF-8''${name}`,
      // The browser's own PDF viewer does not work in a sandbox.
      ...(formatOf(file) !== 'pdf' && { 'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox" }),
      'x-content-type-options': 'nosniff',
      'cache-control': 'private, max-age=3600',
    },
  })
}
