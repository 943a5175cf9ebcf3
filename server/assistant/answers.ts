import type { Call } from '../call.ts'
import { today } from '../schedule/occurrences.ts'
import { enterItem, replyWithDays, suggestItem } from './appointments.ts'
import { replyWithCase, replyWithOwnCases } from './cases.ts'
import type { Answer } from './conversations.ts'
import { factsIn } from './facts.ts'
import { whenIn } from './when.ts'
import { escapeMarkdown, formatList, type Question, type Reply, textReply } from './words.ts'

const NOTHING_FOUND =
  '没有找到相符的案件或日程。本服务未接入语言模型，不能解答法律问题；可以查案件、查日程、新建日程（例如“提醒我明天下午3点开庭”），或列出文件中的案号、日期和金额。'

/** The most facts of each kind in an answer. */
const MAX_FACTS = 3

function replyWithFile({ fileText, note }: Question): Reply | undefined {
  if (!fileText.trim()) return undefined
  const facts = Object.entries(factsIn(fileText)).filter(([, found]) => found.length)
  note(`读取文件内容${fileText.length}字，找到${facts.reduce((sum, [, found]) => sum + found.length, 0)}项信息`)
  if (!facts.length) return textReply('文件中没有找到案号、法院、当事人、日期或金额。')
  const points = facts.map(([name, values]) => {
    const more = values.length > MAX_FACTS ? `等${values.length}项` : ''
    return `${name}：${values.slice(0, MAX_FACTS).map(escapeMarkdown).join('、')}${more}`
  })
  return textReply(formatList('文件中提到', points))
}

/** Answers without a language model: tries the kinds of answers one after the other, and gives the first that fits. */
export function answerTo(call: Call, text: string, fileText: string): Answer {
  const steps: string[] = []
  const question: Question = { call, text, fileText, when: whenIn(text, today()), note: (step) => void steps.push(`${step}。`) }
  const reply =
    enterItem(question) ??
    suggestItem(question) ??
    replyWithCase(question) ??
    replyWithDays(question) ??
    replyWithOwnCases(question) ??
    replyWithFile(question) ??
    textReply(NOTHING_FOUND)
  return { ...reply, thoughts: steps.join('\n') || '没有识别到案件、日程或文件。' }
}
