import fees from '@/data/per-case-fees.json'

interface CaseKind {
  title: string
  /** `source` is null if `price` itself names the publisher. */
  list: { name: string; price: string; source: string | null }[]
}

/** The guidance prices of a province by kind of case. Three provinces have one list for usual and major cases. */
export function perCaseFees(province: string, isMajor: boolean): CaseKind[] {
  const { normal, major } = fees.provinces.find(({ name }) => name === province)!
  return (isMajor && major) || normal
}
