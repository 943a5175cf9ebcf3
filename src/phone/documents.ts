import { answers, journal } from './journal'
import { isNative, platform } from './native'

const failure = (text: string) => () => {
  throw new Error(text)
}

/** Puts a file of the web into the phone's store for files that may go again; answers where it is. */
export async function download(url: string, name: string): Promise<string> {
  const [{ Directory, Filesystem }, { FileTransfer }] = await Promise.all([
    import('@capacitor/filesystem'),
    import('@capacitor/file-transfer'),
  ])
  const { uri } = await Filesystem.getUri({ directory: Directory.Cache, path: name.replace(/[/\\:*?"<>|]/g, '_') })
  await FileTransfer.downloadFile({ url, path: uri })
  return uri
}

/** What a browser shows by itself, and safely: a page or a drawing with scripts is not among them. */
const shown = /^(application\/pdf|text\/plain|image\/(png|jpeg|gif|webp|bmp))\b/

function saveByBrowser(address: string, name: string) {
  Object.assign(document.createElement('a'), { href: address, download: name }).click()
}

async function openInBrowser(url: string, name: string, isWanted: () => boolean) {
  const answer = await fetch(url).catch(failure('下载失败'))
  if (!answer.ok) throw new Error('下载失败')
  const content = await answer.blob()
  const address = URL.createObjectURL(content)
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
  journal.push({ service: 'document', name, size: content.size })
  if (!isWanted() || !shown.test(content.type) || !open(address)) saveByBrowser(address, name)
}

/** Fetches a document and shows it in the phone's viewer, if the user still wants it then. A failure says in its message what to tell the user. */
export async function openDocument(url: string, name: string, isWanted: () => boolean): Promise<void> {
  if (!isNative()) return openInBrowser(url, name, isWanted)
  const filePath = await download(url, name).catch(failure('下载失败'))
  if (!isWanted()) return
  const { FileOpener } = await import('@capacitor-community/file-opener')
  await FileOpener.open({ filePath }).catch(failure('没有可以打开该文件的应用'))
}

/** Android saves pictures in an album of the app's own. */
async function ownAlbum(): Promise<string> {
  const { Media } = await import('@capacitor-community/media')
  // Fails when it is there already.
  await Media.createAlbum({ name: 'Morvane' }).catch(() => undefined)
  return `${(await Media.getAlbumsPath()).path}/Morvane`
}

/** Saves a picture, given as a `data:` address, to the album. False: the user does not let the app in. */
export async function savePicture(picture: string, name: string): Promise<boolean> {
  if (!isNative()) {
    if (answers().albumRefused) return false
    journal.push({ service: 'album', name })
    saveByBrowser(picture, name)
    return true
  }
  const { Media } = await import('@capacitor-community/media')
  const albumIdentifier = platform() === 'android' ? await ownAlbum() : undefined
  return Media.savePhoto({ path: picture, albumIdentifier }).then(
    () => true,
    (error: { code?: string }) => {
      if (error.code === 'accessDenied') return false
      throw error
    },
  )
}

/** The phone's page with the app's permissions. iOS ends the app when one is changed there. */
export async function openPermissions() {
  if (!isNative()) return void journal.push({ service: 'permissions' })
  if (platform() === 'ios') return void open('app-settings:', '_self')
  const { AndroidSettings, NativeSettings } = await import('capacitor-native-settings')
  await NativeSettings.openAndroid({ option: AndroidSettings.ApplicationDetails })
}
