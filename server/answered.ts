import { onceWritten, run, table } from './db.ts'
import { Memory } from './memory.ts'

/** A phone may rest for hours before its user tries again. */
const VALID = 24 * 3_600_000
const MEGABYTE = 1024 * 1024

/** A writing request as two digests: `name` of its nonce, user and path, `content` of its data. */
interface Written {
  name: string
  content: string
}
/** Answers to writing requests. A user whose answer was lost sends the same again, or a correction. */
const answered = new Memory<Buffer<ArrayBuffer>>(VALID, 64 * MEGABYTE)

/** The same for after a restart: stored together with what was written, or not at all. */
interface Answered {
  id: number
  /** The request's digest. */
  request: string
  answer: string
  until: number
}
const answers = table<Answered>('answers', { request: 'text', answer: 'text', until: 'integer' }, ['until'])
/** Whoever saves something is answered in a few words. */
const LONGEST = 10_000

export function recallAnswers() {
  for (const { request, answer } of answers.all()) answered.set(Buffer.from(answer), request)
}
export const formerAnswer = (request: string) => answered.get(request)

export function keepAnswer(request: string, answer: Buffer<ArrayBuffer>) {
  onceWritten(() => answered.set(answer, request))
  // An answer with a token in it is not written down.
  if (answer.length > LONGEST || answer.includes('token":')) return
  run('DELETE FROM answers WHERE until < ?', [Date.now()])
  answers.insert({ request, answer: answer.toString(), until: Date.now() + VALID })
}
