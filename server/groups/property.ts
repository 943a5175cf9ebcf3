import { property } from '../../src/api/groups/property.ts'
import { answers } from '../call.ts'
import { table } from '../db.ts'
import { matterLabel, mattersOf } from '../matters/matters.ts'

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

const endOf = ({ xf_d_date, cf_d_date }: Preservation) => xf_d_date || cf_d_date

export default answers(property, {
  list({ data, user, org, rights }) {
    const cases = new Set(data.cid ? [Number(data.cid)] : mattersOf(1, user, org, data.isTeam === '1' && rights.may('viewOrgData')))
    const own = preservations
      .all({})
      .filter(({ cid }) => cases.has(cid))
      .sort((a, b) => endOf(a).localeCompare(endOf(b)))
      .map((it) => {
        const { name, code } = matterLabel(1, it.cid) ?? {}
        return { ...it, xf_date: it.xf_date.length ? JSON.stringify(it.xf_date) : '', case_name: name, case_code: code }
      })
    return { data: own, current_page: 1, last_page: 1, total: own.length }
  },
})
