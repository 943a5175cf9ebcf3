import type { Court } from '@/data/courts'
import type { Region } from '@/data/regions'

/** The court whose code stands in a case number, with its province and city where they are known. */
export function courtOfCaseNumber(anhao: string, courts: Court[], regions: Region[]): { cname: string; regions: Region[] } | undefined {
  let matchingCourt: Court | undefined
  for (const court of courts) {
    // The longest code wins. A code with more digits behind it is that of another court: "浙01" in "浙0199".
    if (court.code.length > (matchingCourt?.code.length ?? 0) && new RegExp(`${court.code}(?!\\d)`).test(anhao)) matchingCourt = court
  }
  if (!matchingCourt) return undefined
  const area = String(matchingCourt.area_code)
  const province = regions.find(({ id }) => area && String(id).startsWith(area.slice(0, 2)))
  const city = province?.children?.find(({ id }) => String(id) === `${area.slice(0, 4)}00`)
  return { cname: matchingCourt.cname, regions: [province, city].filter((region) => region !== undefined) }
}

/** The name of an area that is kept as the codes of its province and city. A municipality is its own only city. */
export function areaText(area: string, regions: Region[]): string {
  const [province, city] = area.split(',')
  const provinceRegion = regions.find(({ id }) => String(id) === province)
  const cityRegion = provinceRegion?.children?.length === 1 ? undefined : provinceRegion?.children?.find(({ id }) => String(id) === city)
  return (provinceRegion?.shortName ?? '') + (cityRegion?.shortName ?? '')
}
