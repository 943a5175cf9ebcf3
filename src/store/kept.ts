import { dispatch } from '.'
import { cookieStorage } from './cookies'

// How long keys stay in local storage. A key that is not listed here stays until another user signs in.

/** Filters that the workbench passes to the matter lists. */
const untilClosed = ['keyword', 'pages']
const untilSignedOut = [...untilClosed, 'queryType']
export const SAVED_ACCOUNTS = 'tessrun_storage_saved_accounts'
/** Kept when another user signs in, too. */
const always = new Set(['__cookie_store__', 'client_type', 'device_id', 'osname', 'socketId', 'published_version', SAVED_ACCOUNTS])

const forget = (keys: string[]) => {
  for (const key of keys) localStorage.removeItem(key)
}

/** Runs when the app starts. */
export const forgetLastRun = () => forget(untilClosed)

/** Runs when the session ends, by the user or by the server. */
export function forgetSession() {
  dispatch('set_user_info', null)
  dispatch('set_space_data', null)
  dispatch('set_aca', null)
  cookieStorage.remove('user_org_id')
  forget(untilSignedOut)
}

/** Runs at every sign-in: removes what another user has left on this phone. */
export function forgetOthers(user: number) {
  if (localStorage.getItem('last_user') === String(user)) return
  const isUsers = (key: string) => !always.has(key)
  forget(Object.keys(localStorage).filter(isUsers))
  for (const key of cookieStorage.keys().filter(isUsers)) cookieStorage.remove(key)
  localStorage.setItem('last_user', String(user))
}
