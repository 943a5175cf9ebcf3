import { onceWritten, run, table } from './db.ts'
import { Memory } from './memory.ts'

const VALID = 30 * 60_000
const MEGABYTE = 1024 * 1024

/** What somebody wanted to be written, as digests: under which name it came, and what it said. */
interface Written {
  name: string
  content: string
}
/** What was answered to users who have written something. Who lost the answer sends the same again, or a correction. */
const answered = new Memory<Buffer<ArrayBuffer>>(VALID, 64 * MEGABYTE)
const contents = new Memory<string>(VALID)

/** The same for after a restart: stored together with what was written, or not at all. */
interface Answered extends Written {
  id: number
  answer: string
  until: number
}
const answers = table<Answered>('answers', { name: 'text', content: 'text', answer: 'text', until: 'integer' }, ['until'])
/** Whoever saves something is answered in a few words. */
const LONGEST = 10_000

function remember({ name, content }: Written, answer: Buffer<ArrayBuffer>) {
  answered.set(answer, name)
  contents.set(content, name)
}
export function recallAnswers() {
  for (const { answer, ...written } of answers.all()) remember(written, Buffer.from(answer))
}

export function formerAnswer({ name, content }: Written) {
  const answer = answered.get(name)
  return answer && { answer, isSame: contents.get(name) === content }
}

export function keepAnswer(written: Written, answer: Buffer<ArrayBuffer>) {
  onceWritten(() => remember(written, answer))
  // Tokens are stored nowhere.
  if (answer.length > LONGEST || answer.includes('token":')) return
  run('DELETE FROM answers WHERE until < ?', [Date.now()])
  answers.insert({ ...written, answer: answer.toString(), until: Date.now() + VALID })
}
