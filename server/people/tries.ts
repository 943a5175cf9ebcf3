import { refuse } from '../refusal.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { isPassword } from './accounts.ts'

const limitMessages = {
  sentCode: '验证码发送过于频繁，请一小时后再试',
  wrongCode: '验证码错误次数过多，请一小时后再试',
  wrongPassword: '密码错误次数过多，请一小时后再试',
}
type TryKind = keyof typeof limitMessages

/** Tries in an hour. People need a few, guessing needs thousands. */
const MAX_TRIES = 20
const counts = new ExpiringCache<{ times: number }>(3_600_000, 128 * 1024 * 1024)

/** Counts what is tried with a number, an address or an account. */
export function countTry(kind: TryKind, target: string | number) {
  const count = counts.get(kind, target)
  if (count) count.times++
  else counts.set({ times: 1 }, kind, target)
}
export function refuseGuessing(kind: TryKind, target: string | number) {
  if ((counts.get(kind, target)?.times ?? 0) >= MAX_TRIES) refuse(limitMessages[kind])
}

/** Whether the password is the one that is stored for the target. */
export function isRightPassword(target: string | number, password: string | undefined, storedHash: string | null | undefined): boolean {
  refuseGuessing('wrongPassword', target)
  const isRight = isPassword(password ?? '', storedHash ?? null)
  if (!isRight) countTry('wrongPassword', target)
  return isRight
}
