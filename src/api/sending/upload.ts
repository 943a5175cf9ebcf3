import { dropRequest } from '@/api/answers/droppedRequests'
import type { Envelope } from '@/api/answers/envelope'
import { hideLoading, modal } from '@/container'
import { request } from '@/phone/http'
import { network_timeout, server_base_url } from '@/settings'
import { encrypt } from './encrypt'

/** Uploads a file. The caller shows the loading indicator. If the upload fails or is refused, the promise never settles. */
export async function upload<T>(file: File, field: string, path: string): Promise<Envelope<T>> {
  const { cookie: _cookie, 'x-cookie': _tabCookie, 'content-type': _type, ...headers } = encrypt(path, {})
  const body = new FormData()
  body.append(field, file)
  const answer = await request({ method: 'POST', url: server_base_url + path, headers, body, timeout: network_timeout }).catch(
    () => undefined,
  )
  hideLoading()
  const envelope = answer?.body as Envelope<T> | undefined
  if (envelope?.code === 1) void modal({ text: envelope.msg, cancel: false })
  return envelope?.code === undefined || envelope.code === 1 ? dropRequest() : envelope
}
