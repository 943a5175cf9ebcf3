import type { Context } from 'hono'
import { canonicalText, signature } from '../../src/api/sending/signature.ts'
import { refuse } from '../refusal.ts'

/** How far the clock of a phone may be wrong. */
export const MAX_CLOCK_SKEW = 15 * 60_000

export function checkSignature(context: Context, path: string, values: Record<string, string>) {
  const header = (name: string) => context.req.header(`x-nembro-open-${name}`) ?? ''
  const timestamp = header('timestamp')
  if (!(Math.abs(Date.now() - Number(timestamp)) <= MAX_CLOCK_SKEW)) refuse('手机与服务器的时间相差过大，请检查手机时间')
  if (header('signature') !== signature(path, timestamp, canonicalText(values))) refuse('签名错误')
}

export const nonceOf = (context: Context) => context.req.header('x-nembro-open-nonce') ?? ''

/** Empty for guests: they send "Bearer ", and the blank at the end is lost on the way. */
export const tokenOf = (context: Context) => context.req.header('authorization')?.replace(/^Bearer ?/, '') ?? ''

/** The id of the current space, which the app sends as JSON in a cookie. Browser tabs share their cookies: `x-cookie` holds the tab's own. */
export function requestedSpaceId(context: Context): number | undefined {
  const cookies = context.req.header('x-cookie') ?? context.req.header('cookie') ?? ''
  const value = /(?:^|;\s*)oa_storage_user_org_id=([^;]*)/.exec(cookies)?.[1]
  try {
    return value ? Number(JSON.parse(decodeURIComponent(value))) : undefined
  } catch {
    return undefined
  }
}

export function siteOf(context: Context): string {
  const { protocol, host } = new URL(context.req.url)
  // Some proxies pass on what a stranger sends here: it must not get into the links of letters.
  const isSecure = context.req.header('x-forwarded-proto')?.startsWith('https')
  return `${isSecure ? 'https:' : protocol}//${host}/`
}
