import { state } from '@/store'
import { cookieHeader } from '@/store/cookies'
import { randomCoding } from '@/utils'
import { md5 } from '@/utils/digest'
import { canonicalText, signature } from './signature'

/** Identifies a request, so that the server does it only once. */
export const newNonce = () => md5(randomCoding(4) + Date.now())

/** The headers with the session and the signature of a request. A request that is sent again has its first `nonce`. */
export function encrypt(path: string, values: Record<string, string>, nonce = newNonce()) {
  const timestamp = String(Date.now())
  const cookie = cookieHeader()
  return {
    'content-type': 'application/x-www-form-urlencoded',
    authorization: `Bearer ${state.user_info.token ?? ''}`,
    'x-nembro-open-timestamp': timestamp,
    'x-nembro-open-nonce': nonce,
    'x-nembro-open-signature': signature(path, timestamp, canonicalText(values)),
    cookie,
    // Browsers replace `cookie` by the cookies that all tabs share.
    'x-cookie': cookie,
  }
}
