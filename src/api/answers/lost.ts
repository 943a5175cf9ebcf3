import { newNonce } from '@/api/sending/encrypt'
import type { Verb } from '@/api/table'
import { state } from '@/store'
import { cookieHeader } from '@/store/cookies'
import { md5 } from '@/utils/digest'
import { onRequestDropped } from './dropped'

/** The nonces of writing requests whose answers were lost, by the group of their paths. */
const lost = new Map<string, Map<string, string>>()

/**
 * The nonces of a form's POST requests, by path. The form sends the same ones until a save is accepted,
 * so that the server stores only one record, even if the user changes the form between two attempts.
 */
export type Creation = Record<string, string>
let current: Creation | undefined
// What was dropped is never answered.
onRequestDropped(() => (current = undefined))

/** POST requests belong to `creation` until `send` is answered. */
export function sendCreation<T>(creation: Creation, send: () => Promise<T> | undefined) {
  current = creation
  const asked = send()
  const over = () => {
    if (current === creation) current = undefined
  }
  if (asked) asked.then(over, over)
  else over()
  return asked
}

/**
 * A request that is repeated because its answer was lost keeps its nonce, so that the server does it only once.
 * After another request of its group it gets a new nonce: tick, untick and tick again must end ticked.
 */
export function nonceFor(verb: Verb, path: string, form: string) {
  const group = path.split('/')[0]!
  const request = md5([state.user_info.user?.id, cookieHeader(), verb, path, form].join())
  const kept = lost.get(group)
  const creation = verb === 'post' ? current : undefined
  const former = kept?.get(request)
  const nonce = former ?? creation?.[path] ?? newNonce()
  if (creation) creation[path] = nonce
  if (former) kept!.delete(request)
  else lost.delete(group)
  return { nonce, answerLost: () => void lost.set(group, (lost.get(group) ?? new Map()).set(request, nonce)) }
}
