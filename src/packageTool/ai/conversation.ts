import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { abortStream, api, httpStream, quietly } from '@/api'
import { ANSWER_INTERRUPTED } from '@/api/answers/envelope'
import { off, on, redirectTo, toast } from '@/container'
import { commit, state } from '@/store'
import { type ChatEntry, type StoredEntry, toChatEntry } from './entries'
import type { AttachedFile } from './files'
import { useTyping } from './typing'

/** A part of an answer; it names the question to which it belongs. */
interface Piece {
  chat_id: string | number
  result?: string
  think_result?: string
  /** The text before this was thoughts, except for this beginning: some language models tell it only at their end. */
  ends_thoughts?: string
}

/** Milliseconds after a question: another tap belongs to a double tap. */
const DOUBLE_TAP_TIME = 700
/** The longest text of the attached files that a question sends. */
const MAX_TEXT_LENGTH = 100_000

const newQuestionId = () => Math.random().toString(36).slice(2, 8)
const newSessionId = () =>
  'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (sign) => {
    const digit = Math.floor(Math.random() * 16)
    return (sign === 'x' ? digit : (digit % 4) + 8).toString(16)
  })

/** Questions and answers of one session, the answers typed as they come. Questions are sent only in `pageSessionId`, the session of the page's address. */
export function useConversation(pageSessionId: string | undefined, scrollDown: () => void) {
  const sessionId = ref(pageSessionId || newSessionId())
  const entries = ref<ChatEntry[]>([])
  const draft = reactive({ text: '', thinksDeeply: false, files: [] as AttachedFile[] })

  /** The question whose answer is on its way. */
  const pendingEntry = shallowRef<ChatEntry>()
  /** The question without an answer that is back in the input. It keeps its `chat_id`, as the server may have it already. */
  let unansweredEntry: ChatEntry | undefined
  /** The time of the last question. */
  let askedAt = 0
  const { isTyping, typeTexts, endSentence, stopTyping } = useTyping(scrollDown)
  const isAnswering = computed(() => isTyping.value || !!pendingEntry.value)

  function receivePiece({ chat_id, result = '', think_result = '', ends_thoughts }: Piece) {
    const entry = entries.value.find(({ id }) => String(id) === String(chat_id))
    if (!entry) return
    entry.status = 2
    if (ends_thoughts !== undefined) {
      stopTyping()
      Object.assign(entry, { result: ends_thoughts, think_result: entry.think_result + entry.result.slice(ends_thoughts.length) })
    }
    typeTexts(entry, { result, think_result })
  }

  function onAnswerEnd(entry: ChatEntry, hasFailed: boolean) {
    if (pendingEntry.value !== entry) return
    pendingEntry.value = undefined
    if (entry.status === 1) {
      // Nothing came, for whatever reason: the question can be asked again.
      entries.value = entries.value.filter((it) => it !== entry)
      draft.text = entry.content
      unansweredEntry = entry
      return
    }
    if (hasFailed) return receivePiece({ chat_id: entry.id, result: `\n\n${ANSWER_INTERRUPTED}` })
    endSentence()
  }

  /** Stops the typing and ignores the rest of the answer. */
  function interrupt() {
    stopTyping()
    pendingEntry.value = undefined
  }

  function stop() {
    if (pendingEntry.value) abortStream()
    interrupt()
    draft.files = []
    if (entries.value.at(-1)?.status === 1) entries.value.pop()
    scrollDown()
    toast('已停止回答')
  }

  /** Sends the question in the input, or stops the answer. */
  function submit() {
    if (isAnswering.value) {
      // The second tap of a double tap would stop the answer, and the question would be lost.
      if (performance.now() - askedAt > DOUBLE_TAP_TIME) stop()
      return
    }
    if (draft.files.some((file) => file.state === 'reading')) toast('请等待文件解析完成！', { duration: 2000 })
    const file_content = draft.files.map((file) => file.file_content).join('')
    if (!draft.text && !file_content) return toast('问题和文件不能同时为空', { duration: 2000 })
    if (unansweredEntry && unansweredEntry.content !== draft.text) return void submitOther(unansweredEntry)
    if (sessionId.value === pageSessionId) return sendQuestion(draft.text, file_content.slice(0, MAX_TEXT_LENGTH))

    // The page opens anew under the address of this session, and asks there.
    commit('SET_ASR_TXT_STORE', draft.text)
    commit('SET_ASR_MORE_STORE', { files: draft.files, thinksDeeply: draft.thinksDeeply, tips: tips.value })
    void redirectTo('packageTool/ai/assistant', { session_id: sessionId.value })
  }

  /** Sends another question than `unansweredEntry`, unless the server has planned something for that: then the user sees this first. */
  async function submitOther({ chat_id }: ChatEntry) {
    await load()
    if (unansweredEntry) return
    if (entries.value.some((entry) => entry.chat_id === chat_id && entry.schedule)) toast('上一个问题已新建日程，请确认后再发送')
    else submit()
  }

  function sendQuestion(content: string, file_content: string) {
    const id = unansweredEntry?.chat_id ?? newQuestionId()
    unansweredEntry = undefined
    const entry = reactive<ChatEntry>({ id, chat_id: id, content, hasFiles: !!file_content, status: 1, result: '', think_result: '' })
    entries.value.push(entry)
    pendingEntry.value = entry
    askedAt = performance.now()
    draft.text = ''
    scrollDown()
    const data = {
      type: 1,
      content,
      file_content,
      stream: true,
      chat_tmp_id: id,
      think_model: draft.thinksDeeply,
      finished: false,
      session_id: sessionId.value,
    }
    let hasFailed = false
    const onError = () => void (hasFailed = true)
    // `httpStream` shows errors itself: `onAnswerEnd` only checks whether an answer came, and whether it is whole.
    void httpStream<Piece>({ api: 'aiChat/3.0', type: 'POST', data }, receivePiece, onError, () => onAnswerEnd(entry, hasFailed))
  }

  const failed = ref(false)
  let loads = 0
  async function load() {
    const thisLoad = ++loads
    const request = () => api.ai.getAiChat<StoredEntry[]>({ session_id: sessionId.value })
    const answer = await (pendingEntry.value ? quietly(request) : request()).catch(() => undefined)
    if (thisLoad !== loads) return
    failed.value = answer?.code !== 0
    if (answer?.code !== 0) return
    unansweredEntry = undefined
    // While an answer comes, the visible entries stay; the stored ones may include them.
    const visibleEntries = pendingEntry.value || isTyping.value ? entries.value : []
    const visibleIds = new Set(visibleEntries.map(({ chat_id }) => chat_id))
    const storedEntries = answer.data
      .filter(({ chat_id }) => !visibleIds.has(chat_id))
      .sort((one, other) => one.created_at.localeCompare(other.created_at))
    entries.value = [...storedEntries.map(toChatEntry), ...visibleEntries]
    scrollDown()
  }

  function switchSession(session: string) {
    interrupt()
    loads++
    sessionId.value = session
    unansweredEntry = undefined
    entries.value = []
    failed.value = false
  }
  function openNewChat() {
    switchSession(newSessionId())
    draft.text = ''
  }
  function openSession(session: string) {
    switchSession(session)
    void load()
  }

  // Only the page that was opened last listens to the live channel.
  off('AiChat_update')
  const onPiece = (piece: unknown) => receivePiece(piece as Piece)
  on('AiChat_update', onPiece)
  onScopeDispose(() => {
    off('AiChat_update', onPiece)
    interrupt()
    loads++
  })

  /** Questions to begin with. */
  const tips = ref<string[]>([])
  async function loadTips() {
    const answer = await quietly(() => api.ai.aiChatMap<{ tipsList: string[] }>()).catch(() => undefined)
    if (answer?.code === 0) tips.value = answer.data.tipsList
  }

  if (pageSessionId) {
    const { tips: storedTips = [], ...storedDraft } = state.asrMoreStore as { tips?: string[] }
    tips.value = storedTips
    Object.assign(draft, { text: state.asrTxtStore }, storedDraft)
    commit('SET_ASR_TXT_STORE', '')
    commit('SET_ASR_MORE_STORE', null)
    if (draft.text || draft.files.length) submit()
    void load()
  }
  if (!tips.value.length) void loadTips()

  return { sessionId, tips, entries, draft, isAnswering, failed, submit, load, openNewChat, openSession }
}
