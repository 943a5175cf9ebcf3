import { expect, it } from 'vitest'
import cities from '@/data/place-points.json'
import { cityMap, cityOf } from './cityMap'

it.each([
  [{ province_name: '湖北省', city_name: '武汉市' }, '武汉市'],
  [{ province_name: '北京', city_name: '朝阳区' }, '北京市'],
  [{ province_name: '上海市' }, '上海市'],
  [{ province_name: '浙江省', city_name: '义乌市' }, undefined],
  [{}, undefined],
])('locates %o at %s', (address, city) => expect(cityOf(cities, address)?.name).toBe(city))

it('shows four neighbours around every city, and no name over another', () => {
  for (const city of cities) {
    const { spots, rings } = cityMap(city, cities)
    expect(spots.length, city.name).toBeGreaterThanOrEqual(5)
    expect(rings.length, city.name).toBeGreaterThanOrEqual(1)
    const names = spots.flatMap(({ name, label }) => (label ? [{ ...label, end: label.x + name.length * 12 }] : []))
    for (const a of names)
      for (const b of names) if (a !== b) expect(a.x >= b.end || b.x >= a.end || Math.abs(a.y - b.y) >= 12, city.name).toBe(true)
  }
})

it('shows the user’s own position in its direction, and not from far away', () => {
  const hangzhou = cityOf(cities, { city_name: '杭州市' })!
  const [centre, ownSpot] = cityMap(hangzhou, cities, { lng: hangzhou.lng + 0.3, lat: hangzhou.lat + 0.2 }).spots
  expect(ownSpot).toMatchObject({ kind: 'own' })
  expect([ownSpot!.x > centre!.x, ownSpot!.y < centre!.y]).toEqual([true, true])
  expect(cityMap(hangzhou, cities, { lng: 87.6, lat: 43.8 }).spots.some(({ kind }) => kind === 'own')).toBe(false)
})
