import { modal, toast } from '@/container'
import { waitForReturn } from '@/phone/app'
import { openPermissions, savePicture } from '@/phone/device/documents'

/** Saves a picture to the phone's album. If access is refused, opens the app's permissions and then tries again. */
export async function saveToAlbum(picture: string, name: string) {
  const isSaved = await savePicture(picture, name).catch(() => undefined)
  if (isSaved === undefined) return toast('保存失败', { duration: 1000 })
  if (isSaved) return toast('保存成功', { icon: 'success', duration: 1000 })
  const text = '由于无法访问您的相册，暂无法保存，请先开启权限'
  if ((await modal({ title: '保存失败', text, cancel: false })) !== 'confirm') return
  await waitForReturn(openPermissions)
  const isSavedNow = await savePicture(picture, name).catch(() => false)
  toast(isSavedNow ? '授权成功' : '授权失败', { icon: isSavedNow ? 'success' : 'none', duration: 1000 })
}
