import { ACA, type Envelope } from '@/api'
import { encrypt } from '@/api/sending/encrypt'
import { emit, type LinkTarget, linkTo, modal, prepareRefresh, type Query, readAddress, reLaunch, trackPage, usePage } from '@/container'
import { openPages } from '@/container/stack'
import { request } from '@/phone/http'
import { network_timeout, server_base_url } from '@/settings'
import { dispatch, state } from '@/store'
import { cookieStorage } from '@/store/cookies'
import { forgetOtherUsers, forgetSession } from '@/store/sessionData'
import type { User } from '@/store/types'
import { isSignedIn } from './profile'
import { loadSpaces } from './spaces'
import { deviceId, forgetUnlinkedAccount } from './ways'

export { isSignedIn }

/** The data of the answer to every sign-in request. */
export interface SignInAnswer {
  token: string
  user_info: User
  /** In a refusal: the account of WeChat or Apple is confirmed, but has no user. */
  is_unlinked?: true
}

/** A client of the firm sees the client portal only. */
export const isClientOnly = () => isSignedIn() && ACA('clientCase', 'page') && !ACA('calendarMyMonth', 'page') && !ACA('caseList', 'page')

export const clientPortal = 'packageOther/clientCase/index'

/** Closes all pages and opens the client portal, unless a page of the portal is already open. */
export function openClientPortal() {
  if (!openPages.value.some(({ route }) => route.isRoot)) void reLaunch(clientPortal)
}

/** Writes the session and loads what belongs to it. False when a step failed. */
export async function completeSignIn({ token, user_info }: SignInAnswer): Promise<boolean> {
  // Cleared first, so that no data of a former user stays if a step below fails.
  forgetOtherUsers(user_info.id)
  forgetUnlinkedAccount()
  dispatch('set_space_data', null)
  dispatch('set_aca', null)
  dispatch('SET_SPACE_LIST', [])
  dispatch('set_user_info', { user: user_info, login: true, token })
  cookieStorage.set('user_org_id', user_info.org_id)
  emit('initSocketEvent')
  return loadSpaces()
}

function readCallback(text?: string): LinkTarget | undefined {
  try {
    const target: unknown = JSON.parse(text ?? '')
    return target && typeof target === 'object' ? target : undefined
  } catch {
    return undefined
  }
}

/** Returns `callback` if it opens an invitation to an organisation: only that is kept during a registration. */
export function invitationIn(callback?: string): string | undefined {
  const { path } = readAddress(readCallback(callback)?.url ?? '')
  return path === 'packageOther/team-agree/index' ? callback : undefined
}

/** Opens the next page after a sign-in: the one that asked for it, an invitation, else the workbench or the client portal. */
export function openNextPage({ callback, inviteType, inviteToken = '' }: Partial<Query> = {}) {
  const target = readCallback(callback)
  if (target) linkTo(target)
  else if (inviteType) void reLaunch('pages/home/index', { inviteType, inviteToken })
  else if (isClientOnly()) openClientPortal()
  else void reLaunch('pages/working/index')
}

/** For sign-in pages: stores the session and opens the next page. If the user has left the page, refreshes the visible one instead. */
export function useSignIn() {
  const isHere = trackPage(usePage())
  const refreshVisiblePage = prepareRefresh()
  return async ({ code, data }: Envelope<SignInAnswer>, target?: Partial<Query>) => {
    if (code !== 0 || !(await completeSignIn(data))) return
    if (isHere()) openNextPage(target)
    else refreshVisiblePage()
  }
}

/** Without its phone a session gets no more push messages. Offline this waits for the connection: by then the app has forgotten the token. */
function releasePhone(token = state.user_info.token) {
  const values = { sid: '', device_id: '' }
  const url = `${server_base_url}getUserVinfo?${new URLSearchParams(values)}`
  const headers = { ...encrypt('getUserVinfo', values), authorization: `Bearer ${token}` }
  request({ method: 'GET', url, headers, timeout: network_timeout }).catch(() =>
    addEventListener('online', () => releasePhone(token), { once: true }),
  )
}

/** Ends the session on this phone; the live channel closes with it. */
export function signOut(loginPage = 'packageOther/login-guide/index') {
  if (deviceId()) releasePhone()
  forgetSession()
  return reLaunch(loginPage)
}

/** Asks before the session ends. The highlighted button is the one that stays signed in. */
export async function askToSignOut(loginPage?: string) {
  const question = { title: '提示', text: '确定要退出当前账号？', cancel: '退出登录', confirm: '取消', confirmColour: 'var(--red-text)' }
  if ((await modal(question)) === 'cancel') void signOut(loginPage)
}
