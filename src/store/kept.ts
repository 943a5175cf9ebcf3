import { dispatch } from '.'
import { cookieStorage } from './cookies'

// How long the app keeps what it writes into the phone's storage. A key that is not named here is the user's:
// it stays until somebody else signs in.

/** What the workbench hands to the matter lists. */
const untilClosed = ['keyword', 'pages']
const untilSignedOut = [...untilClosed, 'queryType']
/** Whoever signs in. */
const always = new Set([
  ...['__cookie_store__', 'client_type', 'device_id', 'osname', 'socketId', 'published_version'],
  'tessrun_storage_saved_accounts',
])

const forget = (keys: string[]) => {
  for (const key of keys) localStorage.removeItem(key)
}

/** The app starts. */
export const forgetLastRun = () => forget(untilClosed)

/** The session is over, in whatever way. */
export function forgetSession() {
  dispatch('set_user_info', null)
  dispatch('set_space_data', null)
  dispatch('set_aca', null)
  cookieStorage.remove('user_org_id')
  forget(untilSignedOut)
}

/** Somebody signs in: what they find on this phone they have left there themselves. */
export function forgetOthers(user: number) {
  if (localStorage.getItem('last_user') === String(user)) return
  const isUsers = (key: string) => !always.has(key)
  forget(Object.keys(localStorage).filter(isUsers))
  for (const key of cookieStorage.keys().filter(isUsers)) cookieStorage.remove(key)
  localStorage.setItem('last_user', String(user))
}
