import type { Context, MiddlewareHandler } from 'hono'

/** Reads the rest of the body after an early answer: unread bytes would break the connection and its next request. */
export const readToEnd: MiddlewareHandler = async ({ req }, next) => {
  await next()
  if (!req.raw.bodyUsed) await req.raw.body?.pipeTo(new WritableStream()).catch(() => undefined)
}

/** Lets only requests pass whose body is not larger. */
export const upTo =
  (largest: number, refused: (context: Context) => Response): MiddlewareHandler =>
  async (context, next) => {
    const { raw } = context.req
    const told = raw.headers.get('content-length')
    if (told) return Number(told) > largest ? refused(context) : next()
    // Some phones and proxies send no content-length: the bytes are counted as they arrive.
    const parts: Uint8Array[] = []
    let size = 0
    for await (const part of (raw.body ?? []) as AsyncIterable<Uint8Array>) {
      size += part.length
      if (size <= largest) parts.push(part)
    }
    if (size > largest) return refused(context)
    const { method, url, headers, signal } = raw
    if (raw.bodyUsed) context.req.raw = new Request(url, { method, headers: [...headers], body: Buffer.concat(parts), signal })
    return next()
  }
