import { dropRequest } from '@/api/answers/droppedRequests'
import type { Envelope } from '@/api/answers/envelope'
import { nonceFor } from '@/api/answers/nonces'
import { createAnswerHandler, notifyUnreachable } from '@/api/answers/outcome'
import type { Data, Verb } from '@/api/table'
import { startLoading } from '@/container'
import { type HttpAnswer, request } from '@/phone/http'
import { network_timeout, server_base_url } from '@/settings'
import { encrypt } from './encrypt'
import { fillLists, handleNewData } from './normalise'
import { isQuiet } from './quiet'

/** 502 to 504 come from a gateway, not from the server: the server may have handled the request all the same. */
const isGatewayError = ({ status }: HttpAnswer) => status >= 502 && status <= 504

async function send(verb: Verb, path: string, values: Record<string, string>) {
  const form = new URLSearchParams(values).toString()
  const hasQuery = verb === 'get' && form
  const writeRequest = verb === 'get' ? undefined : nonceFor(verb, path, form)
  const headers = encrypt(path, values, writeRequest?.nonce)
  try {
    const answer = await request({
      method: verb.toUpperCase(),
      url: server_base_url + path + (hasQuery ? `?${form}` : ''),
      headers,
      body: verb === 'get' ? undefined : form,
      timeout: network_timeout,
    })
    if (isGatewayError(answer)) writeRequest?.onAnswerLost()
    return answer
  } catch (error) {
    writeRequest?.onAnswerLost()
    throw error
  }
}

/**
 * Sends a request and shows every error to the user; callers only check `code`.
 * If the session has ended, the promise never settles: see `onRequestDropped`.
 */
export async function serve<T>(verb: Verb, path: string, data: Data = {}): Promise<Envelope<T>> {
  const values = handleNewData(data)
  /** The assistant's chat shows its own error messages. */
  const isSilent = path === 'aiChat/2.0'
  const answerHandler = createAnswerHandler({ verb, path, values, isSilent })
  const stopLoading = isQuiet() ? () => undefined : startLoading()

  let answer: HttpAnswer
  try {
    answer = await answerHandler.receive(send(verb, path, values))
    if (await answerHandler.mustResend(answer)) answer = await answerHandler.receive(send(verb, path, values))
  } catch (error) {
    stopLoading(true)
    if (isSilent) return dropRequest()
    notifyUnreachable()
    throw error
  }

  stopLoading()
  try {
    const envelope = answerHandler.readEnvelope<T>(answer)
    if (!envelope) return dropRequest()
    fillLists(envelope.data)
    return envelope
  } catch (error) {
    if (isSilent) return dropRequest()
    throw error
  }
}
