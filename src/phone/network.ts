export const networkType = async () => (navigator.onLine ? 'wifi' : 'none')
export function onNetworkChange(changed: () => void) {
  addEventListener('online', changed)
  addEventListener('offline', changed)
  return () => {
    removeEventListener('online', changed)
    removeEventListener('offline', changed)
  }
}
