import { api, type Envelope } from '@/api'
import { dropRequest } from '@/api/answers/droppedRequests'
import { modal, type Query } from '@/container'
import { signInWithApple, signInWithWechat } from '@/phone/apps/signIn'
import { md5 } from '@/utils/digest'
import type { SignInAnswer } from '.'

/** The phone's id at the push service, to which the server sends notifications; '' before the user's consent. */
export const deviceId = () => localStorage.getItem('device_id') ?? ''

/** The account without a user with which the last sign-in failed, and its token as proof. */
let unlinkedAccount: { provider: '微信' | 'Apple'; ids: Record<string, string> } | undefined
export const forgetUnlinkedAccount = () => void (unlinkedAccount = undefined)

/** The ids of the account without a user, if the user wants it: somebody else may have tried it on this phone. */
async function askToLink() {
  if (!unlinkedAccount) return {}
  const { provider, ids } = unlinkedAccount
  const text = `是否绑定刚才的${provider}账号？绑定后，可用它登录您的账号。`
  // The highlighted button is the one that links nothing.
  const answer = await modal({ text, cancel: '绑定', confirm: '不绑定' })
  if (answer === 'dismiss') return dropRequest()
  return answer === 'cancel' ? ids : {}
}

/** Account ids from the page's address, and the one that has no user yet. The server links only those that it has verified. */
export const linkedIds = async ({ wx_openid, wxapp_openid, apple_openid, wx_unionid }: Query) => ({
  ...(wx_openid && { wx_openid, wx_unionid }),
  ...(apple_openid && { apple_openid }),
  ...(wxapp_openid && { wxapp_openid, wx_unionid }),
  ...(await askToLink()),
})

type Answer = Promise<Envelope<SignInAnswer>>

export const signInByEmail = async (email: string, password: string, query: Query): Answer =>
  api.user.login({ email, password: md5(password), device_id: deviceId(), ...(await linkedIds(query)) })

/** undefined when the user cancelled in WeChat, or has no WeChat. */
export async function signInByWechat(): Promise<Envelope<SignInAnswer> | undefined> {
  const account = await signInWithWechat()
  if (!account) return undefined
  const { openid, unionid = '', access_token } = account
  const answer = await api.user.appLogin<SignInAnswer>({ unionid, wxapp_openid: openid, device_id: deviceId(), access_token })
  if (answer.data?.is_unlinked) unlinkedAccount = { provider: '微信', ids: { wxapp_openid: openid, wx_unionid: unionid, access_token } }
  return answer
}

export async function signInByApple(): Answer {
  const { openId, idToken } = await signInWithApple()
  const account = { apple_openid: openId, ...(idToken && { identity_token: idToken }) }
  const answer = await api.user.loginByAppleOpenid<SignInAnswer>({ ...account, device_id: deviceId() })
  if (answer.data?.is_unlinked) unlinkedAccount = { provider: 'Apple', ids: account }
  return answer
}
