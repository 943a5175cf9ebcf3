import { readFile } from 'node:fs/promises'
import apple from '@parse/node-apn'
import { importPKCS8, SignJWT } from 'jose'
import { isApplePhone, phones } from './phones.ts'

interface PushMessage {
  title: string
  content: string
  /** The page that a tap opens, in the form that the app reads. */
  url: string
  /** The number on the app's icon. */
  badge: number
}

/** The name under which Apple knows the app. */
export const appleAppId = () => process.env.APPLE_APP_ID || 'com.morvane.app'

let appleService: apple.Provider | undefined
/** False if the phone no longer has the app. */
async function pushToApple(device_id: string, { title, content, url, badge }: PushMessage): Promise<boolean> {
  const { APPLE_KEY_FILE: key, APPLE_KEY_ID: keyId = '', APPLE_TEAM_ID: teamId = '' } = process.env
  if (!key) return true
  appleService ??= new apple.Provider({ token: { key, keyId, teamId }, production: true })
  const alert = { title, body: content }
  const notification = new apple.Notification({ topic: appleAppId(), pushType: 'alert', alert, badge, sound: 'default', payload: { url } })
  const { failed } = await appleService.send(notification, device_id)
  const [failure] = failed
  if (!failure) return true
  if (Number(failure.status) === 410 || failure.response?.reason === 'BadDeviceToken') return false
  throw failure.error ?? new Error(`${failure.status} ${failure.response?.reason}`)
}

const GOOGLE_TOKEN_URL = 'https://oauth2.googleapis.com/token'
let googleAccess = { token: '', until: 0 }
/** A token for the service account in the key file, and the project for which it counts. */
async function accessGoogle(keyFile: string) {
  const { project_id, client_email, private_key } = JSON.parse(await readFile(keyFile, 'utf8'))
  if (Date.now() > googleAccess.until) {
    const assertion = await new SignJWT({ scope: 'https://www.googleapis.com/auth/firebase.messaging' })
      .setProtectedHeader({ alg: 'RS256' })
      .setIssuer(client_email)
      .setAudience(GOOGLE_TOKEN_URL)
      .setIssuedAt()
      .setExpirationTime('1h')
      .sign(await importPKCS8(private_key, 'RS256'))
    const body = new URLSearchParams({ grant_type: 'urn:ietf:params:oauth:grant-type:jwt-bearer', assertion })
    const answer = await fetch(GOOGLE_TOKEN_URL, { method: 'POST', body })
    if (!answer.ok) throw new Error(`Google refuses the key file: ${await answer.text()}`)
    const { access_token: token, expires_in } = (await answer.json()) as { access_token: string; expires_in: number }
    googleAccess = { token, until: Date.now() + (expires_in - 60) * 1000 }
  }
  return { project_id, token: googleAccess.token }
}

/** False if the phone no longer has the app. */
async function pushToGoogle(device_id: string, { title, content, url }: PushMessage): Promise<boolean> {
  const { GOOGLE_APPLICATION_CREDENTIALS: keyFile } = process.env
  if (!keyFile) return true
  const { project_id, token } = await accessGoogle(keyFile)
  const message = { token: device_id, notification: { title, body: content }, data: { url }, android: { priority: 'HIGH' } }
  const answer = await fetch(`https://fcm.googleapis.com/v1/projects/${project_id}/messages:send`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
    body: JSON.stringify({ message }),
  })
  if (answer.ok || answer.status === 404) return answer.ok
  throw new Error(`${answer.status} ${await answer.text()}`)
}

/** Sends a message to the phones on which the user is signed in. */
export function pushTo(user_id: number, message: PushMessage) {
  for (const { id, device_id } of phones.all({ user_id }))
    (isApplePhone(device_id) ? pushToApple : pushToGoogle)(device_id, message)
      .then((isThere) => isThere || phones.remove({ id }))
      .catch((error) => console.error('A push message was not sent:', error))
}
