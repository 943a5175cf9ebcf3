// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { abortStream, httpStream } from './stream'

const bytes = (text: string) => new TextEncoder().encode(text)
const told: unknown[] = []

/** Asks for a streamed answer; the test writes it. */
function ask(status = 200) {
  let writer!: ReadableStreamDefaultController<Uint8Array>
  const body = new ReadableStream<Uint8Array>({ start: (controller) => void (writer = controller) })
  vi.mocked(fetch).mockImplementationOnce(async (_, init) => {
    init!.signal!.addEventListener('abort', () => writer.error(new Error('aborted')))
    return new Response(body, { status })
  })
  const ended = httpStream(
    { api: 'aiChat/3.0', type: 'POST', data: { question: '你好' } },
    (piece) => told.push(piece),
    () => told.push('error'),
    () => told.push('done'),
  )
  const write = async (chunk: Uint8Array | string) => {
    writer.enqueue(typeof chunk === 'string' ? bytes(chunk) : chunk)
    await new Promise((resolve) => setTimeout(resolve))
  }
  const end = () => {
    writer.close()
    return ended
  }
  return { write, end, ended }
}

beforeEach(() => {
  told.length = 0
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
    told.length = 0
    const { write, end } = ask()
    for (let at = 0; at < answer.length; at += size) await write(answer.slice(at, at + size))
    await end()
    expect(told, `chunks of ${size}`).toEqual([...pieces, 'done'])
  }
})

it('keeps the last piece back until the next one or the end', async () => {
  const { write, end } = ask()
  await write('data: 1\n\n')
  expect(told).toEqual([])
  await write('data: 2')
  expect(told).toEqual([1])
  await end()
  expect(told).toEqual([1, 2, 'done'])
})

it('goes on after a damaged piece', async () => {
  const { write, end } = ask()
  await write('data: {"a"\n\ndata: 2\n\ndata: {')
  await end()
  expect(told).toEqual(['error', 2, 'done'])
})

it('stops on request', async () => {
  expect(abortStream()).toBe(false)
  const { write, ended } = ask()
  await write('data: 1\n\ndata: 2')
  expect([abortStream(), abortStream()]).toEqual([true, false])
  await ended
  expect(told).toEqual([1, 'error', 'done'])
})

it('tells of a refused request once', async () => {
  await ask(500).ended
  expect(told).toEqual(['error', 'done'])
  expect(abortStream()).toBe(false)
})

it('hears only the newest of two answers', async () => {
  const old = ask()
  const current = ask()
  await old.write('data: 1\n\ndata: 2\n\n')
  await current.write('data: 3\n\ndata: 4\n\n')
  await old.end()
  expect(abortStream()).toBe(true)
  await current.ended
  expect(told).toEqual([3, 'done', 'error', 'done'])
})

it('reads the answer whole on iOS, where a damaged piece is only lost', async () => {
  vi.stubGlobal('Capacitor', { getPlatform: () => 'ios' })
  const { write, end } = ask()
  await write('data: 1\n\ndata: {"a"\n\ndata: 3\n\n')
  expect(told).toEqual([])
  await end()
  expect(told).toEqual([1, 3, 'done'])
})
