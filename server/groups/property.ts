import { property } from '../../src/api/groups/property.ts'
import { answers } from '../call.ts'
import { row, rows, table } from '../db.ts'
import { matterOf, onMatters } from '../matters/door.ts'
import { mattersHere } from '../matters/scope.ts'
import { pageBounds, pageWith } from '../paging.ts'

export interface Preservation {
  id: number
  cid: number
  /** When the seizure ends. */
  cf_d_date: string
  /** The renewals, and the end of the latest. */
  xf_date: { xf_date: string; xf_d_date: string }[]
  xf_d_date: string
}
export const preservations = table<Preservation>(
  'preservations',
  { cid: 'integer', cf_d_date: 'text', xf_date: 'json', xf_d_date: 'text' },
  ['cid'],
)
onMatters(preservations, 1, 'cid')

export default answers(property, {
  list(call) {
    const { data } = call
    const within = data.cid ? { text: 'SELECT ?', values: [matterOf(call, 1).matter.id] } : mattersHere(1, call, data.isTeam === '1')
    const { size, skipped } = pageBounds(data)
    const total = row<{ count: number }>(`SELECT count(*) AS count FROM preservations WHERE cid IN (${within.text})`, within.values)!.count
    const found = rows<Record<string, unknown>>(
      `SELECT p.*, c.case_name, c.case_code FROM preservations p JOIN cases c ON c.id = p.cid WHERE p.cid IN (${within.text})
       ORDER BY coalesce(nullif(p.xf_d_date, ''), p.cf_d_date) LIMIT ? OFFSET ?`,
      [...within.values, size, skipped],
    )
    return pageWith(
      found.map((it) => ({ ...it, xf_date: it.xf_date === '[]' ? '' : it.xf_date })),
      total,
      data,
    )
  },
})
