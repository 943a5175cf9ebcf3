import { request } from '@/phone/http'
import { journal, simulatedAnswers } from '@/phone/journal'
import { network_timeout, wechat_account_url } from '@/settings'
import { isNative } from '@/utils/native'
import { hasWechat } from './wechat'

export interface WechatAccount {
  openid: string
  unionid?: string
  access_token: string
}

/** The WeChat account used in a browser. The example firm's server accepts a token that begins with `demo-`. */
function demonstrationAccount(): WechatAccount | undefined {
  const { wechat: openid = 'demo-wechat' } = simulatedAnswers()
  journal.push({ service: 'wechat-sign-in' })
  return openid === null ? undefined : { openid, unionid: `union-${openid}`, access_token: `demo-${openid}` }
}

/** The server turns WeChat's code into the account, because that takes the app's secret. */
async function accountOf(code: string): Promise<WechatAccount | undefined> {
  const { status, body } = await request({
    method: 'POST',
    url: wechat_account_url,
    headers: { 'content-type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams({ code }).toString(),
    timeout: network_timeout,
  })
  return status === 200 && (body as WechatAccount).openid ? (body as WechatAccount) : undefined
}

async function authoriseInWechat(): Promise<string | undefined> {
  if (!(await hasWechat())) return undefined
  const { CapacitorWechat } = await import('@capgo/capacitor-wechat')
  return (await CapacitorWechat.auth({ scope: 'snsapi_userinfo', state: crypto.randomUUID() })).code
}

/** The code of the user's WeChat account for the firm's server; undefined when the user cancelled or the phone has no WeChat. */
export async function requestWechatCode(): Promise<string | undefined> {
  if (!isNative()) return demonstrationAccount()?.openid
  return authoriseInWechat().catch(() => undefined)
}

/** The user's WeChat account; undefined when the user cancelled or the phone has no WeChat. */
export async function signInWithWechat(): Promise<WechatAccount | undefined> {
  if (!isNative()) return demonstrationAccount()
  try {
    const code = await authoriseInWechat()
    return code ? await accountOf(code) : undefined
  } catch (error) {
    console.error('微信登录失败', (error as Error).message)
    return undefined
  }
}

export interface AppleAccount {
  openId: string
  /** Apple's signature under the id. */
  idToken: string | null
}

export async function signInWithApple(): Promise<AppleAccount> {
  if (!isNative()) {
    const { apple: openId = 'demo-apple' } = simulatedAnswers()
    journal.push({ service: 'apple-sign-in' })
    return { openId, idToken: `demo-${openId}` }
  }
  const { SocialLogin } = await import('@capgo/capacitor-social-login')
  await SocialLogin.initialize({ apple: {} })
  const { result } = await SocialLogin.login({ provider: 'apple', options: {} })
  return { openId: result.profile.user, idToken: result.idToken }
}
