import { ANSWER_INTERRUPTED } from '../../src/api/answers/envelope.ts'
import type { Call } from '../call.ts'
import { sendLive } from '../people/notices.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { defineTable, queryRows } from '../storage/db.ts'
import { endlessPage } from '../storage/paging.ts'
import { now } from '../time.ts'

export interface Answer {
  /** 1 words alone, 2 with the schedule item that it made, 3 with the case that it found. */
  type: 1 | 2 | 3
  text: string
  card?: Record<string, string | number>
  /** The steps that were taken, one a line. */
  thoughts: string
}

/** One question with its answer. */
export interface ChatEntry {
  id: number
  user_id: number
  /** The conversation to which it belongs; the app makes its id. */
  session_id: string
  /** The name that the app gave the question. */
  chat_id: string
  type: Answer['type']
  content: string
  file_content: string
  answer: string
  card: Answer['card'] | null
  thoughts: string
  /** 1 helpful, 2 not; 0 unrated. */
  is_useful: number
  created_at: string
}
export const chatEntries = defineTable<ChatEntry>(
  'chat_entries',
  {
    user_id: 'integer',
    session_id: 'text',
    chat_id: 'text',
    type: 'integer',
    content: 'text',
    file_content: 'text',
    answer: 'text',
    card: 'json',
    thoughts: 'text',
    is_useful: 'integer',
    created_at: 'text',
  },
  ['user_id, session_id', 'session_id'],
)

/** The conversation that a request names: nobody reads or continues another user's. */
export function conversationOf({ user, data }: Pick<Call, 'user' | 'data'>): string {
  const { session_id = '' } = data
  if (!/^[\da-f-]{36}$/.test(session_id)) refuse('会话编号有误')
  const [first] = chatEntries.all({ session_id }, 'ORDER BY id LIMIT 1')
  return first && first.user_id !== user.id ? refuse('会话不存在或无权限查看') : session_id
}

export type AskedQuestion = Pick<ChatEntry, 'session_id' | 'chat_id' | 'content' | 'file_content'>

export const saveEntry = ({ user }: Pick<Call, 'user'>, question: AskedQuestion, { text, card, ...answer }: Answer) =>
  chatEntries.insert({ ...question, ...answer, answer: text, card: card ?? null, user_id: user.id, is_useful: 0, created_at: now() })

/** The questions whose answer is still being written. */
const pendingEntries = new Set<number>()

/** Keeps a question before its answer comes: the user may leave the page meanwhile, and finds both in the conversation. */
export function saveQuestion(call: Call, question: AskedQuestion) {
  // The text stays only if the server stops before the end.
  const { id, user_id } = saveEntry(call, question, { type: 1, text: ANSWER_INTERRUPTED, thoughts: '' })
  pendingEntries.add(id)
  const keep = ({ answer, thoughts }: Pick<ChatEntry, 'answer' | 'thoughts'>) => {
    pendingEntries.delete(id)
    // With an appointment the entry stays, and has its text already.
    if (!answer && !thoughts) return chatEntries.remove({ id, type: 1 })
    chatEntries.update(id, { answer, thoughts })
    // A page that has loaded the question meanwhile knows it by this id. The page that asked it has the answer already.
    sendLive(user_id, 'AiChat', { chat_id: id, result: answer, think_result: thoughts })
  }
  return { id, keep }
}

/** The app shows only that a question came with files: their whole text would make a long conversation slow to open. */
const MAX_FILE_EXCERPT = 100

const typeNames = { 1: '问答', 2: '新建日程', 3: '查询案件' }

/** An entry as the app expects it. With a card, `result` is the card as JSON and `msg` the text. */
export function toEntryRow({ user_id: _user, session_id: _session, file_content, answer, card, thoughts, ...entry }: ChatEntry) {
  const isPending = pendingEntries.has(entry.id)
  const text = isPending ? '' : answer
  return {
    ...entry,
    file_content: file_content.slice(0, MAX_FILE_EXCERPT),
    type_text: typeNames[entry.type],
    status: isPending ? 1 : 2,
    result: card ? JSON.stringify(card) : text,
    msg: card ? text : '',
    think_result: thoughts,
    think_end: true,
  }
}

interface Conversation {
  session_id: string
  content: string
  hasFile: number
}
/** The user's conversations, the latest used first, each with its first question. */
export const conversations = ({ user, data }: Call) =>
  endlessPage(
    (limit, offset) =>
      queryRows<Conversation>(
        `SELECT session_id, content, file_content > '' AS hasFile FROM chat_entries JOIN
           (SELECT min(id) AS first, max(id) AS last FROM chat_entries WHERE user_id = ? GROUP BY session_id ORDER BY last DESC LIMIT ? OFFSET ?)
         ON id = first ORDER BY last DESC`,
        [user.id, limit, offset],
      ),
    { page: data.page ?? '', pageSize: data.page_size ?? '' },
    ({ session_id, content, hasFile }) => ({ session_id, content: content || (hasFile ? '[文件]' : '[空白]') }),
  )

export function rateAnswer({ user, data }: Call) {
  const entry = chatEntries.find({ id: readInteger(data.id), user_id: user.id }) ?? refuse('回答不存在或无权限操作')
  chatEntries.update(entry.id, { is_useful: readInteger(data.is_useful, { from: 1, to: 2 }) })
}
