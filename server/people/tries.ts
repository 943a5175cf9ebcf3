import { refuse } from '../refusal.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { isPassword } from './accounts.ts'

/** Tries in an hour. People need a few, guessing needs thousands. */
const MAX_TRIES = 20
/** The limit for tries that cost the firm money. */
const MAX_PAID_TRIES = 200

const limits = {
  sentCode: { max: MAX_TRIES, message: '验证码发送过于频繁，请一小时后再试' },
  codeForNewNumber: { max: MAX_PAID_TRIES, message: '验证码发送过于频繁，请一小时后再试' },
  modelQuestion: { max: MAX_PAID_TRIES, message: '提问过于频繁，请一小时后再试' },
  signingInvitation: { max: MAX_PAID_TRIES, message: '签署邀请发送过于频繁，请一小时后再试' },
  wrongCode: { max: MAX_TRIES, message: '验证码错误次数过多，请一小时后再试' },
  wrongPassword: { max: MAX_TRIES, message: '密码错误次数过多，请一小时后再试' },
}
type TryKind = keyof typeof limits

const counts = new ExpiringCache<{ times: number }>(3_600_000, 128 * 1024 * 1024)

/** Counts what is tried with a number, an address or an account. */
export function countTry(kind: TryKind, target: string | number) {
  const count = counts.get(kind, target)
  if (count) count.times++
  else counts.set({ times: 1 }, kind, target)
}
export function refuseMoreTries(kind: TryKind, target: string | number) {
  const { max, message } = limits[kind]
  if ((counts.get(kind, target)?.times ?? 0) >= max) refuse(message)
}
/** For tries that count even if they succeed. */
export function limitTries(kind: TryKind, target: string | number) {
  refuseMoreTries(kind, target)
  countTry(kind, target)
}

/** Whether the password is the one that is stored for the target. */
export function isRightPassword(target: string | number, password: string | undefined, storedHash: string | null | undefined): boolean {
  refuseMoreTries('wrongPassword', target)
  const isRight = isPassword(password ?? '', storedHash ?? null)
  if (!isRight) countTry('wrongPassword', target)
  return isRight
}
