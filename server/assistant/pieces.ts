import type { Context } from 'hono'
import { stream } from 'hono/streaming'

/** An answer that goes out piece by piece. */
export class Pieces {
  constructor(
    readonly pieces: object[],
    /** Called when the user stops the answer after `sentCount` pieces; only these are kept. */
    readonly onStop: (sentCount: number) => void,
  ) {}
}

/** Milliseconds between two pieces. */
const PAUSE = 100

export function sendPieces(context: Context, { pieces, onStop }: Pieces): Response {
  context.header('content-type', 'text/event-stream; charset=utf-8')
  context.header('cache-control', 'no-cache')
  return stream(context, async (answer) => {
    for (const [sentCount, piece] of pieces.entries()) {
      if (sentCount) await answer.sleep(PAUSE)
      if (answer.aborted) return onStop(sentCount)
      await answer.write(`data: ${JSON.stringify(piece)}\n\n`)
    }
  })
}
