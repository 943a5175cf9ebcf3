import { randomInt } from 'node:crypto'
import { DeferredAnswer, withMessage } from '../call.ts'
import { findChoice } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { defineTable, run } from '../storage/db.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { now } from '../time.ts'
import { users } from './accounts.ts'
import { deliver, wayTo } from './delivery.ts'
import { countTry, limitTries, refuseMoreTries } from './tries.ts'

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

/** Makes a code in place of the former one. */
export function createCode(target: string, purpose: string): Code {
  limitTries('sentCode', target)
  run('DELETE FROM codes WHERE expires < ?', [Date.now()])
  codes.remove({ target, purpose })
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  return codes.insert({ target, purpose, code, expires: Date.now() + CODE_LIFETIME, sent_at: now() })
}

export const codeText = (code: string) => `验证码 ${code}`
/** Sends a code with the words around it. The answer waits for the service, and says `message` only if it took the code. */
export function sendCode(target: string, purpose: string, message = '验证码已发送', toText = codeText) {
  const { id, code } = createCode(target, purpose)
  const isSent = deliver(target, toText(code))
  return new DeferredAnswer(async () => withMessage((await isSent) ? message : '暂时无法发送，请联系管理员获取', { id }))
}

/** A code counts for its target and purpose alone, and only once unless it is `reusable`. */
export function checkCode(target: string, purpose: string, code: string | undefined, reusable = false) {
  if (!code) refuse('请输入验证码')
  const storedCode = codes.find({ target, purpose })
  if (!storedCode || storedCode.expires < Date.now()) refuse('验证码已过期，请重新获取')
  refuseMoreTries('wrongCode', target)
  const tries = wrongTries.get(storedCode.id) ?? 0
  if (tries >= MAX_TRIES) refuse('错误次数过多，请重新获取验证码')
  if (storedCode.code !== code) {
    wrongTries.set(tries + 1, storedCode.id)
    countTry('wrongCode', target)
    refuse('验证码错误')
  }
  if (!reusable) codes.remove({ id: storedCode.id })
}

export const mobilePattern = /^1[1-9]\d{9}$/

/** The purposes of SMS codes by the numbers that the app sends. */
export const smsPurposes: Record<string, string> = { 1: 'team', 2: 'firm', 3: 'mobile', 4: 'login', 5: 'password', 6: 'register' }

/** Sends a code by SMS for one purpose. */
export function sendSmsCode({ mobile: number = '', type = '' }: Record<string, string>) {
  const purpose = findChoice(smsPurposes, type)
  if (!purpose) refuse('验证码类型有误')
  if (!mobilePattern.test(number)) refuse('请填写正确的手机号')
  const answer = sendCode(number, purpose)
  // Guests can name any number, and the firm pays for each SMS: all numbers without an account share one limit.
  if (wayTo(number) && !users.find({ mobile: number, bind_mobile: 1 })) limitTries('codeForNewNumber', '')
  return answer
}

export const activationAddress = (site: string, email: string, code: string) =>
  `${site}activate?email=${encodeURIComponent(email)}&code=${code}`

export const latestCodes = () => codes.all({}, 'ORDER BY id DESC LIMIT 50')
