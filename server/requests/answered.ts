import type { Context } from 'hono'
import { REPEATED } from '../../src/api/answers/envelope.ts'
import { canonicalText } from '../../src/api/sending/signature.ts'
import { digest } from '../people/sessions.ts'
import { refuse } from '../refusal.ts'
import { afterCommit, defineTable, run } from '../storage/db.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { CLOCK, namedSpace, nonceOf } from './headers.ts'

/** The nonces of the requests that were answered, for as long as their stamps are valid. */
const used = new ExpiringCache<true>(2 * CLOCK)

/** Refuses a nonce that was used before. A refused request does not use up its nonce and may be sent again. */
export function countOnce<T>(context: Context, answer: () => T): T {
  const nonce = nonceOf(context)
  if (!nonce || used.get(nonce)) refuse(REPEATED)
  const result = answer()
  used.set(true, nonce)
  return result
}

/** A phone may rest for hours before its user tries again. */
const VALID = 24 * 3_600_000
const MEGABYTE = 1024 * 1024

/** A writing request as two digests: `name` of its nonce, user and path, `content` of its data. */
interface Written {
  name: string
  content: string
}

/** undefined for requests that only read. A request that comes again has its first nonce, also with corrected data. */
export function writingRequest(context: Context, user: number | undefined, data: Record<string, string>): Written | undefined {
  const { method, path } = context.req
  const nonce = nonceOf(context)
  if (!nonce || method === 'GET') return undefined
  return { name: digest(JSON.stringify([nonce, user, namedSpace(context), method, path])), content: digest(canonicalText(data)) }
}

/** Answers to writing requests, each behind its `content`. A user whose answer was lost sends the same again, or a correction. */
const answered = new ExpiringCache<Buffer<ArrayBuffer>>(VALID, 64 * MEGABYTE)

/** A remembered answer for after a restart, stored in the same transaction as the changes of its request. */
interface Answered extends Written {
  id: number
  answer: string
  until: number
}
const answers = defineTable<Answered>('answers', { name: 'text', content: 'text', answer: 'text', until: 'integer' }, ['until'])
/** Longer answers are remembered only in memory, not in the database. */
const LONGEST = 10_000

const remember = ({ name, content }: Written, answer: Buffer<ArrayBuffer>) =>
  answered.set(Buffer.concat([Buffer.from(content), answer]), name)
export function recallAnswers() {
  for (const { answer, until, ...written } of answers.all()) if (until > Date.now()) remember(written, Buffer.from(answer))
}

export function formerAnswer({ name, content }: Written) {
  const kept = answered.get(name)
  // Digests have one length.
  return kept && { answer: kept.subarray(content.length), isSame: kept.toString('latin1', 0, content.length) === content }
}

/** `lasts`: also after a restart. Not for guests, so that they cannot fill the disk. */
export function keepAnswer(written: Written, answer: Buffer<ArrayBuffer>, lasts = true) {
  afterCommit(() => remember(written, answer))
  // An answer that contains a token is not stored in the database.
  if (!lasts || answer.length > LONGEST || answer.includes('token":')) return
  run('DELETE FROM answers WHERE until < ?', [Date.now()])
  answers.insert({ ...written, answer: answer.toString(), until: Date.now() + VALID })
}
