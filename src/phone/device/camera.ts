import type { MediaResult } from '@capacitor/camera'
import { modal, toast } from '@/container'
import { toJpeg } from '@/utils/jpeg'
import { isNative } from '@/utils/native'

export type PictureSource = 'camera' | 'album'
interface PickOptions {
  /** Without it the user is asked. */
  source?: PictureSource
  several?: boolean
}

function pickInBrowser({ source, several }: PickOptions): Promise<File[]> {
  // iPhones convert photos to JPEG only if `accept` lists types. Some Android browsers heed only the first type of a list.
  const isIphone = CSS.supports('-webkit-touch-callout', 'none')
  const input = Object.assign(document.createElement('input'), {
    type: 'file',
    accept: isIphone ? 'image/jpeg,image/png,image/bmp,image/gif,image/webp' : 'image/*',
    multiple: !!several && source !== 'camera',
  })
  if (source === 'camera') input.capture = 'environment'
  // An input outside the page is deleted by Safari's garbage collection while the user still chooses: no picture would arrive.
  input.hidden = true
  document.body.append(input)
  const files = new Promise<File[]>((resolve) => {
    input.onchange = () => resolve([...(input.files ?? [])])
    input.oncancel = () => resolve([])
  })
  input.click()
  return files.finally(() => input.remove())
}

async function askSource(): Promise<PictureSource | undefined> {
  const answer = await modal({ text: '请选择图片来源', confirm: '拍照', cancel: '从相册选择' })
  return answer === 'dismiss' ? undefined : answer === 'confirm' ? 'camera' : 'album'
}

async function fileOf({ webPath, metadata }: MediaResult, index: number): Promise<File> {
  const content = await (await fetch(webPath!)).blob()
  const format = metadata?.format || 'jpeg'
  return new File([content], `${Date.now()}${index}.${format}`, { type: content.type || `image/${format}` })
}

async function pickOnPhone({ source, several }: PickOptions): Promise<File[]> {
  const pickedSource = source ?? (await askSource())
  if (!pickedSource) return []
  const { Camera, CameraErrorCode } = await import('@capacitor/camera')
  const options = { quality: 90, includeMetadata: true }
  try {
    const results =
      pickedSource === 'camera'
        ? [await Camera.takePhoto(options)]
        : (await Camera.chooseFromGallery({ ...options, allowMultipleSelection: !!several })).results
    return await Promise.all(results.map(fileOf))
  } catch (error) {
    const { TakePhotoCancelled, ChooseMediaCancelled } = CameraErrorCode
    if (![TakePhotoCancelled, ChooseMediaCancelled].includes((error as { code: typeof TakePhotoCancelled }).code)) {
      toast('无法打开相机或相册，请检查应用权限')
    }
    return []
  }
}

/** Lets the user take a picture or choose some; an empty list when the user cancels. */
export async function pickPictures(options: PickOptions = {}): Promise<File[]> {
  const pictures: File[] = []
  // One by one: several large pictures do not fit into the phone's memory.
  for (const file of await (isNative() ? pickOnPhone(options) : pickInBrowser(options))) pictures.push(await toJpeg(file))
  return pictures
}

export const pickPicture = async (): Promise<File | undefined> => (await pickPictures())[0]
