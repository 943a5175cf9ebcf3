import { isNative } from './native'

export async function networkType(): Promise<'wifi' | 'cellular' | 'none' | 'unknown'> {
  if (!isNative()) return navigator.onLine ? 'unknown' : 'none'
  const { Network } = await import('@capacitor/network')
  return (await Network.getStatus()).connectionType
}

/** Answers with what ends the listening. */
export function onNetworkChange(changed: () => void): () => void {
  if (isNative()) {
    const listening = import('@capacitor/network').then(({ Network }) => Network.addListener('networkStatusChange', changed))
    return () => void listening.then((it) => it.remove())
  }
  addEventListener('online', changed)
  addEventListener('offline', changed)
  return () => {
    removeEventListener('online', changed)
    removeEventListener('offline', changed)
  }
}
