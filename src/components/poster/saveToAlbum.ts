import { modal, toast } from '@/container'
import { onReturn } from '@/phone/app'
import { openPermissions, savePicture } from '@/phone/device/documents'

/** Saves a picture to the phone's album. If access is refused, opens the app's permissions and then tries again. */
export async function saveToAlbum(picture: string, name: string) {
  const saved = await savePicture(picture, name).catch(() => undefined)
  if (saved === undefined) return toast('保存失败', { duration: 1000 })
  if (saved) return toast('保存成功', { icon: 'success', duration: 1000 })
  const text = '由于无法访问您的相册，暂无法保存，请先开启权限'
  if ((await modal({ title: '保存失败', text, cancel: false })) !== 'confirm') return
  await onReturn(openPermissions)
  const allowed = await savePicture(picture, name).catch(() => false)
  toast(allowed ? '授权成功' : '授权失败', { icon: allowed ? 'success' : 'none', duration: 1000 })
}
