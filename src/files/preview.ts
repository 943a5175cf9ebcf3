import { address, isTapCovered, modal, toast } from '@/container'
import { fullName, type NamedFile, previewKind } from '@/domain/files/files'
import { img_url, oss_url } from '@/settings'
import { state } from '@/store'
import { downloadAndOpen } from './download'
import { openWebPage } from './webUpload'

/** Shows pictures full screen, starting with `first`. */
export async function previewPictures(first: string, pictures = [first]) {
  const viewerModules = Promise.all([import('vant/es/image-preview'), import('vant/es/image-preview/style/index')])
  const viewer = await viewerModules.catch(() => undefined)
  if (!viewer) return toast('网络不流畅，请稍后再试')
  const images = pictures.includes(first) ? pictures : [first]
  viewer[0].showImagePreview({
    images,
    startPosition: images.indexOf(first),
    closeOnPopstate: false,
    overlayStyle: { background: '#000' },
    // The viewer closes by touches, not by clicks: for a mouse it needs a button.
    closeable: matchMedia('(pointer: fine)').matches,
    closeIcon: 'cross',
    beforeClose: () => !isTapCovered(),
  })
}

interface PreviewedFile extends NamedFile {
  id: number | string
  save_path: string
}
interface PreviewOptions {
  /** The kind of file for the server's viewer. Without it, office files open in the phone's own viewer. */
  filetype?: 1 | 2 | 4
  /** The pictures to swipe through. */
  pictures?: string[]
  /** The message for a file that cannot be shown. */
  refusal?: string
}

/** Shows a stored file in the way that suits its kind. */
export function previewFile(file: PreviewedFile, { filetype, pictures, refusal = '该文件无法用微信打开' }: PreviewOptions = {}) {
  const { id, ext, save_path } = file
  const kind = previewKind(ext)
  const fileAddress = oss_url + save_path
  if (kind === 'picture') return previewPictures(fileAddress, pictures)
  if (!kind) return modal({ text: refusal, cancel: false })
  if (!filetype) return downloadAndOpen(fileAddress, fullName(file), '正在打开...')
  return openWebPage(address(`${img_url}online-office`, { id, filetype, code: state.user_info.token }))
}
