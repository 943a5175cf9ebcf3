/** The phone's position to a few hundred metres; undefined when it is refused or not available. */
export async function locateUser(): Promise<{ lng: number; lat: number } | undefined> {
  const { Geolocation } = await import('@capacitor/geolocation')
  const position = await Geolocation.getCurrentPosition({ enableHighAccuracy: false, timeout: 10_000, maximumAge: 300_000 }).catch(
    () => undefined,
  )
  return position && { lng: position.coords.longitude, lat: position.coords.latitude }
}
