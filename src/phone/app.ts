import { toast } from '@/container'
import { store_id } from '@/settings'
import { download } from './documents'
import { journal } from './journal'
import { isNative, platform } from './native'
import { openOutside } from './outside'

/** Back on a tab page. Android puts the app aside; elsewhere there is no such thing. */
export async function leaveApp(): Promise<void> {
  if (platform() !== 'android') return
  const { App } = await import('@capacitor/app')
  await App.minimizeApp()
}

export async function onBackKey(pressed: () => void): Promise<void> {
  if (platform() !== 'android') return
  const { App } = await import('@capacitor/app')
  await App.addListener('backButton', pressed)
}

export const onForeground = (shown: () => void) => document.addEventListener('visibilitychange', () => document.hidden || shown())

/** Leaves for a page of the phone and goes on once the user is back; in a browser at once. */
export async function onReturn(leave: () => Promise<void>): Promise<void> {
  await leave()
  if (isNative()) await new Promise<void>((back) => onceForeground(back))
}
function onceForeground(shown: () => void) {
  const listen = () => {
    if (document.hidden) return
    document.removeEventListener('visibilitychange', listen)
    shown()
  }
  document.addEventListener('visibilitychange', listen)
}

/** Fetches an Android package and lets the phone install it. Answers the step that failed. */
export async function installPackage(address: string): Promise<'download' | 'install' | undefined> {
  if (!isNative()) {
    journal.push({ service: 'package', address })
    toast('在手机上会下载并安装新版本')
    return undefined
  }
  const file = await download(address, 'morvane.apk').catch(() => undefined)
  if (!file) return 'download'
  const { FileOpener } = await import('@capacitor-community/file-opener')
  const opened = FileOpener.open({ filePath: file, contentType: 'application/vnd.android.package-archive' })
  return opened.then(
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
