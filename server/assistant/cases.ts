import { caseTypes } from '../../src/domain/matters/caseTypes.ts'
import { addDays } from '../../src/domain/time/days.ts'
import type { Call } from '../call.ts'
import { mattersInSpace } from '../matters/access/scope.ts'
import { courtStatusOf } from '../matters/cases/caseStates.ts'
import { nextHearingTime } from '../matters/court/hearings.ts'
import { type Case, cases } from '../matters/matters.ts'
import type { User } from '../people/accounts.ts'
import { itemsOpenTo } from '../schedule/access.ts'
import { formatItemTime } from '../schedule/itemViews.ts'
import { occurrencesBetween, today } from '../schedule/occurrences.ts'
import { allOf, type Condition, likePattern, oneOf, queryRows } from '../storage/db.ts'
import { queryPage } from '../storage/paging.ts'
import { now } from '../time.ts'
import { caseNamesIn, MAX_NAME_LENGTH, wordsIn } from './questions.ts'
import { escapeMarkdown, formatList, limitPoints, MAX_POINTS, type Question, type Reply, textReply, timeLabel } from './words.ts'

interface FoundCases {
  /** The latest ones. */
  matches: Case[]
  total: number
}
function findCases(condition: Condition): FoundCases {
  const query = { ...condition, order: 'updated_at DESC, id DESC' }
  const { data, total } = queryPage(cases, query, { pageSize: String(MAX_POINTS) }, (it) => it)
  return { matches: data as Case[], total }
}

const withName = (name: string): Condition => ({ text: "search LIKE ? ESCAPE '\\'", values: [likePattern(name)] })

/** In a long text, the case is named at the beginning. */
const MAX_WORDS = 10
/** "冯海波案标的额多少", "许静的官司判了吗", but not "医疗器械的备案要什么材料". */
const mentionsCase = /(?<![备立报方答草档])案(?![由例])|官司|进展/
/**
 * The parties that a sentence names among other words: people with their whole name, companies also with a part of it. Such parts and names of two
 * characters count only if the sentence mentions a case: "医疗器械的合同要注意什么" and "由于嘉兴中院不受理怎么办" name no party.
 */
function namedPartiesIn(sentence: string, visibleCases: Condition, isAboutCase: boolean): string[] {
  const words = (isAboutCase ? wordsIn(sentence) : [])
    .filter((word) => word.length > 2 && word.length <= MAX_NAME_LENGTH)
    .slice(0, MAX_WORDS)
  const inSentence = oneOf(
    { text: 'length(name) > ? AND instr(?, name)', values: [isAboutCase ? 1 : 2, sentence] },
    ...words.map((word) => ({ text: "name LIKE ? ESCAPE '\\'", values: [likePattern(word)] })),
  )
  const found = queryRows<{ name: string }>(
    `SELECT DISTINCT name FROM parties WHERE ${inSentence.text} AND cid IN (SELECT id FROM cases WHERE ${visibleCases.text})`,
    [...inSentence.values, ...visibleCases.values],
  )
  const names = new Set(found.flatMap(({ name }) => (sentence.includes(name) ? [name] : words.filter((word) => name.includes(word)))))
  // "海川置业诉拓野装饰买卖合同纠纷案" names two parties, so it is no other case of one of them.
  return names.size > 1 || !/.(?:诉(?!讼)|与).+案/.test(sentence) ? [...names] : []
}

/** The cases that a sentence names, among all that the user may open here. */
export function findNamedCases(
  sentence: string,
  { call, note, isAboutCase = mentionsCase.test(sentence) }: Pick<Question, 'call' | 'note' | 'isAboutCase'>,
): FoundCases {
  const visibleCases = mattersInSpace(1, call, true)
  for (const names of caseNamesIn(sentence)) {
    const found = findCases(allOf(visibleCases, ...names.map(withName)))
    note(`在可查看的案件中查找“${names.join('”和“')}”，找到${found.total}个`)
    if (found.total) return found
  }
  const found = findCases(allOf(visibleCases, { text: 'length(case_name) > 3 AND instr(?, case_name)', values: [sentence] }))
  if (found.total) note(`问题中写有${found.total}个案件的全名`)
  if (found.total) return found
  const names = namedPartiesIn(sentence, visibleCases, isAboutCase)
  if (!names.length) return found
  note(`问题中写有当事人“${names.join('”和“')}”`)
  return findCases(allOf(visibleCases, ...names.map(withName)))
}

