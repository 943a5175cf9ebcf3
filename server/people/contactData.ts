import { type Call, type MessageAnswer, withMessage } from '../call.ts'
import { refuse } from '../refusal.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { randomName } from '../storage/secrets.ts'
import { users } from './accounts.ts'
import { activationAddress, checkCode, codes, mobilePattern, sendCode, smsPurposes } from './codes.ts'
import { isProved, saveProof } from './proofs.ts'
import { limitTries } from './tries.ts'

export const emailPattern = /^(?=.{1,254}$)[\w-]+(\.[\w-]+)*@([\w-]+\.)+[a-zA-Z]{2,7}$/

export function needFreeMobile(number: string) {
  if (!mobilePattern.test(number)) refuse('请填写正确的手机号')
  if (users.find({ mobile: number, bind_mobile: 1 })) refuse('该手机号已注册')
}

const UNBIND = 'unbind mobile'

export function sendUnbindCode({ user: account }: Call) {
  if (!account.email) refuse('请先绑定邮箱')
  return sendCode(account.email, UNBIND, '验证码已发送至您的邮箱')
}

export function bindMobile({ data, user: account }: Call) {
  const { mobile: number = '', code, operate_type, check_type } = data
  if (operate_type === 'cancel') {
    const target = check_type === 'email' ? account.email : account.mobile
    checkCode(target, check_type === 'email' ? UNBIND : smsPurposes[3]!, code)
    if (!account.email) refuse('请先绑定邮箱，否则将无法登录')
    users.update(account.id, { bind_mobile: 0 })
    return withMessage('解绑成功')
  }
  // The former number must agree first: a session alone must not be enough to take over an account.
  if (account.bind_mobile) refuse('请先解绑当前手机号')
  checkCode(number, smsPurposes[3]!, code)
  needFreeMobile(number)
  users.update(account.id, { mobile: number, bind_mobile: 1 })
  return withMessage('绑定成功')
}

// An address is proved in two steps: the first one's proof comes along with the second.
const EMAIL = 'email'
const NEW_EMAIL = 'new email'

export function sendVerify({ data, user: account }: Call) {
  const { email: address = '', ver_id = '', ver_code = '' } = data
  if (!emailPattern.test(address)) refuse('邮箱格式不正确')
  const isSecond = Boolean(ver_id)
  if (isSecond && !isProved(account.id, EMAIL, ver_id, ver_code)) refuse('安全验证已失效，请重新开始')
  if (!isSecond && account.email && address !== account.email) refuse('请先验证当前邮箱')
  // An account without an address can name anybody's.
  limitTries('sentCode', account.id)
  return sendCode(address, `${isSecond ? NEW_EMAIL : EMAIL} ${account.id}`)
}

/** A right code counts once. Its answer is remembered: the request comes again if it was lost. */
const recentAnswers = new ExpiringCache<MessageAnswer>(10 * 60_000)
export function checkVerify(call: Call) {
  const { data, id, user: account } = call
  const cacheKey = [account.id, id, data.code ?? '', data.email ?? '']
  const answer = recentAnswers.get(...cacheKey) ?? verify(call)
  recentAnswers.set(answer, ...cacheKey)
  return answer
}
function verify({ data, id, user: account }: Call) {
  const sentCode = codes.get(id)
  const isSecond = data.email !== undefined
  if (!sentCode || (isSecond && sentCode.target !== data.email)) refuse('验证码已过期，请重新获取')
  checkCode(sentCode.target, `${isSecond ? NEW_EMAIL : EMAIL} ${account.id}`, data.code)
  // Only the owner of the address learns that it has an account.
  if (users.all({ email: sentCode.target }).some((other) => other.id !== account.id)) refuse('该邮箱已被使用')
  if (isSecond) {
    users.update(account.id, { email: sentCode.target, active: 1 })
    return withMessage('操作成功')
  }
  const ver_code = randomName()
  saveProof(account.id, EMAIL, sentCode.id, ver_code)
  return withMessage('验证成功', { ver_id: sentCode.id, ver_code })
}

export function sendActivation({ user: account, site }: Call) {
  if (!account.email) refuse('请先绑定邮箱')
  const toText = (code: string) => `激活邮箱 ${activationAddress(site, account.email, code)}`
  return sendCode(account.email, 'activate', '激活邮件已发送，请查收', toText)
}
