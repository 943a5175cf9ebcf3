import { errors } from 'jose'
import { type Call, DeferredAnswer, type GuestCall, withMessage } from '../call.ts'
import { createUser } from '../organisation/spaces.ts'
import { Refusal, refuse } from '../refusal.ts'
import { GUESTS, limitConcurrency } from '../requests/turns.ts'
import { changeCalendarPath } from '../schedule/subscription.ts'
import { runInTransaction } from '../storage/db.ts'
import { accessTokens } from './accessTokens.ts'
import { hashPassword, isDigest, toProfile, type User, users } from './accounts.ts'
import { checkCode, smsPurposes } from './codes.ts'
import { emailPattern, needFreeMobile } from './contactData.ts'
import { isProved, saveProof } from './proofs.ts'
import { isAppleAccount, isWechatAccount } from './providers.ts'
import { endSessionsOf, startSession } from './sessions.ts'
import { isRightPassword } from './tries.ts'

const linkableIds = ['wx_openid', 'wxapp_openid', 'apple_openid'] as const

/** What Apple or WeChat gave the phone to prove the account. */
const providerToken = ({ identity_token, access_token }: Record<string, string>) => identity_token || access_token || ''

/** Links account ids that were proved with the same token shortly before; others are passed over, as anybody can name an id. */
function linkAccounts(account: User, data: Record<string, string>) {
  for (const field of linkableIds) {
    const id = data[field]
    if (!id || !isProved(providerToken(data), field, id)) continue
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
    // The code comes first, here and below: only the owner of a number learns whether it has an account.
    checkCode(data.mobile, smsPurposes[4]!, data.code)
    return startSignIn(users.find({ mobile: data.mobile, bind_mobile: 1 }) ?? refuse('该手机号未注册'), data)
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
  if (!isDigest(password)) refuse('密码不能为空')
  checkCode(number, smsPurposes[6]!, data.code)
  needFreeMobile(number)
  if (users.find({ email: address })) refuse('该邮箱已注册')
  return startSignIn(
    createUser({ real_name: name, email: address, mobile: number, bind_mobile: 1, lawfirm, password: hashPassword(password), reg_from }),
    data,
  )
}

export function simpleRegister({ data }: GuestCall) {
  const { mobile: number = '', name = '', lawfirm = '', reg_from = '' } = data
  if (!name.trim()) refuse('姓名不能为空')
  checkCode(number, smsPurposes[6]!, data.code)
  needFreeMobile(number)
  return startSignIn(createUser({ real_name: name, mobile: number, bind_mobile: 1, lawfirm, reg_from }))
}

type LinkableId = (typeof linkableIds)[number]

/** Signs in with a linked provider account. For a while, another sign-in or a registration with the same token links it. */
function startLinkedSignIn(field: LinkableId, id: string, token: string) {
  saveProof(token, field, id)
  return runInTransaction(() =>
    startSignIn(users.find({ [field]: id }) ?? refuse('该账号未注册或未绑定，请先注册账号', { is_unlinked: true })),
  )
}

/**
 * Refusals go to the user, other errors to the operator. The message about a wrong token may contain words of the guest,
 * who could imitate somebody's code in the operator's output.
 */
function onProviderError(error: unknown) {
  if (error instanceof Refusal) throw error
  console.error('The account was not confirmed:', error instanceof errors.JOSEError ? error.code : error)
}

const signInByProvider =
  (field: LinkableId, isProviderAccount: (data: Record<string, string>) => Promise<boolean>) =>
  ({ data }: GuestCall) =>
    new DeferredAnswer(() =>
      limitConcurrency(GUESTS, async () => {
        const isConfirmed = await isProviderAccount(data).catch(onProviderError)
        const id = data[field]
        return id && isConfirmed ? startLinkedSignIn(field, id, providerToken(data)) : refuse('授权失败，请重试')
      }),
    )
export const signInByWechat = signInByProvider('wxapp_openid', isWechatAccount)
export const signInByApple = signInByProvider('apple_openid', isAppleAccount)

export const linkWechat = ({ data, user: account }: Call) =>
  new DeferredAnswer(async () => {
    if (!(await isWechatAccount(data))) refuse('授权失败，请重试')
    const linkedUser = users.find({ wxapp_openid: data.wxapp_openid })
    if (linkedUser && linkedUser.id !== account.id) refuse('该微信已绑定其他账号')
    users.update(account.id, { wxapp_openid: data.wxapp_openid })
    return withMessage('绑定成功')
  })

/** Ends the user's other sessions and access tokens too and changes the calendar's address, in case others knew the former password. */
export function changePassword(account: User, password: string, exceptSessionId?: number) {
  users.update(account.id, { password: hashPassword(password) })
  endSessionsOf(account, exceptSessionId)
  accessTokens.remove({ user_id: account.id })
  changeCalendarPath(account.id)
}
