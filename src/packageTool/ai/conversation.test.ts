// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { api, httpStream } from '@/api'
import { emit, redirectTo } from '@/container'
import { feedback } from '@/container/feedback'
import { useConversation } from './conversation'
import type { StoredEntry } from './entries'

vi.mock('@/api', async (original) => ({ ...(await original<object>()), httpStream: vi.fn(), abortStream: vi.fn() }))
vi.mock('@/container', async (original) => ({ ...(await original<object>()), redirectTo: vi.fn() }))

const SESSION = '5f1b2c3d-0000-4000-8000-000000000001'
const OTHER = '5f1b2c3d-0000-4000-8000-000000000002'
const tick = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

const newStoredEntry = (entry: Partial<StoredEntry>): StoredEntry => ({
  id: 7,
  chat_id: 'former',
  type: 1,
  content: '早先的问题',
  status: 2,
  result: '早先的回答',
  msg: '',
  think_result: '',
  created_at: '2026-12-22 09:00:00',
  ...entry,
})
const setStoredEntries = (...entries: StoredEntry[]) => vi.spyOn(api.ai, 'getAiChat').mockResolvedValue({ code: 0, msg: '', data: entries })

const pages: EffectScope[] = []
async function openPage(session?: string) {
  const page = effectScope()
  pages.push(page)
  const conversation = page.run(() => useConversation(session, () => undefined))!
  await tick()
  const ask = (text: string) => {
    conversation.draft.text = text
    conversation.submit()
  }
  return { ...conversation, ask }
}
/** The latest request: what it sent, and what the server does with it. */
function latestStream() {
  const [{ data }, onMessage, onError, onDone] = vi.mocked(httpStream).mock.lastCall!
  const id = data!.chat_tmp_id as string
  return { data: data!, id, say: (piece: object) => onMessage({ chat_id: id, ...piece }), fail: () => onError!(''), end: () => onDone!() }
}

vi.useFakeTimers()
beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(api.ai, 'aiChatMap').mockResolvedValue({ code: 0, msg: '', data: { tipsList: ['今天有什么日程'] } })
  setStoredEntries()
})
afterEach(() => {
  for (const page of pages.splice(0)) page.stop()
})

it('types an answer character by character, the thinking first, and ends its last sentence', async () => {
  const { entries, isAnswering, ask } = await openPage(SESSION)
  ask('明天有什么安排')
  expect(isAnswering.value).toBe(true)
  const { say, end } = latestStream()
  say({ think_result: '查日程' })
  say({ result: '明天开' })
  say({ result: '庭' })
  end()
  const [entry] = entries.value
  expect(entry).toMatchObject({ status: 2, think_result: '查', result: '' })
  await tick(150)
  expect(entry).toMatchObject({ think_result: '查日程', think_end: true, result: '明' })
  await tick(150)
  expect(entry!.result).toBe('明天开庭')
  await tick(100)
  expect([entry!.result, isAnswering.value]).toEqual(['明天开庭。', false])
})

it('types the answer at once when what came before turns out to be thoughts', async () => {
  const { entries, ask } = await openPage(SESSION)
  ask('诉讼时效是几年')
  latestStream().say({ result: '查民法典' })
  await tick(60)
  latestStream().say({ ends_thoughts: '', result: '三年' })
  await tick(200)
  expect(entries.value).toMatchObject([{ think_result: '查民', think_end: true, result: '三年' }])
})

it.each([
  ['a question', '需要起草吗？', '需要起草吗？'],
  ['a code block', '```\n原告\n```', '```\n原告\n```'],
  ['a lost connection', '可以', '可以\n\n回答中断，请重新提问。'],
])('adds no full stop after %s', async (end, text, result) => {
  const { entries, ask } = await openPage(SESSION)
  ask('看看')
  latestStream().say({ result: text.slice(0, 1) })
  latestStream().say({ result: text.slice(1) })
  if (end === 'a lost connection') latestStream().fail()
  latestStream().end()
  await tick(3000)
  expect(entries.value[0]!.result).toBe(result)
})

it('opens the page of the new session before it sends the first question with its files', async () => {
  const first = await openPage()
  first.draft.thinksDeeply = true
  first.draft.files = [{ file_id: 1, file_name: '起诉状', ext: 'docx', file_content: '（2026）浙0106民初12号', state: 'read' }]
  first.submit()
  expect(httpStream).not.toHaveBeenCalled()
  const { session_id } = vi.mocked(redirectTo).mock.lastCall![1] as { session_id: string }
  expect(session_id).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/)

  const { entries } = await openPage(session_id)
  expect(latestStream().data).toMatchObject({ session_id, content: '', file_content: '（2026）浙0106民初12号', think_model: true })
  expect(entries.value).toMatchObject([{ hasFiles: true, status: 1 }])
  expect((await openPage(session_id)).entries.value).toEqual([])
})

