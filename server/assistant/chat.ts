import type { Call } from '../call.ts'
import { refuse } from '../refusal.ts'
import { LONGEST_CONTENT } from '../schedule/forms.ts'
import { answerTo } from './answers.ts'
import { type ChatEntry, chatEntries, conversationOf, keepEntry } from './conversations.ts'
import { Pieces } from './pieces.ts'

/** Longer texts of attached files are cut. */
const LONGEST_TEXT = 100_000

/** Answers a question and keeps both. */
export function ask(call: Call): ChatEntry {
  const { content = '', file_content = '', chat_tmp_id: chat_id = '' } = call.data
  if (content.length > LONGEST_CONTENT) refuse(`问题不能超过${LONGEST_CONTENT}个字，更长的内容请作为文件发送`)
  const session_id = conversationOf(call)
  if (!/^[\da-z]{1,36}$/.test(chat_id)) refuse('问题编号有误')
  // A question sent again must not add a second appointment (type 2). Other answers may have been cut off and are given anew.
  const known = chatEntries.find({ session_id, chat_id, content })
  if (known?.type === 2) return known
  if (known) chatEntries.remove({ id: known.id })
  const asked = { session_id, chat_id, content, file_content: file_content.slice(0, LONGEST_TEXT) }
  const { thoughts, ...answer } = answerTo(call, asked.content, asked.file_content)
  return keepEntry(call, asked, { ...answer, thoughts: call.data.think_model === 'true' ? thoughts : '' })
}

/** A text in parts that can be read by themselves. */
const parts = (text: string) => text.match(/[^，。\n]*[，。\n]+|[^，。\n]+$/g) ?? []

/** `ask` for an answer sent in pieces: first the thoughts, then the text. */
export function askForPieces(call: Call): Pieces {
  const { id, chat_id, thoughts, answer } = ask(call)
  const pieces = [...parts(thoughts).map((think_result) => ({ think_result })), ...parts(answer).map((result) => ({ result }))]
  const written = (sent: object[], field: string) => sent.map((piece) => (piece as Record<string, string>)[field] ?? '').join('')
  return new Pieces(
    pieces.map((piece) => ({ chat_id, ...piece })),
    (count) => {
      const sent = pieces.slice(0, count)
      chatEntries.update(id, { thoughts: written(sent, 'think_result'), answer: written(sent, 'result') })
    },
  )
}
