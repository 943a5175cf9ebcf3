import { type LinkTarget, linkTo, systemInfo } from '@/container'
import { clearBadge, openPush, type PushPayload, pushClientId } from '@/phone/push'
import { isNative } from '@/utils/native'
import { deviceId } from './ways'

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

/** Stores the phone's id at the push service, which may give it another one between two runs. */
export async function updateDeviceId() {
  const id = await pushClientId()
  if (id) localStorage.setItem('device_id', id)
}

/** Starts push notifications, once per run. There is a `device_id` only after the user's consent. */
export async function MessagePush() {
  if (isStarted || !deviceId()) return
  isStarted = true
  localStorage.setItem('osname', systemInfo().platform === 'ios' ? 'iOS' : 'Android')
  await openPush(openPayload)
  await updateDeviceId()
}

/**
 * Gives a signed-in user's phone its `device_id` if it has none. The user agreed without the dialog of the sign-in page,
 * or signed in before the app had a push service.
 */
export async function addDeviceId() {
  if (!isNative() || deviceId()) return
  await updateDeviceId()
  void MessagePush()
}
