import courts from '../../../src/data/court-list.json' with { type: 'json' }
import type { Call } from '../../call.ts'

const COURTS = '1'

/** Names of the courts in a province or city. There is no list of other authorities. */
export function authoritiesIn({ data: { category, province_id = '', city_id = '', keyword = '' } }: Call) {
  // Division codes name the province with two digits and the city with two more.
  const area = city_id ? city_id.slice(0, 4) : province_id.slice(0, 2)
  if (category !== COURTS || !area) return { data: [] }
  const found = courts.filter(({ area_code, cname }) => String(area_code).startsWith(area) && cname.includes(keyword))
  // A court has two codes if its county has become a district.
  return { data: [...new Set(found.map(({ cname }) => cname))].map((name) => ({ name })) }
}
