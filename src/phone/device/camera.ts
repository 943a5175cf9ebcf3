import type { MediaResult } from '@capacitor/camera'
import { modal, toast } from '@/container'
import { isNative } from '@/utils/native'

export type PictureSource = 'camera' | 'album'
interface PickOptions {
  /** Without it the user is asked. */
  source?: PictureSource
  several?: boolean
}

function pickInBrowser({ source, several }: PickOptions): Promise<File[]> {
  // For `image/*` iPhones hand over photos as HEIC, which nobody else can view. Some Android browsers heed only the first type of a list.
  const isAppleDevice = /Mac OS X/.test(navigator.userAgent)
  const input = Object.assign(document.createElement('input'), {
    type: 'file',
    accept: isAppleDevice ? 'image/jpeg,image/png,image/bmp,image/gif,image/webp' : 'image/*',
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

/** Pixels; a larger canvas stays empty on some phones. */
const MAX_PIXELS = 16_000_000

/** null when the phone cannot convert the picture. */
async function toJpeg(address: string): Promise<Blob | null> {
  const picture = Object.assign(new Image(), { src: address })
  await picture.decode()
  const { naturalWidth, naturalHeight } = picture
  const scale = Math.min(1, Math.sqrt(MAX_PIXELS / (naturalWidth * naturalHeight)))
  const canvas = document.createElement('canvas')
  canvas.width = Math.trunc(naturalWidth * scale)
  canvas.height = Math.trunc(naturalHeight * scale)
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.9))
}

async function fileOf({ webPath, metadata }: MediaResult, index: number): Promise<File> {
  const format = metadata?.format || 'jpeg'
  // iPhones store pictures as HEIC, which neither the app nor other phones can open.
  const jpeg = /^hei[cf]$/i.test(format) ? await toJpeg(webPath!).catch(() => null) : null
  const content = jpeg ?? (await (await fetch(webPath!)).blob())
  return new File([content], `${Date.now()}${index}.${jpeg ? 'jpeg' : format}`, { type: content.type || `image/${format}` })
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
    const files: File[] = []
    // One by one: several large pictures do not fit into the phone's memory.
    for (const [index, result] of results.entries()) files.push(await fileOf(result, index))
    return files
  } catch (error) {
    const { TakePhotoCancelled, ChooseMediaCancelled } = CameraErrorCode
    if (![TakePhotoCancelled, ChooseMediaCancelled].includes((error as { code: typeof TakePhotoCancelled }).code)) {
      toast('无法打开相机或相册，请检查应用权限')
    }
    return []
  }
}

/** Lets the user take a picture or choose some; an empty list when the user cancels. */
export const pickPictures = (options: PickOptions = {}): Promise<File[]> => (isNative() ? pickOnPhone(options) : pickInBrowser(options))

export const pickPicture = async (): Promise<File | undefined> => (await pickPictures())[0]
