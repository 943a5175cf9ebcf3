import { push_service } from '@/settings'
import { isNative, platform } from '@/utils/native'
import { answers, journal } from './journal'

/** The data of a notification. */
export interface PushPayload {
  title?: string
  content?: string
  /** The page that a tap opens: a `LinkTarget` as JSON. */
  url?: string
}
type Tapped = (payload: PushPayload) => void

declare global {
  /** Events by which tests in a browser imitate a push message, and a tap on one. */
  interface WindowEventMap {
    'phone-push': CustomEvent<PushPayload>
    'phone-push-tap': CustomEvent<PushPayload>
  }
}

async function register(): Promise<string> {
  const { PushNotifications } = await import('@capacitor/push-notifications')
  await PushNotifications.requestPermissions()
  return new Promise((resolve) => {
    const none = () => resolve('')
    // A phone without the push service may never answer.
    setTimeout(none, 3000)
    void PushNotifications.addListener('registration', ({ value }) => resolve(value))
    void PushNotifications.addListener('registrationError', none)
    PushNotifications.register().catch(none)
  })
}

/** The id under which the push service knows this phone; empty when it does not. */
export async function pushClientId(): Promise<string> {
  if (!isNative()) return answers().pushClientId ?? 'browser'
  return push_service ? register().catch(() => '') : ''
}

function openInBrowser(tapped: Tapped) {
  addEventListener('phone-push', ({ detail }) => void notifyInBrowser(detail, tapped))
  addEventListener('phone-push-tap', ({ detail }) => tapped(detail))
}

async function notifyInBrowser(payload: PushPayload, tapped: Tapped) {
  const { title = 'Morvane', content } = payload
  journal.push({ service: 'notification', title, content })
  if (!('Notification' in window) || (await Notification.requestPermission()) !== 'granted') return
  new Notification(title, { body: content }).onclick = () => tapped(payload)
}

async function notify(payload: PushPayload) {
  const { title = 'Morvane', content = '' } = payload
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  const id = Date.now() % 2 ** 31
  await LocalNotifications.schedule({ notifications: [{ id, title, body: content, extra: payload }] })
}

/** Shows the messages that come while the app is open, and calls `tapped` for every notification that the user taps. */
export async function openPush(tapped: Tapped): Promise<void> {
  if (!isNative()) return openInBrowser(tapped)
  const [{ PushNotifications }, { LocalNotifications }] = await Promise.all([
    import('@capacitor/push-notifications'),
    import('@capacitor/local-notifications'),
  ])
  await PushNotifications.addListener('pushNotificationReceived', ({ title, body, data }) => {
    // The phone itself shows a notification that has a title or body.
    if (!title && !body) void notify(data)
  })
  await PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) => tapped(notification.data))
  await LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) => tapped(notification.extra))
}

/** Takes the app's notifications off the phone's screen. */
export async function clearNotifications(): Promise<void> {
  if (!isNative()) return void journal.push({ service: 'notifications-cleared' })
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  await LocalNotifications.removeAllDeliveredNotifications()
}

/** Takes the number off the app's icon; Android has none. */
export async function clearBadge(): Promise<void> {
  if (!isNative()) journal.push({ service: 'badge-cleared' })
  if (platform() !== 'ios') return
  const { Badge } = await import('@capawesome/capacitor-badge')
  await Badge.clear()
}
