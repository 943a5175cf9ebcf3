import { journal, simulatedAnswers } from '@/phone/journal'
import { isNative, platform } from '@/utils/native'

const failWith = (text: string) => () => {
  throw new Error(text)
}

/** Android allows 255 bytes for a name, which is 85 Chinese characters. The extension stands at the end. */
const shortenName = (name: string) => (new Blob([name]).size > 255 ? name.slice(-80) : name)
/** Downloads a file to the phone's cache folder and returns its path. */
export async function download(url: string, name: string): Promise<string> {
  const [{ Directory, Filesystem }, { FileTransfer }] = await Promise.all([
    import('@capacitor/filesystem'),
    import('@capacitor/file-transfer'),
  ])
  const { uri } = await Filesystem.getUri({ directory: Directory.Cache, path: shortenName(name.replace(/[/\\:*?"<>|]/g, '_')) })
  await FileTransfer.downloadFile({ url, path: uri })
  return uri
}

/** Types that a browser can show safely. HTML and SVG are left out, because they may contain scripts. */
const viewableTypes = /^(application\/pdf|text\/plain|image\/(png|jpeg|gif|webp|bmp))\b/

function saveByBrowser(address: string, name: string) {
  Object.assign(document.createElement('a'), { href: address, download: name }).click()
}

async function openInBrowser(url: string, name: string, isWanted: () => boolean) {
  const answer = await fetch(url).catch(failWith('下载失败'))
  if (!answer.ok) throw new Error('下载失败')
  const content = await answer.blob()
  const address = URL.createObjectURL(content)
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
  journal.push({ service: 'document', name, size: content.size })
  if (!isWanted() || !viewableTypes.test(content.type) || !open(address)) saveByBrowser(address, name)
}

/** Downloads a document and opens it in the phone's viewer, if `isWanted` is still true. Errors carry a message for the user. */
export async function openDocument(url: string, name: string, isWanted: () => boolean): Promise<void> {
  if (!isNative()) return openInBrowser(url, name, isWanted)
  const filePath = await download(url, name).catch(failWith('下载失败'))
  if (!isWanted()) return
  const { FileOpener } = await import('@capacitor-community/file-opener')
  await FileOpener.open({ filePath })
    .catch((error) => {
      if (platform() !== 'ios') throw error
      // An iPhone shows common files itself. For others, such as .ofd, this lists the apps that open them.
      return FileOpener.open({ filePath, openWithDefault: false })
    })
    .catch(failWith('没有可以打开该文件的应用'))
}

/** Android saves pictures in an album of the app's own. */
async function prepareAlbum(): Promise<string> {
  const { Media } = await import('@capacitor-community/media')
  // Fails when it is there already.
  await Media.createAlbum({ name: 'Morvane' }).catch(() => undefined)
  return `${(await Media.getAlbumsPath()).path}/Morvane`
}

/** Saves a picture, given as a `data:` address, to the album. False when the user refuses access to the album. */
export async function savePicture(picture: string, name: string): Promise<boolean> {
  if (!isNative()) {
    if (simulatedAnswers().albumRefused) return false
    journal.push({ service: 'album', name })
    saveByBrowser(picture, name)
    return true
  }
  const { Media } = await import('@capacitor-community/media')
  const albumIdentifier = platform() === 'android' ? await prepareAlbum() : undefined
  return Media.savePhoto({ path: picture, albumIdentifier }).then(
    () => true,
    (error: { code?: string }) => {
      if (error.code === 'accessDenied') return false
      throw error
    },
  )
}

/** Opens the phone's settings with the app's permissions. iOS closes the app when a permission is changed there. */
export async function openPermissions() {
  if (!isNative()) return void journal.push({ service: 'permissions' })
  if (platform() === 'ios') return void open('app-settings:', '_self')
  const { AndroidSettings, NativeSettings } = await import('capacitor-native-settings')
  await NativeSettings.openAndroid({ option: AndroidSettings.ApplicationDetails })
}
