import type { Context, MiddlewareHandler } from 'hono'

/** An answer in the middle of a body would break the connection, with it and with the next request. */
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
    // Some phones and proxies do not tell beforehand how long it is.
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
