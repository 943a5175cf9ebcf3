import type { Call } from '../call.ts'
import type { Answer } from './conversations.ts'

const NOTHING_FOUND =
  '没有找到相符的案件或日程。本服务未接入语言模型，不能解答法律问题；可以查案件、查日程、新建日程，或列出文件中的案号、日期和金额。'

/** What the assistant can say by the rules that it knows, from what the user may open here. */
export function answerTo(_call: Call, _question: string, _fileText: string): Answer {
  return { type: 1, text: NOTHING_FOUND, thoughts: '没有识别到案件、日程或文件。\n' }
}
