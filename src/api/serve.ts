import { awaitAnswer } from '@/container'
import { type HttpAnswer, request } from '@/phone/http'
import { network_timeout, server_base_url } from '@/settings'
import { state } from '@/store'
import { md5 } from '@/utils/digest'
import { drop } from './dropped'
import { encrypt } from './encrypt'
import type { Envelope } from './envelope'
import { fillLists, handleNewData } from './normalise'
import { begin, tellUnreachable } from './outcome'
import { isQuiet } from './quiet'
import type { Data, Verb } from './table'

/**
 * The nonces of writing requests whose answers were lost. Perhaps they have been done: when the user sends the same again,
 * it keeps its nonce, and the server answers once more instead of doing it twice.
 */
const unanswered = new Map<string, string>()

async function send(verb: Verb, path: string, values: Record<string, string>) {
  const form = new URLSearchParams(values).toString()
  const inAddress = verb === 'get' && form
  const same = verb === 'get' ? '' : md5([state.user_info.user?.id, verb, path, form].join())
  const headers = encrypt(path, values, unanswered.get(same))
  unanswered.delete(same)
  try {
    return await request({
      method: verb.toUpperCase(),
      url: server_base_url + path + (inAddress ? `?${form}` : ''),
      headers,
      body: verb === 'get' ? undefined : form,
      timeout: network_timeout,
    })
  } catch (error) {
    if (same) unanswered.set(same, headers['x-nembro-open-nonce'])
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
