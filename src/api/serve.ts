import { awaitAnswer } from '@/container'
import { type HttpAnswer, request } from '@/phone/http'
import { network_timeout, server_base_url } from '@/settings'
import { drop } from './dropped'
import { encrypt } from './encrypt'
import type { Envelope } from './envelope'
import { writingRequest } from './lost'
import { fillLists, handleNewData } from './normalise'
import { begin, tellUnreachable } from './outcome'
import { isQuiet } from './quiet'
import type { Data, Verb } from './table'

/** A gateway between the phone and the server has given up waiting, or found nobody: the server may have done it all the same. */
const isGateways = ({ status }: HttpAnswer) => status >= 502 && status <= 504

async function send(verb: Verb, path: string, values: Record<string, string>) {
  const form = new URLSearchParams(values).toString()
  const inAddress = verb === 'get' && form
  const writing = verb === 'get' ? undefined : writingRequest(verb, path, form)
  const headers = encrypt(path, values, writing?.nonce)
  const answerLost = () => writing?.answerLost(headers['x-nembro-open-nonce'])
  try {
    const answer = await request({
      method: verb.toUpperCase(),
      url: server_base_url + path + (inAddress ? `?${form}` : ''),
      headers,
      body: verb === 'get' ? undefined : form,
      timeout: network_timeout,
    })
    if (isGateways(answer)) answerLost()
    return answer
  } catch (error) {
    answerLost()
    throw error
  }
}

/**
 * Asks the server. The user is told of every failure here; callers only branch on `code`.
 * An ended session never calls back: see `onRequestDropped`.
 */
export async function serve<T>(verb: Verb, path: string, data: Data = {}): Promise<Envelope<T>> {
  const values = handleNewData(data)
  /** The assistant's chat tells of its own failures. */
  const silent = path === 'aiChat/2.0'
  const asked = begin({ verb, path, values, silent })
  const answered = isQuiet() ? () => undefined : awaitAnswer()

  let answer: HttpAnswer
  try {
    answer = await asked.sent(send(verb, path, values))
    if (await asked.mustGoAgain(answer)) answer = await asked.sent(send(verb, path, values))
  } catch (error) {
    answered(true)
    if (silent) return drop()
    tellUnreachable()
    throw error
  }

  answered()
  try {
    const envelope = asked.read<T>(answer)
    if (!envelope) return drop()
    fillLists(envelope.data)
    return envelope
  } catch (error) {
    if (silent) return drop()
    throw error
  }
}
