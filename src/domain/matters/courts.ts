import type { Court } from '@/data/courts'
import type { Region } from '@/data/regions'

/**
 * More digits behind a code belong to that of another court: "浙01" in "浙0199". The code of a high court, "浙", also begins the numbers of
 * other authorities, as in "浙杭劳人仲案": in its own numbers the kind of the case follows.
 */
const patternOf = (code: string) => new RegExp(code + (code.length > 1 ? '(?!\\d)' : '[民刑行执知破清强赔委财司认法协证]'))

/** The court whose code stands in a case number, with its province and city where they are known. The longest code wins. */
export function courtOfCaseNumber(anhao: string, courts: Court[], regions: Region[]): { cname: string; regions: Region[] } | undefined {
  // Numbers that were copied from a document often contain blanks.
  const caseNumber = anhao.replace(/\s/g, '')
  let matchingCourt: Court | undefined
  for (const court of courts) {
    if (court.code.length > (matchingCourt?.code.length ?? 0) && patternOf(court.code).test(caseNumber)) matchingCourt = court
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
