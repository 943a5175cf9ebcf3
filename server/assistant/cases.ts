import { caseTypes } from '../../src/domain/matters/caseTypes.ts'
import { addDays } from '../../src/domain/time/days.ts'
import { mattersInSpace } from '../matters/access/scope.ts'
import { placeAtCourt } from '../matters/cases/standing.ts'
import { nextHearing } from '../matters/court/hearings.ts'
import { type Case, cases } from '../matters/matters.ts'
import { openTo } from '../schedule/access.ts'
import { occurrencesBetween, today } from '../schedule/occurrences.ts'
import { shownTime } from '../schedule/shown.ts'
import { likePattern } from '../storage/db.ts'
import { queryPage } from '../storage/paging.ts'
import { now } from '../time.ts'
import { caseNamesIn } from './questions.ts'
import { firstOf, listed, plain, type Question, type Reply, said, TOLD, timeLabel } from './words.ts'

/** The cases that a sentence names, among all that the user may open here: the latest ones, and how many there are. */
export function casesNamed(sentence: string, { call, note }: Pick<Question, 'call' | 'note'>): { found: Case[]; total: number } {
  const here = mattersInSpace(1, call, true)
  for (const names of caseNamesIn(sentence)) {
    const query = {
      text: [here.text, ...names.map(() => "search LIKE ? ESCAPE '\\'")].join(' AND '),
      values: [...here.values, ...names.map(likePattern)],
      order: 'updated_at DESC, id DESC',
    }
    const { data, total } = queryPage(cases, query, { pageSize: String(TOLD) }, (it) => it)
    note(`在可查看的案件中查找“${names.join('”和“')}”，找到${total}个`)
    if (total) return { found: data as Case[], total }
  }
  return { found: [], total: 0 }
}

/** The next date in a case: a hearing, or an appointment that the user may see. */
function nextStep({ call }: Question, { id }: Case): string {
  const shown = openTo(call.user)
  const open = { text: `type = 1 AND linkid = ? AND hstatus = 0 AND ${shown.text}`, values: [id, ...shown.values] }
  const item = occurrencesBetween(today(), addDays(today(), 366), open).find((it) => it.allday || it.htime >= now().slice(0, 16))
  const hearing = nextHearing(id)
  if (hearing && (!item || hearing < item.htime)) return `${timeLabel(hearing)} 开庭`
  return item ? `${timeLabel(shownTime(item.htime, item))} ${plain(item.title)}` : '暂无'
}

export function tellCase(question: Question): Reply | undefined {
  const { found, total } = casesNamed(question.when.rest, question)
  const [first] = found
  // A question with a file is about the file, unless it names exactly one case.
  if (!first || (total > 1 && question.fileText)) return undefined
  const names = found.map(({ case_name }) => plain(case_name))
  if (total > 1) return said(`${listed(`找到${total}个案件`, firstOf(names, total, '个'))}\n\n请写出更完整的案件名称、当事人或案号。`)

  const { id, case_code, case_name, type, stage_text, process_text, g_status, j_time, g_time } = first
  const points = [
    `阶段：${plain(stage_text || process_text || '暂无')}`,
    ...(g_status > 1 ? [`状态：${g_status === 3 ? `已归档 ${g_time}` : `已结案 ${j_time}`}`.trim()] : []),
    `受理机构：${plain(String(placeAtCourt(id).unit_name || '暂无'))}`,
    `下一安排：${nextStep(question, first)}`,
  ]
  return { type: 3, text: listed(names[0]!, points), card: { id, case_code, case_name, type_text: caseTypes[type] } }
}