/** The next date in a case: a hearing, or an appointment that the user may see. */
function nextAppointment(user: User, id: number): string {
  const visibleItems = itemsOpenTo(user)
  const openItems = { text: `type = 1 AND linkid = ? AND hstatus = 0 AND ${visibleItems.text}`, values: [id, ...visibleItems.values] }
  const item = occurrencesBetween(today(), addDays(today(), 366), openItems).find((it) => it.allday || it.htime >= now().slice(0, 16))
  const hearing = nextHearingTime(id)
  if (hearing && (!item || hearing < item.htime)) return `${timeLabel(hearing)} 开庭`
  return item ? `${timeLabel(formatItemTime(item.htime, item))} ${escapeMarkdown(item.title)}` : '暂无'
}

/** What the records say about a case. */
export function describeCase({ user }: Pick<Call, 'user'>, found: Case): string {
  const { id, case_name, anhao, stage_text, process_text, g_status, j_time, g_time } = found
  return formatList(escapeMarkdown(case_name), [
    `阶段：${escapeMarkdown(stage_text || process_text || '暂无')}`,
    ...(g_status > 1 ? [`状态：${g_status === 3 ? `已归档 ${g_time}` : `已结案 ${j_time}`}`.trim()] : []),
    ...(anhao ? [`案号：${escapeMarkdown(anhao)}`] : []),
    `受理机构：${escapeMarkdown(String(courtStatusOf(id).unit_name || '暂无'))}`,
    `下一安排：${nextAppointment(user, id)}`,
  ])
}

export const findOwnCases = (call: Call) => findCases(allOf({ text: 'g_status = 1', values: [] }, mattersInSpace(1, call)))

const ownCaseWords =
  /请|帮我|给我|麻烦|[查看列]一?下|查[询看]?|看看|列[出举]|现在|目前|最近|手[上头里]|名下|负责|承办|参与|协[办助]|正?在办?|办理?|还?有没有|都?有|所有|一共|哪些|几[个件]|多少|什么|清单|列表|[的个吗呢呀啊了\s？?。！!]/g
/** "我有哪些在办案件", "我的案件": nothing else in the question says which cases are meant. */
const asksForOwnCases = (text: string) => /^我案[件子]$/.test(text.replace(ownCaseWords, ''))

export function replyWithOwnCases({ call, text, note }: Question): Reply | undefined {
  if (!asksForOwnCases(text)) return undefined
  const { matches, total } = findOwnCases(call)
  note(`识别为查询在办案件，找到${total}个`)
  const names = matches.map(({ case_name }) => escapeMarkdown(case_name))
  return textReply(total ? formatList(`您有${total}个在办案件`, limitPoints(names, total, '个')) : '您目前没有在办案件。')
}

export function replyWithCase(question: Question): Reply | undefined {
  const { matches, total } = findNamedCases(question.when.rest, question)
  const [first] = matches
  // A question with a file is about the file, unless it names exactly one case.
  if (!first || (total > 1 && question.fileText)) return undefined
  if (total > 1) {
    const names = matches.map(({ case_name }) => escapeMarkdown(case_name))
    return textReply(`${formatList(`找到${total}个案件`, limitPoints(names, total, '个'))}\n\n请写出更完整的案件名称、当事人或案号。`)
  }
  const { id, case_code, case_name, type } = first
  return { type: 3, text: describeCase(question.call, first), card: { id, case_code, case_name, type_text: caseTypes[type] } }
}
