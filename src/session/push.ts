import { type LinkTarget, linkTo, systemInfo } from '@/container'
import { clearBadge, openPush, type PushPayload, pushClientId } from '@/phone/push'

let isStarted = false

/** `url` is a `LinkTarget` as JSON. All its fields are passed to the page, too. */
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

/** Starts push notifications, once per run. There is a `device_id` only after the user's consent. */
export async function MessagePush() {
  if (isStarted || !localStorage.getItem('device_id')) return
  isStarted = true
  localStorage.setItem('osname', systemInfo().platform === 'ios' ? 'iOS' : 'Android')
  await openPush(openPayload)
  // The push service may have given the phone another id since the last run.
  const id = await pushClientId()
  if (id) localStorage.setItem('device_id', id)
}
