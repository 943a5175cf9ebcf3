import type { Context } from 'hono'
import { REPEATED_REQUEST } from '../../src/api/answers/envelope.ts'
import { canonicalText } from '../../src/api/sending/signature.ts'
import { digest } from '../people/sessions.ts'
import { refuse } from '../refusal.ts'
import { afterCommit, defineTable, run } from '../storage/db.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { MAX_CLOCK_SKEW, nonceOf, requestedSpaceId } from './headers.ts'

const MEGABYTE = 1024 * 1024
/** The nonces of the requests that were answered, for as long as their stamps are valid. */
const usedNonces = new ExpiringCache<true>(2 * MAX_CLOCK_SKEW, 128 * MEGABYTE)

/** Refuses a nonce that was used before. A refused request does not use up its nonce and may be sent again. */
export function acceptNonceOnce<T>(context: Context, answer: () => T): T {
  const nonce = nonceOf(context)
  if (!nonce || usedNonces.get(nonce)) refuse(REPEATED_REQUEST)
  const result = answer()
  usedNonces.set(true, nonce)
  return result
}

/** A phone may rest for hours before its user tries again. */
const ANSWER_LIFETIME = 24 * 3_600_000

/** A writing request as two digests: `name` of its nonce, user and path, `content` of its data. */
interface RequestDigests {
  name: string
  content: string
}

/** undefined for requests that only read. A request that comes again has its first nonce, also with corrected data. */
export function requestDigests(context: Context, user: number | undefined, data: Record<string, string>): RequestDigests | undefined {
  const { method, path } = context.req
  const nonce = nonceOf(context)
  if (!nonce || method === 'GET') return undefined
  return { name: digest(JSON.stringify([nonce, user, requestedSpaceId(context), method, path])), content: digest(canonicalText(data)) }
}

/** Answers to writing requests, each behind its `content`. A user whose answer was lost sends the same again, or a correction. */
const recentAnswers = new ExpiringCache<Buffer<ArrayBuffer>>(ANSWER_LIFETIME, 64 * MEGABYTE)

/** A remembered answer for after a restart, stored in the same transaction as the changes of its request. */
interface StoredAnswer extends RequestDigests {
  id: number
  answer: string
  until: number
}
const storedAnswers = defineTable<StoredAnswer>('answers', { name: 'text', content: 'text', answer: 'text', until: 'integer' }, ['until'])
/** Longer answers are remembered only in memory, not in the database. */
const MAX_STORED_LENGTH = 10_000

const cacheAnswer = ({ name, content }: RequestDigests, answer: Buffer<ArrayBuffer>) =>
  recentAnswers.set(Buffer.concat([Buffer.from(content), answer]), name)
export function loadStoredAnswers() {
  for (const { answer, until, ...digests } of storedAnswers.all()) if (until > Date.now()) cacheAnswer(digests, Buffer.from(answer))
}

export function previousAnswer({ name, content }: RequestDigests) {
  const cachedAnswer = recentAnswers.get(name)
  // Digests have one length.
  return (
    cachedAnswer && {
      answer: cachedAnswer.subarray(content.length),
      isSame: cachedAnswer.toString('latin1', 0, content.length) === content,
    }
  )
}

/** `isLasting`: also after a restart. Not for guests, so that they cannot fill the disk. */
export function saveAnswer(digests: RequestDigests, answer: Buffer<ArrayBuffer>, isLasting = true) {
  afterCommit(() => cacheAnswer(digests, answer))
  // An answer that contains a token is not stored in the database.
  if (!isLasting || answer.length > MAX_STORED_LENGTH || answer.includes('token":')) return
  run('DELETE FROM answers WHERE until < ?', [Date.now()])
  storedAnswers.insert({ ...digests, answer: answer.toString(), until: Date.now() + ANSWER_LIFETIME })
}
