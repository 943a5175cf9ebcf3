import { isNative } from '@/utils/native'

/** Opens an address in the phone's browser, map or store. */
export function openOutside(address: string) {
  if (!/^(https?|geo|itms-apps):/i.test(address)) return
  // On a phone, '_self' opens another app for an address outside this one. A browser needs a new tab.
  if (isNative()) open(address, '_self')
  else open(address, '_blank', 'noopener')
}
