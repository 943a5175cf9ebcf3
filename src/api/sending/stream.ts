import { begin, tellUnreachable } from '@/api/answers/outcome'
import type { Data } from '@/api/table'
import { type HttpAnswer, parsed } from '@/phone/http'
import { server_base_url } from '@/settings'
import { platform } from '@/utils/native'
import { encrypt } from './encrypt'
import { handleNewData } from './normalise'

interface StreamedRequest {
  api: string
  type: string
  data?: Data
}

const PREFIX = 'data: '

let current: AbortController | undefined

/** Stops the streamed answer that arrives now; false when there is none. */
export function abortStream(): boolean {
  const stopped = current
  current = undefined
  stopped?.abort()
  return stopped !== undefined
}

const comesWhole = () => platform() === 'ios'

async function* textOf(response: Response) {
  if (comesWhole()) {
    yield await response.text()
    return
  }
  const reader = response.body!.getReader()
  // Keeps the bytes of a character that a chunk cuts off for the next one.
  const decoder = new TextDecoder()
  for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) yield decoder.decode(chunk.value, { stream: true })
}

/** Sends the request. Returns the texts of the stream, or status and body if the server answers with an envelope instead. */
async function send({ api, type }: StreamedRequest, values: Record<string, string>, asked: ReturnType<typeof begin>, signal: AbortSignal) {
  const body = new URLSearchParams(values).toString()
  const answer = fetch(server_base_url + api, { method: type, headers: encrypt(api, values), body, signal })
  const { response } = await asked.sent(answer.then((it) => ({ response: it, headers: Object.fromEntries(it.headers) })))
  const texts = textOf(response)
  let start = ''
  for (let text = await texts.next(); !text.done; text = await texts.next()) {
    start += text.value
    if (start.length >= PREFIX.length) break
  }
  if (response.status === 200 && PREFIX.startsWith(start.slice(0, PREFIX.length))) return { start, texts }
  for await (const text of texts) start += text
  return { status: response.status, body: parsed(start) }
}

/** Requests a streamed answer and calls `onMessage` for each piece. Errors are shown to the user here. */
export async function httpStream<T>(
  request: StreamedRequest,
  onMessage: (piece: T) => void,
  onError?: (error: unknown) => void,
  onDone?: () => void,
): Promise<void> {
  const stream = new AbortController()
  current = stream
  const heard = () => !stream.signal.aborted && (!current || current === stream)

  function deliver(piece: string, damaged: (error: unknown) => void) {
    if (!heard() || !piece.trim()) return
    if (!piece.startsWith(PREFIX)) return console.error('未知事件格式：', piece)
    const text = piece.slice(PREFIX.length).trim()
    try {
      if (text) onMessage(JSON.parse(text))
    } catch (error) {
      damaged(error)
    }
  }

  let rest = ''
  function read(text: string) {
    // A piece is complete once the next "data: " begins a line, so the last one stays in `rest`.
    const pieces = (rest + text).split(/[\r\n]+(?=data: )/)
    rest = pieces.pop()!
    for (const piece of pieces) {
      deliver(piece, (error) => {
        console.error('Parse error:', error)
        if (!comesWhole()) onError?.(error)
      })
    }
  }

  const values = handleNewData(request.data ?? {})
  const asked = begin({ verb: request.type, path: request.api, values })
  let refusal: Pick<HttpAnswer, 'status' | 'body'> | undefined
  try {
    let answer = await send(request, values, asked, stream.signal)
    if (!answer.texts && (await asked.mustGoAgain(answer))) answer = await send(request, values, asked, stream.signal)
    if (!answer.texts) refusal = answer
    else {
      read(answer.start)
      for await (const text of answer.texts) read(text)
    }
  } catch (error) {
    console.error('请求失败：', error)
    if (heard()) tellUnreachable()
    onError?.(error)
  }
  deliver(rest, (error) => console.error('处理剩余buffer出错:', error))
  try {
    if (refusal) asked.read(refusal)
  } catch (error) {
    onError?.(error)
  }
  if (current === stream) current = undefined
  onDone?.()
}
