import type { Context } from 'hono'
import { stream } from 'hono/streaming'

/** An answer that goes out piece by piece. */
export class Pieces {
  constructor(
    readonly pieces: object[],
    /** Called when the user stops the answer after `sent` pieces; only these are kept. */
    readonly stopped: (sent: number) => void,
  ) {}
}

/** Milliseconds between two pieces. */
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
