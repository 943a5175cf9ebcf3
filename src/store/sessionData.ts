import { dispatch } from '.'
import { cookieStorage } from './cookies'

// How long keys stay in local storage. A key that is not listed here stays until another user signs in.

/** Filters that the workbench passes to the matter lists. */
const runKeys = ['keyword', 'pages']
const sessionKeys = [...runKeys, 'queryType']
export const SAVED_ACCOUNTS = 'tessrun_storage_saved_accounts'
/** Kept when another user signs in, too. */
const permanentKeys = new Set(['__cookie_store__', 'client_type', 'device_id', 'osname', 'socketId', 'published_version', SAVED_ACCOUNTS])

const removeKeys = (keys: string[]) => {
  for (const key of keys) localStorage.removeItem(key)
}

/** Runs when the app starts. */
export const forgetLastRun = () => removeKeys(runKeys)

/** Runs when the session ends, by the user or by the server. */
export function forgetSession() {
  dispatch('set_user_info', null)
  dispatch('set_space_data', null)
  dispatch('set_aca', null)
  cookieStorage.remove('user_org_id')
  removeKeys(sessionKeys)
}

/** Runs at every sign-in: removes what another user has left on this phone. */
export function forgetOtherUsers(userId: number) {
  if (localStorage.getItem('last_user') === String(userId)) return
  const isUserKey = (key: string) => !permanentKeys.has(key)
  removeKeys(Object.keys(localStorage).filter(isUserKey))
  for (const key of cookieStorage.keys().filter(isUserKey)) cookieStorage.remove(key)
  localStorage.setItem('last_user', String(userId))
}
