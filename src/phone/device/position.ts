/** The phone's position to a few hundred metres; undefined when it is refused or not available. */
export async function ownPosition(): Promise<{ lng: number; lat: number } | undefined> {
  const { Geolocation } = await import('@capacitor/geolocation')
  const found = await Geolocation.getCurrentPosition({ enableHighAccuracy: false, timeout: 10_000, maximumAge: 300_000 }).catch(
    () => undefined,
  )
  return found && { lng: found.coords.longitude, lat: found.coords.latitude }
}
