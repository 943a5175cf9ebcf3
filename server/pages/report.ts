import { caseTypes } from '../../src/domain/matters/caseTypes.ts'
import { reports } from '../groups/report.ts'
import { caseProcedures, IS_EFFECTIVE } from '../matters/caseParts.ts'
import { cases } from '../matters/matters.ts'
import { queryRows } from '../storage/db.ts'
import { now } from '../time.ts'
import { escapeHtml, page, simplePage } from './page.ts'

const statusNames: Record<number, string> = { 1: '办理中', 2: '已结案', 3: '已归档' }

/** A case's progress, for whoever has its code. */
export function reportPage(code: string): string {
  const matter = cases.get(reports.find({ code })?.cid ?? 0)
  if (!matter) return simplePage('报告不存在', '查阅地址已更新或失效，请向您的律师索取新的地址。')
  const facts = [
    ['案件类型', caseTypes[matter.type]],
    ['案由', matter.anyou],
    ['当前程序', matter.process_text],
    ['案号', matter.anhao],
    ['案件状态', statusNames[matter.g_status]],
  ].filter(([, value]) => value)
  const staff = queryRows<{ real_name: string }>(
    'SELECT u.real_name FROM workers w JOIN users u ON u.id = w.user_id WHERE w.type = 1 AND w.matter_id = ?',
    [matter.id],
  )
  const records = queryRows<{ title: string; htime: string; hstatus: 0 | 1 }>(
    'SELECT title, htime, hstatus FROM schedule_items WHERE type = 1 AND linkid = ? AND is_private = 0 ORDER BY htime DESC',
    [matter.id],
  )
  // Nobody marks a hearing as done.
  const isDone = ({ title, htime, hstatus }: (typeof records)[number]) => hstatus || (title.startsWith('开庭') && htime && htime <= now())
  const row = (name: unknown, value: unknown) =>
    `<div class="row"><span class="quiet">${escapeHtml(name)}</span><span>${escapeHtml(value)}</span></div>`
  return page(
    '案件报告',
    `<h1>${escapeHtml(matter.case_name)}</h1><div class="card">${facts.map(([name, value]) => row(name, value)).join('')}${row('办理律师', staff.map(({ real_name }) => real_name).join('、'))}</div>
    <h2>程序</h2><div class="card">${
      caseProcedures
        .all({ cid: matter.id }, `AND ${IS_EFFECTIVE} ORDER BY id`)
        .map((it) => row(it.data.la_time || it.created_at.slice(0, 10), it.process_text))
        .join('') || '暂无'
    }</div>
    <h2>办理进展</h2><div class="card">${records.map((it) => row(it.htime, isDone(it) ? it.title : `计划：${it.title}`)).join('') || '暂无'}</div>`,
  )
}
