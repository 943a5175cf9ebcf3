import { push_service } from '@/settings'
import { isNative, platform } from '@/utils/native'
import { journal, simulatedAnswers } from './journal'

/** The data of a notification. */
export interface PushPayload {
  title?: string
  content?: string
  /** The page that a tap opens: a `LinkTarget` as JSON. */
  url?: string
}
type TapListener = (payload: PushPayload) => void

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
    const onFailure = () => resolve('')
    // A phone without the push service may never answer.
    setTimeout(onFailure, 3000)
    void PushNotifications.addListener('registration', ({ value }) => resolve(value))
    void PushNotifications.addListener('registrationError', onFailure)
    PushNotifications.register().catch(onFailure)
  })
}

/** The id under which the push service knows this phone; empty when it does not. */
export async function pushClientId(): Promise<string> {
  if (!isNative()) return simulatedAnswers().pushClientId ?? 'browser'
  return push_service ? register().catch(() => '') : ''
}

function listenInBrowser(onTap: TapListener) {
  addEventListener('phone-push', ({ detail }) => void notifyInBrowser(detail, onTap))
  addEventListener('phone-push-tap', ({ detail }) => onTap(detail))
}

async function notifyInBrowser(payload: PushPayload, onTap: TapListener) {
  const { title = 'Morvane', content } = payload
  journal.push({ service: 'notification', title, content })
  if (!('Notification' in window) || (await Notification.requestPermission()) !== 'granted') return
  new Notification(title, { body: content }).onclick = () => onTap(payload)
}

async function notify(payload: PushPayload) {
  const { title = 'Morvane', content = '' } = payload
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  const id = Date.now() % 2 ** 31
  // By default, Android would open its settings for exact alarms each time.
  await LocalNotifications.schedule({ notifications: [{ id, title, body: content, extra: payload, isExactNotification: false }] })
}

/** Shows the messages that come while the app is open, and calls `onTap` for every notification that the user taps. */
export async function openPush(onTap: TapListener): Promise<void> {
  if (!isNative()) return listenInBrowser(onTap)
  const [{ PushNotifications }, { LocalNotifications }] = await Promise.all([
    import('@capacitor/push-notifications'),
    import('@capacitor/local-notifications'),
  ])
  await PushNotifications.addListener('pushNotificationReceived', ({ title, body, data }) => {
    // The phone itself shows a notification that has a title or body.
    if (!title && !body) void notify(data)
  })
  await PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) => onTap(notification.data))
  await LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) => onTap(notification.extra))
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
