import { createAnswerHandler, notifyUnreachable } from '@/api/answers/outcome'
import type { Data } from '@/api/table'
import { type HttpAnswer, parseBody } from '@/phone/http'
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

let currentStream: AbortController | undefined

/** Stops the streamed answer that arrives now; false when there is none. */
export function abortStream(): boolean {
  const stream = currentStream
  currentStream = undefined
  stream?.abort()
  return stream !== undefined
}

const isReadWhole = () => platform() === 'ios'

async function* readTexts(response: Response) {
  if (isReadWhole()) {
    yield await response.text()
    return
  }
  const reader = response.body!.getReader()
  // Keeps the bytes of a character that a chunk cuts off for the next one.
  const decoder = new TextDecoder()
  for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) yield decoder.decode(chunk.value, { stream: true })
}

/** Sends the request. Returns the texts of the stream, or status and body if the server answers with an envelope instead. */
async function send(
  { api, type }: StreamedRequest,
  values: Record<string, string>,
  answerHandler: ReturnType<typeof createAnswerHandler>,
  signal: AbortSignal,
) {
  const body = new URLSearchParams(values).toString()
  const answer = fetch(server_base_url + api, { method: type, headers: encrypt(api, values), body, signal })
  const { response } = await answerHandler.receive(answer.then((it) => ({ response: it, headers: Object.fromEntries(it.headers) })))
  const texts = readTexts(response)
  let firstText = ''
  for (let text = await texts.next(); !text.done; text = await texts.next()) {
    firstText += text.value
    if (firstText.length >= PREFIX.length) break
  }
  if (response.status === 200 && PREFIX.startsWith(firstText.slice(0, PREFIX.length))) return { firstText, texts }
  for await (const text of texts) firstText += text
  return { status: response.status, body: parseBody(firstText) }
}

/** Requests a streamed answer and calls `onMessage` for each piece. Errors are shown to the user here. */
export async function httpStream<T>(
  request: StreamedRequest,
  onMessage: (piece: T) => void,
  onError?: (error: unknown) => void,
  onDone?: () => void,
): Promise<void> {
  const stream = new AbortController()
  currentStream = stream
  const isListening = () => !stream.signal.aborted && (!currentStream || currentStream === stream)

  function deliver(piece: string, onDamage: (error: unknown) => void) {
    if (!isListening() || !piece.trim()) return
    if (!piece.startsWith(PREFIX)) return console.error('未知事件格式：', piece)
    const text = piece.slice(PREFIX.length).trim()
    try {
      if (text) onMessage(JSON.parse(text))
    } catch (error) {
      onDamage(error)
    }
  }

  let incompletePiece = ''
  function readChunk(text: string) {
    // A piece is complete once the next "data: " begins a line, so the last one stays in `incompletePiece`.
    const pieces = (incompletePiece + text).split(/[\r\n]+(?=data: )/)
    incompletePiece = pieces.pop()!
    for (const piece of pieces) {
      deliver(piece, (error) => {
        console.error('Parse error:', error)
        if (!isReadWhole()) onError?.(error)
      })
    }
  }

  const values = handleNewData(request.data ?? {})
  const answerHandler = createAnswerHandler({ verb: request.type, path: request.api, values })
  let refusal: Pick<HttpAnswer, 'status' | 'body'> | undefined
  try {
    let answer = await send(request, values, answerHandler, stream.signal)
    if (!answer.texts && (await answerHandler.mustResend(answer))) answer = await send(request, values, answerHandler, stream.signal)
    if (!answer.texts) refusal = answer
    else {
      readChunk(answer.firstText)
      for await (const text of answer.texts) readChunk(text)
    }
  } catch (error) {
    console.error('请求失败：', error)
    if (isListening()) notifyUnreachable()
    onError?.(error)
  }
  deliver(incompletePiece, (error) => console.error('处理剩余buffer出错:', error))
  try {
    if (refusal) answerHandler.readEnvelope(refusal)
  } catch (error) {
    onError?.(error)
  }
  if (currentStream === stream) currentStream = undefined
  onDone?.()
}
