import { dropRequest } from '@/api/answers/dropped'
import type { Envelope } from '@/api/answers/envelope'
import { nonceFor } from '@/api/answers/lost'
import { begin, tellUnreachable } from '@/api/answers/outcome'
import type { Data, Verb } from '@/api/table'
import { awaitAnswer } from '@/container'
import { type HttpAnswer, request } from '@/phone/http'
import { network_timeout, server_base_url } from '@/settings'
import { encrypt } from './encrypt'
import { fillLists, handleNewData } from './normalise'
import { isQuiet } from './quiet'

/** 502 to 504 come from a gateway, not from the server: the server may have handled the request all the same. */
const isGateways = ({ status }: HttpAnswer) => status >= 502 && status <= 504

async function send(verb: Verb, path: string, values: Record<string, string>) {
  const form = new URLSearchParams(values).toString()
  const inAddress = verb === 'get' && form
  const writing = verb === 'get' ? undefined : nonceFor(verb, path, form)
  const headers = encrypt(path, values, writing?.nonce)
  try {
    const answer = await request({
      method: verb.toUpperCase(),
      url: server_base_url + path + (inAddress ? `?${form}` : ''),
      headers,
      body: verb === 'get' ? undefined : form,
      timeout: network_timeout,
    })
    if (isGateways(answer)) writing?.onAnswerLost()
    return answer
  } catch (error) {
    writing?.onAnswerLost()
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
  const silent = path === 'aiChat/2.0'
  const asked = begin({ verb, path, values, silent })
  const answered = isQuiet() ? () => undefined : awaitAnswer()

  let answer: HttpAnswer
  try {
    answer = await asked.sent(send(verb, path, values))
    if (await asked.mustGoAgain(answer)) answer = await asked.sent(send(verb, path, values))
  } catch (error) {
    answered(true)
    if (silent) return dropRequest()
    tellUnreachable()
    throw error
  }

  answered()
  try {
    const envelope = asked.read<T>(answer)
    if (!envelope) return dropRequest()
    fillLists(envelope.data)
    return envelope
  } catch (error) {
    if (silent) return dropRequest()
    throw error
  }
}
