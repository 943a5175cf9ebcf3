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
export const size = { width: 300, height: 260, text: 12 }
const middle = { x: size.width / 2, y: size.height / 2 }
/** Keeps the outer names inside. */
const margin = 24
const steps = [10, 20, 30, 50, 100, 200, 300, 500]

const KM_PER_DEGREE = 111.2
/** Kilometres to the east and to the south. */
const offset = (from: Point, to: Point) => ({
  x: (to.lng - from.lng) * KM_PER_DEGREE * Math.cos((from.lat * Math.PI) / 180),
  y: (from.lat - to.lat) * KM_PER_DEGREE,
})

interface Box {
  x: number
  y: number
  width: number
  height: number
}
const overlap = (a: Box, b: Box) => a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height

/** Where a name can stand: under its dot, over it, to the right or to the left. */
function nameBoxes(name: string, { x, y }: { x: number; y: number }): Box[] {
  const width = name.length * size.text
  const height = size.text + 3
  // At the edge it moves inwards.
  const centred = Math.min(Math.max(x - width / 2, 2), size.width - width - 2)
  const places: [number, number][] = [
    [centred, y + 6],
    [centred, y - 6 - height],
    [x + 8, y - height / 2],
    [x - 8 - width, y - height / 2],
  ]
  return places.map(([x, y]) => ({ x, y, width, height }))
}
const isWithin = ({ x, y, width, height }: Box) => x >= 0 && y >= 0 && x + width <= size.width && y + height <= size.height

/** The scale fits the four nearest cities. `own` is drawn only if it lies within the map. */
export function cityMap(centre: City, cities: City[], own?: Point) {
  const around = cities
    .filter(({ name }) => name !== centre.name)
    .map(({ name, ...point }) => ({ name, ...offset(centre, point) }))
    .sort((a, b) => Math.hypot(a.x, a.y) - Math.hypot(b.x, b.y))
  const needed = around.slice(0, 4).map(({ x, y }) => Math.max(Math.abs(x) / (middle.x - margin), Math.abs(y) / (middle.y - margin)))
  const kmPerUnit = Math.max(...needed)

  const step = steps.findLast((km) => km <= kmPerUnit * middle.y * 0.7) ?? steps[0]!
  const ring = step / kmPerUnit
  const rings = Array.from({ length: Math.floor(middle.x / ring) }, (_, at) => ring * (at + 1))

  const all = [
    { kind: 'centre', name: centre.name, x: 0, y: 0 },
    ...(own ? [{ kind: 'own', name: '我的位置', ...offset(centre, own) }] : []),
    ...around.map((city) => ({ kind: 'city', ...city })),
  ] as const
  const spots = all
    .map((spot) => ({ ...spot, x: middle.x + spot.x / kmPerUnit, y: middle.y + spot.y / kmPerUnit }))
    .filter(({ x, y }) => x > 4 && x < size.width - 4 && y > 4 && y < size.height - 4)
  const taken: Box[] = [
    // The scale at the lower left, the marker, and every dot.
    { x: 0, y: size.height - 30, width: Math.max(ring, 60) + 12, height: 30 },
    { x: middle.x - 10, y: middle.y - 26, width: 20, height: 26 },
    ...spots.map(({ x, y }) => ({ x: x - 3, y: y - 3, width: 6, height: 6 })),
  ]
  const labelled = spots.map((spot) => {
    const box = nameBoxes(spot.name, spot).find((place) => isWithin(place) && !taken.some((other) => overlap(place, other)))
    if (box) taken.push(box)
    return { ...spot, label: box && { x: box.x, y: box.y + size.text - 1 } }
  })
  return { step, ring, rings, spots: labelled }
}
