import type { Context } from 'hono'
import { stream } from 'hono/streaming'
import type { Words } from './model.ts'

/** An answer that goes out piece by piece. */
export class Pieces {
  constructor(
    /** The question's name. Each piece carries it. */
    readonly chat_id: string,
    /** Begins the answer. The signal tells that the user has stopped it. */
    readonly answer: (signal: AbortSignal) => AsyncGenerator<Words>,
    /** Called at the end with what the user has received, also when they stop the answer or nothing comes. */
    readonly keep: (received: { answer: string; thoughts: string }) => void,
  ) {}
}

export async function sendPieces(context: Context, { chat_id, answer, keep }: Pieces): Promise<Response> {
  const stop = new AbortController()
  context.req.raw.signal.addEventListener('abort', () => stop.abort())
  const pieces = answer(stop.signal)
  const received = { answer: '', thoughts: '' }
  // An answer that fails before its first piece is refused like any other request.
  let piece = await pieces.next().catch((error) => {
    keep(received)
    throw error
  })
  context.header('content-type', 'text/event-stream; charset=utf-8')
  context.header('cache-control', 'no-cache')
  return stream(context, async (phone) => {
    phone.onAbort(() => stop.abort())
    while (!piece.done && !stop.signal.aborted) {
      await phone.write(`data: ${JSON.stringify({ chat_id, ...piece.value })}\n\n`)
      const { ends_thoughts: text } = piece.value
      if (text !== undefined) Object.assign(received, { thoughts: received.thoughts + received.answer.slice(text.length), answer: text })
      received.answer += piece.value.result ?? ''
      received.thoughts += piece.value.think_result ?? ''
      piece = await pieces.next()
    }
    keep(received)
  })
}
