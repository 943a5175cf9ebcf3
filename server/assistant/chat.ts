import type { Call } from '../call.ts'
import { refuse } from '../refusal.ts'
import { MAX_CONTENT_LENGTH } from '../schedule/forms.ts'
import { answerTo } from './answers.ts'
import { type ChatEntry, chatEntries, conversationOf, saveEntry } from './conversations.ts'
import { Pieces } from './pieces.ts'

/** Longer texts of attached files are cut. */
const MAX_FILE_TEXT_LENGTH = 100_000

/** Answers a question and keeps both. */
export function answerQuestion(call: Call): ChatEntry {
  const { content = '', file_content = '', chat_tmp_id: chat_id = '' } = call.data
  if (content.length > MAX_CONTENT_LENGTH) refuse(`问题不能超过${MAX_CONTENT_LENGTH}个字，更长的内容请作为文件发送`)
  const session_id = conversationOf(call)
  if (!/^[\da-z]{1,36}$/.test(chat_id)) refuse('问题编号有误')
  // A question sent again must not add a second appointment (type 2). Other answers may have been cut off and are given anew.
  const storedEntry = chatEntries.find({ session_id, chat_id, content })
  if (storedEntry?.type === 2) return storedEntry
  if (storedEntry) chatEntries.remove({ id: storedEntry.id })
  const question = { session_id, chat_id, content, file_content: file_content.slice(0, MAX_FILE_TEXT_LENGTH) }
  const { thoughts, ...answer } = answerTo(call, question.content, question.file_content)
  return saveEntry(call, question, { ...answer, thoughts: call.data.think_model === 'true' ? thoughts : '' })
}

/** A text in parts that can be read by themselves. */
const splitText = (text: string) => text.match(/[^，。\n]*[，。\n]+|[^，。\n]+$/g) ?? []

/** `answerQuestion` for an answer sent in pieces: first the thoughts, then the text. */
export function answerInPieces(call: Call): Pieces {
  const { id, chat_id, thoughts, answer } = answerQuestion(call)
  const pieces = [...splitText(thoughts).map((think_result) => ({ think_result })), ...splitText(answer).map((result) => ({ result }))]
  const joinField = (sentPieces: object[], field: string) =>
    sentPieces.map((piece) => (piece as Record<string, string>)[field] ?? '').join('')
  return new Pieces(
    pieces.map((piece) => ({ chat_id, ...piece })),
    (count) => {
      const sentPieces = pieces.slice(0, count)
      chatEntries.update(id, { thoughts: joinField(sentPieces, 'think_result'), answer: joinField(sentPieces, 'result') })
    },
  )
}
