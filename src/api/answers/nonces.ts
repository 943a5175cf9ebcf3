import { newNonce } from '@/api/sending/encrypt'
import type { Verb } from '@/api/table'
import { state } from '@/store'
import { cookieHeader } from '@/store/cookies'
import { md5 } from '@/utils/digest'
import { onRequestDropped } from './droppedRequests'

/** The nonces of writing requests whose answers were lost, by the group of their paths. */
const lostNonces = new Map<string, Map<string, string>>()

/**
 * The nonces of a form's POST requests, by path. The form sends the same ones until a save is accepted,
 * so that the server stores only one record, even if the user changes the form between two attempts.
 */
export type CreationNonces = Record<string, string>
let currentCreation: CreationNonces | undefined
// What was dropped is never answered.
onRequestDropped(() => (currentCreation = undefined))

/** POST requests belong to `creationNonces` until `send` is answered. */
export function sendCreation<T>(creationNonces: CreationNonces, send: () => Promise<T> | undefined) {
  currentCreation = creationNonces
  const request = send()
  const endCreation = () => {
    if (currentCreation === creationNonces) currentCreation = undefined
  }
  if (request) request.then(endCreation, endCreation)
  else endCreation()
  return request
}

/**
 * A request that is repeated because its answer was lost keeps its nonce, so that the server does it only once.
 * After another request of its group it gets a new nonce: tick, untick and tick again must end ticked.
 */
export function nonceFor(verb: Verb, path: string, form: string) {
  const group = path.split('/')[0]!
  const requestDigest = md5([state.user_info.user?.id, cookieHeader(), verb, path, form].join())
  const groupNonces = lostNonces.get(group)
  const creationNonces = verb === 'post' ? currentCreation : undefined
  const lostNonce = groupNonces?.get(requestDigest)
  const nonce = lostNonce ?? creationNonces?.[path] ?? newNonce()
  if (creationNonces) creationNonces[path] = nonce
  if (lostNonce) groupNonces!.delete(requestDigest)
  else lostNonces.delete(group)
  return { nonce, onAnswerLost: () => void lostNonces.set(group, (lostNonces.get(group) ?? new Map()).set(requestDigest, nonce)) }
}
