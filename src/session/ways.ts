import { api, type Envelope } from '@/api'
import type { Query } from '@/container'
import { signInWithApple, signInWithWechat } from '@/phone/apps/signIn'
import { md5 } from '@/utils/digest'
import type { SignInAnswer } from '.'

/** The phone's id at the push service, to which the server sends notifications; '' before the user's consent. */
export const deviceId = () => localStorage.getItem('device_id') ?? ''

/** The WeChat or Apple account with which the last sign-in failed, and its token as proof. */
let unlinkedAccount: Record<string, string> = {}
export const forgetUnlinkedAccount = () => void (unlinkedAccount = {})

/** Account ids from the page's address, and the one that has no user yet. The server links only those that it has verified. */
export function linkedIds({ wx_openid, wxapp_openid, apple_openid, wx_unionid }: Query) {
  return {
    ...(wx_openid && { wx_openid, wx_unionid }),
    ...(apple_openid && { apple_openid }),
    ...(wxapp_openid && { wxapp_openid, wx_unionid }),
    ...unlinkedAccount,
  }
}

type Answer = Promise<Envelope<SignInAnswer>>

export const signInByEmail = (email: string, password: string, query: Query): Answer =>
  api.user.login({ email, password: md5(password), device_id: deviceId(), ...linkedIds(query) })

/** undefined when the user cancelled in WeChat, or has no WeChat. */
export async function signInByWechat(): Promise<Envelope<SignInAnswer> | undefined> {
  const account = await signInWithWechat()
  if (!account) return undefined
  const { openid, unionid = '', access_token } = account
  const answer = await api.user.appLogin<SignInAnswer>({ unionid, wxapp_openid: openid, device_id: deviceId(), access_token })
  if (answer.code !== 0) unlinkedAccount = { wxapp_openid: openid, wx_unionid: unionid, access_token }
  return answer
}

export async function signInByApple(): Answer {
  const { openId, idToken } = await signInWithApple()
  const account = { apple_openid: openId, ...(idToken && { identity_token: idToken }) }
  const answer = await api.user.loginByAppleOpenid<SignInAnswer>({ ...account, device_id: deviceId() })
  if (answer.code !== 0) unlinkedAccount = account
  return answer
}