it('shows a question once and last, though the server knows it already', async () => {
  const { entries, ask, load } = await openPage(SESSION)
  ask('现在的问题')
  const ownEntry = newStoredEntry({ id: 8, chat_id: latestStream().id, content: '现在的问题', created_at: '2026-12-23 09:00:00' })
  setStoredEntries(ownEntry, newStoredEntry({ chat_id: 'later', content: '后来', created_at: '2027-01-01 00:00:00' }), newStoredEntry({}))
  await load()
  expect(entries.value.map(({ content }) => content)).toEqual(['早先的问题', '后来', '现在的问题'])
})

describe('the next question works at once', () => {
  it('after an answer without a piece, which puts the question and its files back into the form', async () => {
    const { entries, isAnswering, draft, ask, submit } = await openPage(SESSION)
    draft.files = [{ file_id: 1, file_name: '起诉状', ext: 'docx', file_content: '原告', state: 'read' }]
    ask('看看')
    latestStream().end()
    expect([entries.value, isAnswering.value, draft.text, draft.files.length]).toEqual([[], false, '看看', 1])

    const { id } = latestStream()
    submit()
    expect(latestStream().id).toBe(id)
    latestStream().end()
    ask('看看别的')
    await tick()
    expect(latestStream().id).not.toBe(id)
  })

  it('except when the server has acted on a question without an answer, which is shown first', async () => {
    const { entries, draft, ask, submit } = await openPage(SESSION)
    ask('提醒我明天3点交证据')
    const { id, end } = latestStream()
    end()
    setStoredEntries(newStoredEntry({ chat_id: id, type: 2, msg: '已新建日程', result: '{"title":"交证据"}' }))
    ask('提醒我明天4点交证据')
    await tick()
    expect([entries.value.map(({ result }) => result), draft.text]).toEqual([['已新建日程'], '提醒我明天4点交证据'])
    expect([latestStream().id, feedback.toast.text]).toEqual([id, '上一个问题已新建日程，请确认后再发送'])
    submit()
    expect(latestStream().data.content).toBe('提醒我明天4点交证据')
  })

  it('after a stop, which keeps the part of the answer that was shown', async () => {
    const { entries, isAnswering, draft, ask, submit } = await openPage(SESSION)
    ask('一')
    submit()
    expect(entries.value, 'a double tap stops nothing').toMatchObject([{ content: '一', status: 1 }])
    await tick(1000)
    latestStream().say({ result: '第一个回答' })
    await tick(60)
    submit()
    await tick(500)
    expect(entries.value).toMatchObject([{ content: '一', result: '第一' }])

    draft.files = [{ file_id: 1, file_name: '起诉状', ext: 'docx', file_content: '原告', state: 'read' }]
    ask('二')
    const stoppedStream = latestStream()
    await tick(1000)
    submit()
    stoppedStream.end()
    expect([entries.value.length, isAnswering.value, draft.text, draft.files]).toEqual([1, false, '', []])
    expect(feedback.toast.text).toBe('已停止回答')
  })

  it('in another conversation, which ignores the rest of the old answer', async () => {
    const { entries, isAnswering, ask, openSession, openNewChat } = await openPage(SESSION)
    ask('一')
    const oldStream = latestStream()
    oldStream.say({ result: '回答' })
    setStoredEntries(newStoredEntry({}))
    openSession(OTHER)
    await tick(500)
    oldStream.say({ result: '还有' })
    oldStream.end()
    expect([isAnswering.value, entries.value.map(({ result }) => result)]).toEqual([false, ['早先的回答']])
    openNewChat()
    ask('二')
    expect([redirectTo, httpStream].map((it) => vi.mocked(it).mock.calls.length)).toEqual([1, 1])
    await openPage(OTHER)
    expect(latestStream().data.content).toBe('二')
  })
})

it('takes pieces of the live channel for a question that it shows', async () => {
  const { entries, ask } = await openPage(SESSION)
  ask('一')
  emit('AiChat_update', { chat_id: 'unknown', result: '别处' })
  emit('AiChat_update', { chat_id: latestStream().id, result: '好' })
  expect(entries.value).toMatchObject([{ status: 2, result: '好' }])
})

it('shows the words of a card that is damaged', async () => {
  const card = { rcode: 'r1', title: '开庭', htime: '2026-12-24 15:00', content: '' }
  setStoredEntries(
    newStoredEntry({ type: 2, msg: '已新建', result: JSON.stringify(card) }),
    newStoredEntry({ chat_id: 'damaged', type: 3, msg: '找到案件', result: '{"id"' }),
  )
  const { entries } = await openPage(SESSION)
  expect(entries.value).toMatchObject([{ result: '已新建', schedule: card }, { result: '找到案件' }])
  expect(entries.value[1]!.foundCase).toBeUndefined()
})
