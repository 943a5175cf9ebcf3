import { hideLoading, showLoading, toast } from '@/container'
import { requestWechatCode } from '@/phone/apps/signIn'
import { request } from '@/phone/http'
import { network_timeout, server_base_url } from '@/settings'
import { state } from '@/store'
import { storeProfile } from './profile'

interface Answer {
  code: number
  msg: string
  data: { wx_openid: string }
}

/** `user/bindWx` needs only the session's token, not the signature of other requests. */
async function bind(): Promise<Answer | undefined> {
  const code = await requestWechatCode()
  if (!code) return undefined
  const { body } = await request({
    method: 'POST',
    url: `${server_base_url}user/bindWx`,
    headers: { authorization: `Bearer ${state.user_info.token}`, 'content-type': 'application/x-www-form-urlencoded' },
    // `iv` and `encryptedData` exist only inside the chat app.
    body: new URLSearchParams({ code, iv: '', encryptedData: '' }).toString(),
    timeout: network_timeout,
  })
  return body as Answer
}

/** Binds the user's chat account to the app. If that fails, shows a toast and returns false. */
export async function bindChat(): Promise<boolean> {
  showLoading('正在加载...')
  const answer = await bind().catch(() => undefined)
  hideLoading()
  if (answer?.code === 0) storeProfile({ wx_openid: answer.data.wx_openid, bind_wxmini: true })
  else toast(answer?.msg || '绑定失败', { duration: 700, mask: true })
  return answer?.code === 0
}
