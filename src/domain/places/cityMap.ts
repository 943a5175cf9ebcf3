/** A sketch of where a city lies: itself in the middle, and the cities around it. */
export interface Point {
  lng: number
  lat: number
}
export interface City extends Point {
  name: string
}

/** The city of an address; some provinces are cities themselves. */
export const cityOf = (cities: City[], { city_name, province_name }: { city_name?: string; province_name?: string }) =>
  [city_name, province_name, `${province_name}市`].map((wanted) => cities.find(({ name }) => name === wanted)).find(Boolean)

/** The size of the drawing, in units of which a small screen has as many pixels. */
export const MAP_SIZE = { width: 300, height: 260, text: 12 }
const MAP_CENTRE = { x: MAP_SIZE.width / 2, y: MAP_SIZE.height / 2 }
/** Keeps the outer names inside. */
const NAME_MARGIN = 24
const scaleSteps = [10, 20, 30, 50, 100, 200, 300, 500]

const KM_PER_DEGREE = 111.2
/** Kilometres to the east and to the south. */
const offsetInKm = (from: Point, to: Point) => ({
  x: (to.lng - from.lng) * KM_PER_DEGREE * Math.cos((from.lat * Math.PI) / 180),
  y: (from.lat - to.lat) * KM_PER_DEGREE,
})

interface Box {
  x: number
  y: number
  width: number
  height: number
}
const isOverlapping = (a: Box, b: Box) => a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height

/** Where a name can stand: under its dot, over it, to the right or to the left. */
function nameBoxes(name: string, { x, y }: { x: number; y: number }): Box[] {
  const width = name.length * MAP_SIZE.text
  const height = MAP_SIZE.text + 3
  // At the edge it moves inwards.
  const centredX = Math.min(Math.max(x - width / 2, 2), MAP_SIZE.width - width - 2)
  const places: [number, number][] = [
    [centredX, y + 6],
    [centredX, y - 6 - height],
    [x + 8, y - height / 2],
    [x - 8 - width, y - height / 2],
  ]
  return places.map(([x, y]) => ({ x, y, width, height }))
}
const isWithin = ({ x, y, width, height }: Box) => x >= 0 && y >= 0 && x + width <= MAP_SIZE.width && y + height <= MAP_SIZE.height

/** The scale fits the four nearest cities. `ownPosition` is drawn only if it lies within the map. */
export function cityMap(centre: City, cities: City[], ownPosition?: Point) {
  const otherCities = cities
    .filter(({ name }) => name !== centre.name)
    .map(({ name, ...point }) => ({ name, ...offsetInKm(centre, point) }))
    .sort((a, b) => Math.hypot(a.x, a.y) - Math.hypot(b.x, b.y))
  const neededScales = otherCities
    .slice(0, 4)
    .map(({ x, y }) => Math.max(Math.abs(x) / (MAP_CENTRE.x - NAME_MARGIN), Math.abs(y) / (MAP_CENTRE.y - NAME_MARGIN)))
  const kmPerUnit = Math.max(...neededScales)

  const step = scaleSteps.filter((km) => km <= kmPerUnit * MAP_CENTRE.y * 0.7).at(-1) ?? scaleSteps[0]!
  const ring = step / kmPerUnit
  const rings = Array.from({ length: Math.floor(MAP_CENTRE.x / ring) }, (_, at) => ring * (at + 1))

  const places = [
    { kind: 'centre', name: centre.name, x: 0, y: 0 },
    ...(ownPosition ? [{ kind: 'own', name: '我的位置', ...offsetInKm(centre, ownPosition) }] : []),
    ...otherCities.map((city) => ({ kind: 'city', ...city })),
  ] as const
  const spots = places
    .map((spot) => ({ ...spot, x: MAP_CENTRE.x + spot.x / kmPerUnit, y: MAP_CENTRE.y + spot.y / kmPerUnit }))
    .filter(({ x, y }) => x > 4 && x < MAP_SIZE.width - 4 && y > 4 && y < MAP_SIZE.height - 4)
  const occupiedBoxes: Box[] = [
    // The scale at the lower left, the marker, and every dot.
    { x: 0, y: MAP_SIZE.height - 30, width: Math.max(ring, 60) + 12, height: 30 },
    { x: MAP_CENTRE.x - 10, y: MAP_CENTRE.y - 26, width: 20, height: 26 },
    ...spots.map(({ x, y }) => ({ x: x - 3, y: y - 3, width: 6, height: 6 })),
  ]
  const labelledSpots = spots.map((spot) => {
    const box = nameBoxes(spot.name, spot).find((place) => isWithin(place) && !occupiedBoxes.some((other) => isOverlapping(place, other)))
    if (box) occupiedBoxes.push(box)
    return { ...spot, label: box && { x: box.x, y: box.y + MAP_SIZE.text - 1 } }
  })
  return { step, ring, rings, spots: labelledSpots }
}
