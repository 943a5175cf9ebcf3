import type { Context } from 'hono'
import { stream } from 'hono/streaming'

/** An answer that goes out piece by piece. */
export class Pieces {
  constructor(
    readonly pieces: object[],
    /** What is left of it when the user stops it after so many pieces. */
    readonly stopped: (sent: number) => void,
  ) {}
}

/** Milliseconds. */
const PAUSE = 100

export function sendPieces(context: Context, { pieces, stopped }: Pieces): Response {
  context.header('content-type', 'text/event-stream; charset=utf-8')
  context.header('cache-control', 'no-cache')
  return stream(context, async (answer) => {
    for (const [sent, piece] of pieces.entries()) {
      if (sent) await answer.sleep(PAUSE)
      if (answer.aborted) return stopped(sent)
      await answer.write(`data: ${JSON.stringify(piece)}\n\n`)
    }
  })
}
