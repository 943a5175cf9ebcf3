import { journal } from '@/phone/journal'
import { isNative, platform } from '@/utils/native'
import { openOutside } from './outside'

interface Place {
  name: string
  address: string
  /** The coordinates of the address, if known. */
  position?: { latitude: number; longitude: number }
}

const withQuery = (start: string, query: Record<string, string>) => `${start}?${new URLSearchParams(query)}`

function mapAddress({ name, address, position }: Place): string {
  const coordinates = position && `${position.latitude},${position.longitude}`
  if (platform() === 'ios') return withQuery('https://maps.apple.com/', coordinates ? { ll: coordinates, q: name } : { q: address })
  // With `geo:` the user chooses a map app. Map apps do not read "+" as a blank, so `withQuery` does not fit.
  if (platform() === 'android')
    return `geo:${coordinates ?? '0,0'}?q=${encodeURIComponent(coordinates ? `${coordinates}(${name})` : address)}`
  return position
    ? withQuery('https://uri.amap.com/marker', { position: `${position.longitude},${position.latitude}`, name })
    : withQuery('https://uri.amap.com/search', { keyword: address })
}

/** Shows a place in the phone's map app. */
export function openMap(place: Place) {
  if (!isNative()) journal.push({ service: 'map', ...place })
  openOutside(mapAddress(place))
}
