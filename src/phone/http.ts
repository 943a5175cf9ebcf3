export interface HttpRequest {
  method: string
  url: string
  headers?: Record<string, string>
  body?: string | FormData
  timeout?: number
  signal?: AbortSignal
}
export interface HttpAnswer {
  status: number
  headers: Record<string, string>
  body: unknown
}
const refused = new Set(['cookie'])
const parsed = (text: string): unknown => {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
export async function request({ method, url, headers = {}, body, timeout = 60_000, signal }: HttpRequest): Promise<HttpAnswer> {
  const allowed = Object.entries(headers).filter(([name]) => !refused.has(name.toLowerCase()))
  const limit = AbortSignal.timeout(timeout)
  const answer = await fetch(url, { method, headers: allowed, body, signal: signal ? AbortSignal.any([signal, limit]) : limit })
  return { status: answer.status, headers: Object.fromEntries(answer.headers), body: parsed(await answer.text()) }
}
