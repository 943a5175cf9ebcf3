import { ACA, api, type Envelope, isScoped, quietly } from '@/api'
import {
  discardTab,
  emit,
  type LinkTarget,
  linkTo,
  modal,
  type Query,
  readAddress,
  reLaunch,
  showBelow,
  usePage,
  whileHere,
} from '@/container'
import { stack } from '@/container/stack'
import { dispatch, state } from '@/store'
import { cookieStorage } from '@/store/cookies'
import { forgetOthers, forgetSession } from '@/store/kept'
import type { PermissionLists, Space, User } from '@/store/types'

/** The data of the answer to every sign-in request. */
export interface SignInAnswer {
  token: string
  user_info: User
}

/** Stores the space list. The last entry marked as current becomes the current space; returns its full name. */
export function dealSpacelist(spaces: Space[]): string | undefined {
  dispatch('SET_SPACE_LIST', spaces)
  const current = spaces
    .flatMap(({ type, id, name, iscurrent, options = [] }) =>
      iscurrent
        ? [{ space: { type, id, pid: 0, name }, fullName: name }]
        : options
            .filter((option) => option.iscurrent)
            .map((option) => ({
              space: { type, id: option.id, pid: option.pid, name: option.name },
              fullName: `${name}【${option.name}】`,
            })),
    )
    .at(-1)
  if (current) dispatch('set_space_data', current.space)
  return current?.fullName
}

/** Runs after every change of space. Discards the finance and calendar tabs, which show the former space's records. */
async function followSpace(id: number) {
  cookieStorage.set('user_org_id', id)
  discardTab('pages/finance/index')
  discardTab('pages/calendar/index')
  // The former space's permission lists do not apply here. `completeSession` loads the new ones when the next page is shown.
  if (!(await loadPermissions().catch(() => false))) dispatch('set_aca', null)
}

/** Makes another space current and answers its full name. */
export async function switchSpace(id: number): Promise<string | undefined> {
  const { code, data } = await api.user.switchspace<Space[]>({ org_id: id })
  if (code !== 0) return undefined
  const name = dealSpacelist(data)
  await followSpace(id)
  return name
}

let latest = 0
/** Fetches the permission lists of the current space; false when they could not be had. */
async function loadPermissions(): Promise<boolean> {
  const [mine, former] = [++latest, state.aca]
  const { code, data } = await api.user.getPermission<PermissionLists>()
  // Late: a newer request was sent, or the lists of a matter were loaded meanwhile.
  const isLate = mine !== latest || (state.aca !== former && isScoped())
  if (code === 0 && !isLate) dispatch('set_aca', data)
  return code === 0
}

/** False while spaces and rights are those of the last run: since then the user may have another role, the organisation another name. */
let isUpToDate = false
async function renewSpaces() {
  isUpToDate = true
  const { id } = state.spaceData
  const answers = quietly(() => Promise.all([api.user.spaceList<Space[]>(), loadPermissions()]))
  const [{ code, data }, permitted] = await answers.catch(() => [{ code: 1, data: [] }, false] as const)
  // A change of space has brought a newer list.
  if (code === 0 && state.spaceData.id === id) dealSpacelist(data)
  isUpToDate = code === 0 && permitted
}

/** Loads what belongs to the session: the spaces, then the rights. False when a step failed. */
export async function loadSpaces(): Promise<boolean> {
  isUpToDate = true
  const { code, data } = await api.user.spaceList<Space[]>()
  if (code !== 0) return false
  dealSpacelist(data)
  return loadPermissions()
}

/** A client of the firm sees the client portal only. */
export const isClientOnly = () => isSignedIn() && ACA('clientCase', 'page') && !ACA('calendarMyMonth', 'page') && !ACA('caseList', 'page')

export const clientPortal = 'packageOther/clientCase/index'

/** Closes all pages and opens the client portal, unless a page of the portal is already open. */
export function openClientPortal() {
  if (!stack.value.some(({ route }) => route.first)) void reLaunch(clientPortal)
}

/** Loads spaces and permission lists that are missing or out of date. Replaces the lists of a matter by those of the space. */
export async function completeSession() {
  if (!isSignedIn()) return
  if (!(state.spaceData.id && state.aca.page)) await loadSpaces().catch(() => false)
  else if (!isUpToDate) await renewSpaces()
  else if (isScoped()) quietly(loadPermissions).catch(() => false)
}

/** Writes the session and loads what belongs to it. False when a step failed. */
export async function completeSignIn({ token, user_info }: SignInAnswer): Promise<boolean> {
  // Cleared first, so that no data of a former user stays if a step below fails.
  forgetOthers(user_info.id)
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
export function leadOn({ callback, inviteType, inviteToken = '' }: Partial<Query> = {}) {
  const target = readCallback(callback)
  if (target) linkTo(target)
  else if (inviteType) void reLaunch('pages/home/index', { inviteType, inviteToken })
  else if (isClientOnly()) openClientPortal()
  else void reLaunch('pages/working/index')
}

/** For sign-in pages: stores the session and opens the next page. If the user has left the page, refreshes the visible one instead. */
export function useSignIn() {
  const isHere = whileHere(usePage())
  const showWhereLeft = showBelow()
  return async ({ code, data }: Envelope<SignInAnswer>, target?: Partial<Query>) => {
    if (code !== 0 || !(await completeSignIn(data))) return
    if (isHere()) leadOn(target)
    else showWhereLeft()
  }
}

/** Ends the session on this phone; the live channel closes with it. */
export function signOut(loginPage = 'packageOther/login-guide/index') {
  forgetSession()
  return reLaunch(loginPage)
}

/** Asks before the session ends. The highlighted button is the one that stays signed in. */
export async function askToSignOut(loginPage?: string) {
  const question = { title: '提示', text: '确定要退出当前账号？', cancel: '退出登录', confirm: '取消', confirmColor: 'var(--red-text)' }
  if ((await modal(question)) === 'cancel') void signOut(loginPage)
}

export const isSignedIn = () => state.user_info.login === true
