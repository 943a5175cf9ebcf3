import { refuse } from '../refusal.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { isPassword } from './accounts.ts'

const limits = {
  sentCode: '验证码发送过于频繁，请一小时后再试',
  wrongCode: '验证码错误次数过多，请一小时后再试',
  wrongPassword: '密码错误次数过多，请一小时后再试',
}
type Tried = keyof typeof limits

/** Tries in an hour. People need a few, guessing needs thousands. */
const MOST = 20
const counts = new ExpiringCache<{ times: number }>(3_600_000)

/** Counts what is tried with a number, an address or an account. */
export function countTry(tried: Tried, target: string | number) {
  const counted = counts.get(tried, target)
  if (counted) counted.times++
  else counts.set({ times: 1 }, tried, target)
}
export function refuseGuessing(tried: Tried, target: string | number) {
  if ((counts.get(tried, target)?.times ?? 0) >= MOST) refuse(limits[tried])
}

/** Whether the password is the one that is stored for the target. */
export function isRightPassword(target: string | number, password: string | undefined, stored: string | null | undefined): boolean {
  refuseGuessing('wrongPassword', target)
  const isRight = isPassword(password ?? '', stored ?? null)
  if (!isRight) countTry('wrongPassword', target)
  return isRight
}
