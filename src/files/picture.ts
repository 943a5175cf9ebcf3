import { api, type Envelope, requestCameraOnce } from '@/api'
import { modal, showLoading } from '@/container'
import { pickPicture } from '@/phone/device/camera'

const MAX_MEGABYTES = 100

/** Uploads a picture that the user chooses; undefined when the user cancels. The camera notice is shown until the user has agreed. */
export async function uploadPicture<A>(notice: [key: string, feature: string], field: string, path: string) {
  if (!(await requestCameraOnce(...notice))) return undefined
  const picture = await pickPicture()
  if (!picture) return undefined
  if (picture.size >= MAX_MEGABYTES * 1024 * 1024) return void modal({ text: `上传文件大小不能超过${MAX_MEGABYTES}MB!`, cancel: false })
  showLoading('正在上传...')
  return api.upload.upload<unknown>(picture, field, path) as Promise<Envelope<unknown> & A>
}
