import type { Context, MiddlewareHandler } from 'hono'
import { refuse } from '../refusal.ts'

/** Reads the rest of the body after an early answer: unread bytes would break the connection and its next request. */
export const drainBody: MiddlewareHandler = async ({ req }, next) => {
  await next()
  if (!req.raw.bodyUsed) await req.raw.body?.pipeTo(new WritableStream()).catch(() => undefined)
}

/** Lets only requests pass whose body is not larger. */
export const limitBody =
  (maxSize: number, refuseBody: (context: Context) => Response): MiddlewareHandler =>
  async (context, next) => {
    const { raw } = context.req
    const contentLength = raw.headers.get('content-length')
    if (contentLength) return Number(contentLength) > maxSize ? refuseBody(context) : next()
    // Some phones and proxies send no content-length: the bytes are counted as they arrive.
    const parts: Uint8Array[] = []
    let size = 0
    for await (const part of (raw.body ?? []) as AsyncIterable<Uint8Array>) {
      size += part.length
      if (size <= maxSize) parts.push(part)
    }
    if (size > maxSize) return refuseBody(context)
    const { method, url, headers, signal } = raw
    if (raw.bodyUsed) context.req.raw = new Request(url, { method, headers: [...headers], body: Buffer.concat(parts), signal })
    return next()
  }

/** Limit for the fields of a request: a guest could send a million, and reading and sorting them takes seconds. */
const MAX_FIELDS = 1000

/** The values in the address or the form of a request. */
export async function readValues(context: Context): Promise<Record<string, string>> {
  if (context.req.method === 'GET') return Object.fromEntries(new URL(context.req.url).searchParams)
  if (context.req.header('content-type')?.startsWith('multipart/')) return {}
  const form = await context.req.text()
  if (form.split('&', MAX_FIELDS + 1).length > MAX_FIELDS) refuse(`一次最多提交${MAX_FIELDS}项内容`)
  // `URLSearchParams` replaces each "+" by itself, which takes seconds for millions.
  return Object.fromEntries(new URLSearchParams(form.split('+').join(' ')))
}
