import { report } from '../../src/api/groups/report.ts'
import { answers, type Call, refuse, told } from '../call.ts'
import { table } from '../db.ts'
import { cases, mayOpen } from '../matters/matters.ts'
import { randomName } from '../secrets.ts'

/** A case's progress for its client, behind a code that can be renewed. */
interface Report {
  id: number
  cid: number
  code: string
}
export const reports = table<Report>('reports', { cid: 'integer', code: 'text' }, ['unique code', 'cid'])

function own({ user, org, rights }: Call, cid: number) {
  const found = cases.get(cid)
  if (!found || !mayOpen(1, found, user, org, rights)) refuse('案件不存在或无权限查看')
  return found
}
const newCode = () => randomName().slice(0, 16)

export default answers(report, {
  getReportCode(call) {
    const found = own(call, cases.find({ case_code: call.data.case_code })?.id ?? 0)
    const kept = reports.find({ cid: found.id }) ?? reports.insert({ cid: found.id, code: newCode() })
    return { code: kept.code }
  },
  getSignal(call) {
    const kept = reports.find({ code: call.data.code })
    if (!kept) refuse('报告不存在')
    own(call, kept.cid)
    return { id: kept.id }
  },
  modify(call) {
    const kept = reports.get(call.id) ?? refuse('报告不存在')
    own(call, kept.cid)
    const code = newCode()
    reports.update(kept.id, { code })
    return told('查阅地址已更新', { code })
  },
})
