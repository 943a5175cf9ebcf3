import { toast } from '@/container'
import { store_id } from '@/settings'
import { isNative, platform } from '@/utils/native'
import { openOutside } from './apps/outside'
import { download } from './device/documents'
import { journal } from './journal'

/** Runs when the user goes back from a tab: minimises the app on Android, does nothing elsewhere. */
export async function leaveApp(): Promise<void> {
  if (platform() !== 'android') return
  const { App } = await import('@capacitor/app')
  await App.minimizeApp()
}

export async function onBackKey(listener: () => void): Promise<void> {
  if (platform() !== 'android') return
  const { App } = await import('@capacitor/app')
  await App.addListener('backButton', listener)
}

/** Calls `listener` whenever the user comes back to the app, until the returned function is called. */
export function onForeground(listener: () => void) {
  const onVisibilityChange = () => document.hidden || listener()
  document.addEventListener('visibilitychange', onVisibilityChange)
  return () => document.removeEventListener('visibilitychange', onVisibilityChange)
}

/** Calls `openPhonePage`, which opens a page of the phone, and resolves when the user is back in the app; in a browser at once. */
export async function waitForReturn(openPhonePage: () => Promise<void>): Promise<void> {
  await openPhonePage()
  if (!isNative()) return
  await new Promise<void>((back) => {
    const stopListening = onForeground(() => {
      stopListening()
      back()
    })
  })
}

/** Downloads an Android package and lets the phone install it. Returns the step that failed. */
export async function installPackage(address: string): Promise<'download' | 'install' | undefined> {
  if (!isNative()) {
    journal.push({ service: 'package', address })
    toast('在手机上会下载并安装新版本')
    return undefined
  }
  const file = await download(address, 'morvane.apk').catch(() => undefined)
  if (!file) return 'download'
  const { FileOpener } = await import('@capacitor-community/file-opener')
  const result = FileOpener.open({ filePath: file, contentType: 'application/vnd.android.package-archive' })
  return result.then(
    () => undefined,
    () => 'install',
  )
}

/** The app's page in the iOS store. */
export function openStorePage() {
  const address = `itms-apps://itunes.apple.com/cn/app/id${store_id}?mt=8`
  if (isNative()) return openOutside(address)
  journal.push({ service: 'store', address })
  toast('在手机上会打开 App Store')
}
