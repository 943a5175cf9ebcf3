import { modal } from '@/container'
import { isNative } from '@/utils/native'

/** Opens an address in the phone's browser, map or store. */
export async function openOutside(address: string) {
  if (!/^(https?|geo|itms-apps):/i.test(address)) return
  // On a phone, '_self' opens another app for an address outside this one. A browser needs a new tab.
  if (isNative()) return void open(address, '_self')
  // With 'noopener', `open` would not tell whether the tab has opened.
  const tab = open(address, '_blank')
  if (tab) tab.opener = null
  // Safari opens a tab only during a tap, not after a request: then the user taps once more.
  else if ((await modal({ text: '在新窗口中打开网页？', confirm: '打开' })) === 'confirm') open(address, '_blank', 'noopener')
}
