import { type LinkTarget, linkTo, systemInfo } from '@/container'
import { clearBadge, openPush, type PushPayload } from '@/phone/push'

let started = false

/** A notification names its page like a link does; all that it names goes along to the page. */
function openPayload({ url }: PushPayload) {
  void clearBadge()
  if (!url) return
  try {
    const target = JSON.parse(url) as LinkTarget
    linkTo({ ...target, data: { ...target } })
  } catch {
    console.error('The notification names no page.')
  }
}

/** Starts push once a run, when the consent has named the phone to the push service. */
export async function MessagePush() {
  if (started || !localStorage.getItem('device_id')) return
  started = true
  localStorage.setItem('osname', systemInfo().platform === 'ios' ? 'iOS' : 'Android')
  await openPush(openPayload)
}
