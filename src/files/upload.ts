import { api } from '@/api'
import { hideLoading, modal, showLoading } from '@/container'
import { extensionOf } from '@/domain/files/files'
import { type PictureSource, pickPictures } from '@/phone/device/camera'
import { request } from '@/phone/http'
import { network_timeout, oss_url } from '@/settings'
import { state } from '@/store'
import { cookieHeader } from '@/store/cookies'
import { randomCoding } from '@/utils'
import { md5 } from '@/utils/digest'

/** A file as the server recorded it when it was stored. */
export interface StoredFile {
  file_id: number
  file_name: string
  ext: string
  /** To be joined to `oss_url`. */
  file_path: string
  textType?: string | number
  /** The user has stored the file, and so may change and delete it without the permission for other files. */
  is_own?: boolean
}

/** The kind of file, and the record to which it belongs. */
export interface Owner {
  file_type: 'casefile' | 'document' | 'firmfile' | 'pass'
  linkid?: string | number
  /** The owner's kind: `type` for a "casefile", `linktype` for the others. */
  type?: string | number
  linktype?: string | number
  record_id?: string | number
  folder_id?: string | number
}

interface Upload {
  owner: Owner
  /** In megabytes; a file of this size or more is refused. */
  limit?: number
}

interface Policy {
  policy: string
  accessid: string
  signature: string
  host: string
  callback: string
  dir: string
  'callback-var': Record<string, string> & { 'x:uniqid_filename': string }
}

/** Asks the server whether the file may be stored. If not, returns false; the request has shown the error. */
async function requestPolicy(file: File, owner: Owner) {
  const data = { ...owner, file_name: `wx_${Date.now()}`, size: file.size, ext: extensionOf(file.name) }
  const answer = await api.file.getOssPolicy<Policy>(data).catch(() => undefined)
  return answer?.code === 0 && { file, owner, policy: answer.data }
}

function toUploadForm(file: File, { policy, accessid, signature, host, callback, dir, 'callback-var': entries }: Policy) {
  const form = new FormData()
  const key = dir + entries['x:uniqid_filename']
  const fields = { ...entries, policy, OSSAccessKeyId: accessid, signature, host, callback, key }
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  form.append('file', file)
  return form
}

/** Nonces of uploads whose answers were lost, by place, space and content. For the same nonce the server does not store the file again. */
const lostNonces = new Map<string, string>()

/** Returns the stored file, or an error message. */
async function uploadFile({ file, owner, policy }: { file: File; owner: Owner; policy: Policy }): Promise<StoredFile | string> {
  // Not by name: the phone's album gives a picture a new one each time.
  const uploadKey = JSON.stringify(owner) + cookieHeader() + md5(new Uint8Array(await file.arrayBuffer()))
  const nonce = lostNonces.get(uploadKey) ?? randomCoding(32)
  lostNonces.delete(uploadKey)
  const headers = { authorization: `Bearer ${state.user_info.token}`, 'x-nembro-open-nonce': nonce }
  const answer = request({ method: 'POST', url: oss_url, headers, body: toUploadForm(file, policy), timeout: network_timeout })
  const reply = (await answer.catch(() => undefined))?.body as { code: number; msg?: string; data?: StoredFile } | null | undefined
  if (reply?.code === undefined) lostNonces.set(uploadKey, nonce)
  return reply?.code !== 1 && reply?.data?.file_id ? reply.data : reply?.msg || '网络不流畅，请稍后再试'
}

/** Uploads the files in parallel and returns the stored ones. Errors of the others are shown to the user. */
async function uploadFiles(files: File[], { owner, limit = Number.POSITIVE_INFINITY }: Upload): Promise<StoredFile[]> {
  const allowedFiles = files.filter(({ size }) => size / 1024 / 1024 < limit)
  if (allowedFiles.length < files.length) void modal({ text: `上传文件大小不能超过${limit}MB!`, cancel: false })
  const permittedUploads = (await Promise.all(allowedFiles.map((file) => requestPolicy(file, owner)))).filter((it) => !!it)
  if (!permittedUploads.length) return []

  // Not earlier, because the requests in `requestPolicy` show and hide the same indicator.
  showLoading('正在上传...')
  const results = await Promise.all(permittedUploads.map(uploadFile))
  hideLoading()
  const failures = new Set(results.filter((it) => typeof it === 'string'))
  if (failures.size) void modal({ text: [...failures].join('\n'), cancel: false })
  return results.filter((it) => typeof it === 'object')
}

/** Lets the user take or choose pictures and stores them. */
export async function pickAndUpload({ source, several, ...upload }: Upload & { source?: PictureSource; several?: boolean }) {
  return uploadFiles(await pickPictures({ source, several }), upload)
}
