import { journal } from './journal'
import { isNative, platform } from './native'
import { openOutside } from './outside'

interface Place {
  name: string
  address: string
  /** Where the address has been found. */
  position?: { latitude: number; longitude: number }
}

const withQuery = (start: string, query: Record<string, string>) => `${start}?${new URLSearchParams(query)}`

function mapAddress({ name, address, position }: Place): string {
  const at = position && `${position.latitude},${position.longitude}`
  if (platform() === 'ios') return withQuery('https://maps.apple.com/', at ? { ll: at, q: name } : { q: address })
  // Android asks which of the phone's map apps to use; they read no "+" for a blank.
  if (platform() === 'android') return `geo:${at ?? '0,0'}?q=${encodeURIComponent(at ? `${at}(${name})` : address)}`
  return position
    ? withQuery('https://uri.amap.com/marker', { position: `${position.longitude},${position.latitude}`, name })
    : withQuery('https://uri.amap.com/search', { keyword: address })
}

/** Shows a place in the phone's map app, from where the user can set out. */
export function openMap(place: Place) {
  if (!isNative()) journal.push({ service: 'map', ...place })
  openOutside(mapAddress(place))
}
