import { createRemoteJWKSet, jwtVerify } from 'jose'
import { isDemo } from '../demo/isDemo.ts'
import { refuse } from '../refusal.ts'
import { appleAppId } from './push.ts'

const TIME_LIMIT = 10_000

interface WechatAnswer {
  /** 0 or absent means done. */
  errcode?: number
  openid?: string
  unionid?: string
  access_token?: string
}
async function askWechat(path: string, query: Record<string, string>): Promise<WechatAnswer> {
  const address = `https://api.weixin.qq.com/sns/${path}?${new URLSearchParams(query)}`
  return (await fetch(address, { signal: AbortSignal.timeout(TIME_LIMIT) })).json() as Promise<WechatAnswer>
}

/** Turns the code of a WeChat sign-in into the account. That takes the app's secret, which never leaves the server. */
export async function wechatAccountOf(code: string) {
  const { WECHAT_APP_ID: appid = '', WECHAT_SECRET: secret } = process.env
  if (!secret) refuse('本服务器未接入微信')
  const { openid, unionid, access_token } = await askWechat('oauth2/access_token', {
    appid,
    secret,
    code,
    grant_type: 'authorization_code',
  })
  return openid ? { openid, unionid, access_token } : refuse('授权失败，请重试')
}

/** Whether WeChat vouches for the account. The demonstration has accounts of its own. */
export async function isWechatAccount({ wxapp_openid: openid = '', access_token = '' }: Record<string, string>): Promise<boolean> {
  if (!openid || !access_token) return false
  if (isDemo) return access_token === `demo-${openid}`
  // `signInWithWechat` has no other account in a browser.
  if (access_token.startsWith('demo-')) refuse('浏览器中无法使用微信')
  return (await askWechat('auth', { access_token, openid })).errcode === 0
}

const appleKeys = createRemoteJWKSet(new URL('https://appleid.apple.com/auth/keys'), { timeoutDuration: TIME_LIMIT })
/** Whether Apple has signed the id for this very app. An id alone proves nothing. */
export async function isAppleAccount({ apple_openid: id = '', identity_token = '' }: Record<string, string>): Promise<boolean> {
  if (isDemo) return Boolean(id) && identity_token === `demo-${id}`
  const { payload } = await jwtVerify(identity_token, appleKeys, { issuer: 'https://appleid.apple.com', audience: appleAppId() })
  return payload.sub === id
}
