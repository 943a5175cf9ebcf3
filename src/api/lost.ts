import { state } from '@/store'
import { cookieHeader } from '@/store/cookies'
import { md5 } from '@/utils/digest'
import type { Verb } from './table'

/** The nonces of writing requests whose answers were lost, by the group of their paths. */
const lost = new Map<string, Map<string, string>>()

/**
 * A request whose answer was lost has perhaps been done. When the user sends the same again, it keeps its nonce, and the server
 * answers once more instead of doing it twice. After any other of its group it is a new one: what was ticked, unticked and ticked
 * again is ticked. A guest's is always new.
 */
export function writingRequest(verb: Verb, path: string, form: string) {
  const group = path.split('/')[0]!
  const request = md5([state.user_info.user?.id, cookieHeader(), verb, path, form].join())
  const kept = lost.get(group)
  const nonce = kept?.get(request)
  if (nonce) kept!.delete(request)
  else lost.delete(group)
  return {
    nonce,
    answerLost(nonce: string) {
      if (state.user_info.token) lost.set(group, (lost.get(group) ?? new Map()).set(request, nonce))
    },
  }
}
