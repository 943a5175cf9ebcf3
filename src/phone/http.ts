import { isNative } from '@/utils/native'

export interface HttpRequest {
  method: string
  url: string
  headers?: Record<string, string>
  body?: string | FormData
  /** In milliseconds, for the whole request. */
  timeout: number
}

export interface HttpAnswer {
  status: number
  /** The names are in lower case. */
  headers: Record<string, string>
  body: unknown
}

/** The parsed JSON, or the text itself if it is not JSON. */
export function parseBody(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** A browser leaves out the `cookie` header and sends the page's own cookies. */
async function sendByBrowser({ method, url, headers, body, timeout }: HttpRequest): Promise<HttpAnswer> {
  const controller = new AbortController()
  const timer = setTimeout(() => controller.abort(), timeout)
  try {
    const answer = await fetch(url, { method, headers, body, signal: controller.signal })
    return { status: answer.status, headers: Object.fromEntries(answer.headers), body: parseBody(await answer.text()) }
  } finally {
    clearTimeout(timer)
  }
}

async function sendByPhone({ method, url, headers, body, timeout }: HttpRequest): Promise<HttpAnswer> {
  const { CapacitorHttp } = await import('@capacitor/core')
  const answer = await CapacitorHttp.request({ method, url, headers, data: body, connectTimeout: timeout, readTimeout: timeout })
  return {
    status: answer.status,
    headers: Object.fromEntries(Object.entries(answer.headers).map(([name, value]) => [name.toLowerCase(), value])),
    body: typeof answer.data === 'string' ? parseBody(answer.data) : answer.data,
  }
}

/** Rejects when no answer came in time. */
export const request = (options: HttpRequest): Promise<HttpAnswer> =>
  // The plugin would need a form with files as one long text, so the web view sends it.
  isNative() && !(options.body instanceof FormData) ? sendByPhone(options) : sendByBrowser(options)
