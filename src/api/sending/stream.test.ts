// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { modals } from '@/container/feedback'
import { dispatch, state } from '@/store'
import { abortStream, httpStream } from './stream'

const bytes = (text: string) => new TextEncoder().encode(text)
const events: unknown[] = []

/** Asks for a streamed answer; the test writes it. */
function ask(status = 200, headers = {}) {
  let writer!: ReadableStreamDefaultController<Uint8Array>
  const body = new ReadableStream<Uint8Array>({ start: (controller) => void (writer = controller) })
  vi.mocked(fetch).mockImplementationOnce(async (_, init) => {
    init!.signal!.addEventListener('abort', () => writer.error(new Error('aborted')))
    return new Response(body, { status, headers })
  })
  const completion = httpStream(
    { api: 'aiChat/3.0', type: 'POST', data: { question: '你好' } },
    (piece) => events.push(piece),
    () => events.push('error'),
    () => events.push('done'),
  )
  const write = async (chunk: Uint8Array | string) => {
    writer.enqueue(typeof chunk === 'string' ? bytes(chunk) : chunk)
    await new Promise((resolve) => setTimeout(resolve))
  }
  const end = () => {
    writer.close()
    return completion
  }
  return { write, end, completion }
}

beforeEach(() => {
  events.length = 0
  modals.length = 0
  vi.stubGlobal('fetch', vi.fn())
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('hands on whole pieces wherever the chunks are cut', async () => {
  const pieces = [{ result: '原告张三😀' }, { result: '他说 data: 和\u2028data: 都在' }, { result: '完' }]
  const answer = bytes(pieces.map((piece) => `data: ${JSON.stringify(piece)}\n\n`).join(''))
  for (const size of [1, 7, answer.length]) {
    events.length = 0
    const { write, end } = ask()
    for (let at = 0; at < answer.length; at += size) await write(answer.slice(at, at + size))
    await end()
    expect(events, `chunks of ${size}`).toEqual([...pieces, 'done'])
  }
})

it('keeps the last piece back until the next one or the end', async () => {
  const { write, end } = ask()
  await write('data: 1\n\n')
  expect(events).toEqual([])
  await write('data: 2')
  expect(events).toEqual([1])
  await end()
  expect(events).toEqual([1, 2, 'done'])
})

it('goes on after a damaged piece', async () => {
  const { write, end } = ask()
  await write('data: {"a"\n\ndata: 2\n\ndata: {')
  await end()
  expect(events).toEqual(['error', 2, 'done'])
})

it('stops on request', async () => {
  expect(abortStream()).toBe(false)
  const { write, completion } = ask()
  await write('data: 1\n\ndata: 2')
  expect([abortStream(), abortStream()]).toEqual([true, false])
  await completion
  expect(events).toEqual([1, 'error', 'done'])
})

it('tells of a refused request once', async () => {
  await ask(500).end()
  expect(events).toEqual(['error', 'done'])
  expect(abortStream()).toBe(false)
})

it('shows the message of an answer that has no pieces', async () => {
  const { write, end } = ask()
  await write('{"code"')
  await write(': 1, "msg": "次数已用完"}')
  await end()
  expect(events).toEqual(['done'])
  expect(modals.map(({ text }) => text)).toEqual(['次数已用完'])
})

it('stores a renewed token, and repeats a request that was sent with the former one', async () => {
  dispatch('set_user_info', { login: true, token: 'first' })
  const outdatedStream = ask()
  const renewingStream = ask(200, { authorization: 'Bearer second' })
  await renewingStream.write('data: 1\n\n')
  expect(state.user_info.token).toBe('second')
  vi.mocked(fetch).mockResolvedValueOnce(new Response('data: 2'))
  await outdatedStream.write('{"code": 2, "msg": "请重新登录"}')
  await outdatedStream.end()
  await renewingStream.end()
  expect(vi.mocked(fetch).mock.calls.map(([, init]) => (init!.headers as Record<string, string>).authorization)).toEqual([
    'Bearer first',
    'Bearer first',
    'Bearer second',
  ])
})

it('hears only the newest of two answers', async () => {
  const old = ask()
  const current = ask()
  await old.write('data: 1\n\ndata: 2\n\n')
  await current.write('data: 3\n\ndata: 4\n\n')
  await old.end()
  expect(abortStream()).toBe(true)
  await current.completion
  expect(events).toEqual([3, 'done', 'error', 'done'])
})

it('reads the whole answer at once on iOS, and skips a damaged piece', async () => {
  vi.stubGlobal('Capacitor', { getPlatform: () => 'ios' })
  const { write, end } = ask()
  await write('data: 1\n\ndata: {"a"\n\ndata: 3\n\n')
  expect(events).toEqual([])
  await end()
  expect(events).toEqual([1, 3, 'done'])
})
