import { isNative } from './native'

/** Hands an address to the app that it belongs to: the phone's browser, its map or its store. */
export function openOutside(address: string) {
  if (!/^(https?|geo|itms-apps):/i.test(address)) return
  // The shells pass on whatever would leave the app's page; a browser needs a new one.
  if (isNative()) open(address, '_self')
  else open(address, '_blank', 'noopener')
}
