import { table } from '../db.ts'
import { closingStates } from '../matters/caseKinds.ts'
import { onMatters } from '../matters/door.ts'
import type { Org } from '../people/accounts.ts'
import { keepSetting, setting } from '../secrets.ts'
import { statusTexts } from './filings.ts'

type Kind = 'done' | 'archive'

/** Asks the firm to let a case be closed or archived. */
interface CaseRequest {
  id: number
  cid: number
  kind: Kind
  /** 0 a draft, 1 under review, 2 passed, -1 refused. */
  status: number
  /** The day and the state in which the case is to be closed. */
  j_time: string
  ja_status: number | null
  /** The day on which its file is to be archived, and the place. */
  g_time: string
  g_address: string
}
export const caseRequests = table<CaseRequest>(
  'case_requests',
  { cid: 'integer', kind: 'text', status: 'integer', j_time: 'text', ja_status: 'integer', g_time: 'text', g_address: 'text' },
  ['cid, kind'],
)
onMatters(caseRequests, 1, 'cid')

function latest(cid: number, kind: Kind) {
  const [request] = caseRequests.all({ cid, kind }, 'ORDER BY id DESC LIMIT 1')
  if (!request) return null
  const { status, j_time, ja_status, g_time, g_address } = request
  const wanted = kind === 'done' ? { j_time, ja_status_text: closingStates[ja_status ?? -1] } : { g_time, g_address }
  return { status, status_text: statusTexts[status], ...wanted }
}
const isUnderReview = (cid: number, kind: Kind) => (caseRequests.find({ cid, kind, status: 1 }) ? 1 : 0)

/** Where the closing and the archiving of a case stand. */
export const requestsOf = (cid: number) => ({
  has_pending_done_approval: isUnderReview(cid, 'done'),
  pending_done_apply: latest(cid, 'done'),
  has_pending_archive_approval: isUnderReview(cid, 'archive'),
  pending_archive_apply: latest(cid, 'archive'),
})

/** What a firm wants to approve: a new procedure, a closing, an archiving; 1 on, 0 off. */
const switches = ['process_apply_status', 'case_done_apply_status', 'case_archive_apply_status']
const settingOf = (name: string, { id, pid }: Org) => `${name} ${pid || id}`

export const applySwitches = (org: Org) => Object.fromEntries(switches.map((name) => [name, Number(setting(settingOf(name, org)) ?? 0)]))

/** Turns the named switches; false when none is named. */
export function turnSwitches(org: Org, data: Record<string, string>): boolean {
  const named = switches.filter((name) => data[name] === '0' || data[name] === '1')
  for (const name of named) keepSetting(settingOf(name, org), data[name]!)
  return named.length > 0
}
