import { canonicalText, signature } from '../src/api/sending/signature.ts'

export interface AskOptions {
  token?: string
  /** Sent instead of the correct headers, for example with a wrong signature. */
  headers?: Record<string, string>
}
type Send = (path: string, options: { method: string; body?: string; headers: Record<string, string> }) => Response | Promise<Response>

/** Sends a signed request like the app does, without the app. */
export const signedSender =
  (send: Send) =>
  (verb: string, path: string, data: Record<string, string> = {}, { token = '', headers }: AskOptions = {}) => {
    const timestamp = String(Date.now())
    const form = new URLSearchParams(data).toString()
    return send(`/api/${path}${verb === 'get' && form ? `?${form}` : ''}`, {
      method: verb.toUpperCase(),
      body: verb === 'get' ? undefined : form,
      headers: {
        'content-type': 'application/x-www-form-urlencoded',
        authorization: `Bearer ${token}`,
        'x-nembro-open-timestamp': timestamp,
        'x-nembro-open-nonce': crypto.randomUUID(),
        'x-nembro-open-signature': signature(path, timestamp, canonicalText(data)),
        ...headers,
      },
    })
  }

/** Sends a request and reads the envelope of its answer. Only the streamed answer has none. */
export const createRequester =
  (send: Send) =>
  async (...request: Parameters<ReturnType<typeof signedSender>>) => {
    const response = await signedSender(send)(...request)
    const body = await response.json()
    return { status: response.status, renewed: response.headers.get('authorization')?.slice(7), ...body }
  }
