import { randomInt } from 'node:crypto'
import { refuse } from '../refusal.ts'
import { defineTable, run } from '../storage/db.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { now } from '../time.ts'
import { printForOperator } from './letters.ts'
import { countTry, refuseGuessing } from './tries.ts'

interface Code {
  id: number
  /** The number or address to which it went. */
  target: string
  purpose: string
  code: string
  expires: number
  sent_at: string
}
export const codes = defineTable<Code>('codes', { target: 'text', purpose: 'text', code: 'text', expires: 'integer', sent_at: 'text' }, [
  'target',
  'expires',
])

const CODE_LIFETIME = 10 * 60_000
const MAX_TRIES = 5
/** Wrong tries with each code. */
const wrongTries = new ExpiringCache<number>(CODE_LIFETIME)

export function limitSending(target: string) {
  refuseGuessing('sentCode', target)
  countTry('sentCode', target)
}

/** Sends a code with the words around it. */
export function sendCode(target: string, purpose: string, toText = (code: string) => `验证码 ${code}`): Code {
  limitSending(target)
  run('DELETE FROM codes WHERE expires < ?', [Date.now()])
  codes.remove({ target, purpose })
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  printForOperator(target, toText(code))
  return codes.insert({ target, purpose, code, expires: Date.now() + CODE_LIFETIME, sent_at: now() })
}

/** A code counts once, for its target and purpose alone. */
export function checkCode(target: string, purpose: string, code: string | undefined) {
  const storedCode = codes.find({ target, purpose })
  if (!storedCode || storedCode.expires < Date.now()) refuse('验证码已过期，请重新获取')
  refuseGuessing('wrongCode', target)
  const tries = wrongTries.get(storedCode.id) ?? 0
  if (tries >= MAX_TRIES) refuse('错误次数过多，请重新获取验证码')
  if (storedCode.code !== code) {
    wrongTries.set(tries + 1, storedCode.id)
    countTry('wrongCode', target)
    refuse('验证码错误')
  }
  codes.remove({ id: storedCode.id })
}

export const activationAddress = (site: string, email: string, code: string) =>
  `${site}activate?email=${encodeURIComponent(email)}&code=${code}`

export const latestCodes = () => codes.all({}, 'ORDER BY id DESC LIMIT 50')
