import { platform } from '@/phone/native'
import { server_base_url } from '@/settings'
import { encrypt } from './encrypt'
import { handleNewData } from './normalise'
import type { Data } from './table'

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

async function* textOf(response: Response, whole: boolean) {
  if (whole) {
    yield await response.text()
    return
  }
  const reader = response.body!.getReader()
  // Keeps the bytes of a character that a chunk cuts off for the next one.
  const decoder = new TextDecoder()
  for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) yield decoder.decode(chunk.value, { stream: true })
}

/** Asks the server for an answer that it writes piece by piece, and hands on each piece as it comes. */
export async function httpStream<T>(
  { api, type, data = {} }: StreamedRequest,
  onMessage: (piece: T) => void,
  onError?: (error: unknown) => void,
  onDone?: () => void,
): Promise<void> {
  const whole = platform() === 'ios'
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
  try {
    const values = handleNewData(data)
    const body = new URLSearchParams(values).toString()
    const response = await fetch(server_base_url + api, { method: type, headers: encrypt(api, values), body, signal: stream.signal })
    if (response.status !== 200) {
      stream.abort()
      throw new Error(`连接失败，状态码: ${response.status}`)
    }
    for await (const text of textOf(response, whole)) {
      // A piece ends where the next one begins a line, so the last one waits for more.
      const pieces = (rest + text).split(/[\r\n]+(?=data: )/)
      rest = pieces.pop()!
      for (const piece of pieces) {
        deliver(piece, (error) => {
          console.error('Parse error:', error)
          if (!whole) onError?.(error)
        })
      }
    }
  } catch (error) {
    console.error('请求失败：', error)
    onError?.(error)
  }
  deliver(rest, (error) => console.error('处理剩余buffer出错:', error))
  if (current === stream) current = undefined
  onDone?.()
}
