import type { User } from '../people/accounts.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { createRepeatFilter } from '../storage/memory.ts'
import { isSigned, randomName, signText } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { formatOf, isStorageFull, type Ownership, type StoredFile, storeFile } from './files.ts'
import { DISK_FULL, type IncomingFile } from './incoming.ts'

const MAX_FILE_SIZE = 200 * 1024 * 1024
const allowedExtensions = new Set(
  [
    'jpg jpeg png bmp gif webp heic heif tif tiff',
    'doc docx docm xls xlsx xlsm ppt pptx odt ods odp rtf wps et dps pdf ofd txt md csv xml dwg eml msg',
    'mp3 m4a wav amr aac flac ogg opus wma mp4 mov avi mkv wmv flv 3gp mpg mpeg webm',
    'zip rar 7z',
  ].flatMap((list) => list.split(' ')),
)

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
  if (isStorageFull()) refuse(DISK_FULL)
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
