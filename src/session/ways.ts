import { api, type Envelope } from '@/api'
import type { Query } from '@/container'
import { signInWithApple, signInWithWechat } from '@/phone/apps/signIn'
import { md5 } from '@/utils/digest'
import type { SignInAnswer } from '.'

/** The phone's id at the push service, to which the server sends notifications; '' before the user's consent. */
export const deviceId = () => localStorage.getItem('device_id') ?? ''

/** Account ids from the page's address. The server links only those that it has verified for this phone. */
export function linkedIds({ wx_openid, wxapp_openid, apple_openid, wx_unionid }: Query) {
  return {
    ...(wx_openid && { wx_openid, wx_unionid }),
    ...(apple_openid && { apple_openid }),
    ...(wxapp_openid && { wxapp_openid, wx_unionid }),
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
  return api.user.appLogin({ unionid, wxapp_openid: openid, device_id: deviceId(), access_token })
}

export async function signInByApple(): Answer {
  const { openId, idToken } = await signInWithApple()
  return api.user.loginByAppleOpenid({ apple_openid: openId, ...(idToken && { identity_token: idToken }), device_id: deviceId() })
}
