import { api, type Envelope } from '@/api'

/** A filing with one of the names. */
export interface Conflict {
  code: string
  case_name: string
  status_text: string
  firm_anhao: string
  c_name: string
  d_name: string
  belongs_team: string
  host: string
  created_at: string | null
  la_time: string | null
}

/** Limit for the names in one request. They are part of its address, where a Chinese letter takes 9 bytes; many servers refuse more than 8 KB. */
const MAX_NAMES_LENGTH = 800

function portionsOf(names: string[]): string[] {
  const portions: string[][] = [[]]
  for (const name of names) {
    if ([...portions.at(-1)!, name].join().length > MAX_NAMES_LENGTH) portions.push([])
    portions.at(-1)!.push(name)
  }
  return portions.map((portion) => portion.join())
}

/**
 * Searches a firm's filings for names joined by commas. `code` is that of the filing or of its matter, whose firm need not be the present
 * space. A case may have hundreds of parties: these take several requests.
 */
export async function findConflicts(names: string, code?: string): Promise<Envelope<Conflict[]>> {
  const fetchConflicts = (privyc_names: string) => api.lawfirm.checkConflict<{ case_conflict_arr: Conflict[] }>({ privyc_names, code })
  const answers = await Promise.all(portionsOf(names.split(',')).map(fetchConflicts))
  const conflictsByCode = new Map(answers.flatMap(({ data }) => data?.case_conflict_arr ?? []).map((conflict) => [conflict.code, conflict]))
  return { ...(answers.find(({ code }) => code !== 0) ?? answers[0]!), data: [...conflictsByCode.values()] }
}
