import { type Call, type GuestCall, withMessage } from '../call.ts'
import { isDemo } from '../demo/isDemo.ts'
import { createUser } from '../organisation/spaces.ts'
import { refuse } from '../refusal.ts'
import { changeCalendarPath } from '../schedule/subscription.ts'
import { hashPassword, isDigest, toProfile, type User, users } from './accounts.ts'
import { checkCode, smsPurposes } from './codes.ts'
import { emailPattern, needFreeMobile } from './contactData.ts'
import { isProved, saveProof } from './proofs.ts'
import { endSessionsOf, startSession } from './sessions.ts'
import { isRightPassword } from './tries.ts'

const linkableIds = ['wx_openid', 'wxapp_openid', 'apple_openid'] as const

/** Links account ids that this very phone has proved through their provider; others are passed over. */
function linkAccounts(account: User, data: Record<string, string>) {
  for (const field of linkableIds) {
    const id = data[field]
    if (!id || !data.device_id || !isProved(data.device_id, field, id)) continue
    for (const previousOwner of users.all({ [field]: id })) users.update(previousOwner.id, { [field]: '' })
    users.update(account.id, { [field]: id })
  }
}

function startSignIn(account: User, data: Record<string, string> = {}) {
  linkAccounts(account, data)
  const user = users.get(account.id)!
  return { token: startSession(user), user_info: toProfile(user) }
}

export function login({ data }: GuestCall) {
  if (data.mobile !== undefined) {
    const account = users.find({ mobile: data.mobile, bind_mobile: 1 })
    if (!account) refuse('该手机号未注册')
    checkCode(data.mobile, smsPurposes[4]!, data.code)
    return startSignIn(account)
  }
  const { email: name = '', password } = data
  const account = name ? (users.find({ email: name }) ?? users.find({ mobile: name, bind_mobile: 1 })) : undefined
  if (!isRightPassword(name, password, account?.password) || !account) refuse('账号或密码错误')
  return startSignIn(account, data)
}

export function register({ data }: GuestCall) {
  const { email: address = '', mobile: number = '', name = '', lawfirm = '', password, reg_from = '' } = data
  if (!name.trim()) refuse('姓名不能为空')
  if (!emailPattern.test(address)) refuse('邮箱格式不正确')
  if (users.find({ email: address })) refuse('该邮箱已注册')
  if (!isDigest(password)) refuse('密码不能为空')
  needFreeMobile(number)
  checkCode(number, smsPurposes[6]!, data.code)
  return startSignIn(
    createUser({ real_name: name, email: address, mobile: number, bind_mobile: 1, lawfirm, password: hashPassword(password), reg_from }),
    data,
  )
}

export function simpleRegister({ data }: GuestCall) {
  const { mobile: number = '', name = '', lawfirm = '', reg_from = '' } = data
  if (!name.trim()) refuse('姓名不能为空')
  needFreeMobile(number)
  checkCode(number, smsPurposes[6]!, data.code)
  return startSignIn(createUser({ real_name: name, mobile: number, bind_mobile: 1, lawfirm, reg_from }))
}

/** Signs in with a linked provider account. A new user may link the account from this phone for a while. */
function signInByProvider(field: (typeof linkableIds)[number], id: string | undefined, { device_id }: Record<string, string>) {
  if (!id) refuse('授权失败，请重试')
  if (device_id) saveProof(device_id, field, id)
  return startSignIn(users.find({ [field]: id }) ?? refuse('该账号未注册或未绑定，请先注册账号'))
}

/** The demonstration's own WeChat vouches for its accounts with this token. */
const isWechatAccount = ({ wxapp_openid, access_token }: Record<string, string>) =>
  isDemo && Boolean(wxapp_openid) && access_token === `demo-${wxapp_openid}`

/** An id alone proves nothing; only those of the demonstration's own Apple are taken at their word. */
const isAppleAccount = ({ apple_openid = '' }: Record<string, string>) => isDemo && apple_openid.startsWith('demo-')

export const signInByWechat = ({ data }: GuestCall) =>
  signInByProvider('wxapp_openid', isWechatAccount(data) ? data.wxapp_openid : undefined, data)
export const signInByApple = ({ data }: GuestCall) =>
  signInByProvider('apple_openid', isAppleAccount(data) ? data.apple_openid : undefined, data)

export function linkWechat({ data, user: account }: Call) {
  if (!isWechatAccount(data)) refuse('授权失败，请重试')
  const linkedUser = users.find({ wxapp_openid: data.wxapp_openid })
  if (linkedUser && linkedUser.id !== account.id) refuse('该微信已绑定其他账号')
  users.update(account.id, { wxapp_openid: data.wxapp_openid })
  return withMessage('绑定成功')
}

/** Ends the user's other sessions too and changes the calendar's address, in case others knew the former password. */
export function changePassword(account: User, password: string, exceptSessionId?: number) {
  users.update(account.id, { password: hashPassword(password) })
  endSessionsOf(account, exceptSessionId)
  changeCalendarPath(account.id)
}
