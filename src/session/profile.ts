import { api } from '@/api'
import { dispatch, state } from '@/store'
import type { User } from '@/store/types'

export const isSignedIn = () => state.user_info.login === true

/** Changes the signed-in user's profile on this phone; the rest of the session stays. */
export const storeProfile = (user: Partial<User>) =>
  dispatch('set_user_info', { ...state.user_info, user: { ...state.user_info.user!, ...user } })

/** Replaces the profile by the server's; undefined when the request failed. */
export async function reloadProfile(): Promise<User | undefined> {
  const { code, data } = await api.user.getUser<User>()
  if (code !== 0) return undefined
  dispatch('set_user_info', { ...state.user_info, user: data })
  return data
}
