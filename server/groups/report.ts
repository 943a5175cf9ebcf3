import { report } from '../../src/api/groups/report.ts'
import { defineRoutes, withMessage } from '../call.ts'
import { matterOf, registerMatterRecords } from '../matters/access/door.ts'
import { refuse } from '../refusal.ts'
import { defineTable } from '../storage/db.ts'
import { randomName } from '../storage/secrets.ts'

/** A case's progress for its client, behind a code that can be renewed. */
interface Report {
  id: number
  cid: number
  code: string
}
export const reports = defineTable<Report>('reports', { cid: 'integer', code: 'text' }, ['unique code', 'cid'])
const reportOf = registerMatterRecords(reports, 1, 'cid')

const newCode = () => randomName().slice(0, 16)

export default defineRoutes(report, {
  getReportCode(call) {
    const { matter } = matterOf(call, 1)
    const report = reports.find({ cid: matter.id }) ?? reports.insert({ cid: matter.id, code: newCode() })
    return { code: report.code }
  },
  getSignal(call) {
    const report = reports.find({ code: call.data.code ?? '' }) ?? refuse('报告不存在')
    return { id: reportOf(call, report.id).record.id }
  },
  modify(call) {
    const { record, rights } = reportOf(call)
    rights.needColleague()
    const code = newCode()
    reports.update(record.id, { code })
    return withMessage('查阅地址已更新', { code })
  },
})
