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
import { enter, isPresent } from './organisation'

/** What every way of signing in answers. */
export interface SignInAnswer {
  token: string
  user_info: User
}

/** Keeps the space list; the last entry marked as current is the current space. Answers with its full name. */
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

/** What follows every change of the space. The pages that show the former one's money and days open anew. */
async function followSpace(id: number, load: () => Promise<boolean>) {
  cookieStorage.set('user_org_id', id)
  discardTab('pages/finance/index')
  discardTab('pages/calendar/index')
  // The former space's rights say nothing here; the next page that is shown asks again.
  if (!(await load().catch(() => false))) dispatch('set_aca', null)
}

/** Makes another space current and answers its full name. */
export async function switchSpace(id: number): Promise<string | undefined> {
  const { code, data } = await api.user.switchspace<Space[]>({ org_id: id })
  if (code !== 0) return undefined
  const name = dealSpacelist(data)
  await followSpace(id, loadPermissions)
  return name
}

/** Goes to another organisation. A refusal leaves the user in the present one. */
export async function enterOrganisation(id: string) {
  if (!(await isPresent(id)) && (await enter(id))) await followSpace(Number(id), loadSpaces)
}

let latest = 0
/** Fetches the permission lists of the current space; false when they could not be had. */
async function loadPermissions(): Promise<boolean> {
  const [mine, former] = [++latest, state.aca]
  const { code, data } = await api.user.getPermission<PermissionLists>()
  // Who has gone on to another space or to a matter has the rights there.
  const isLate = mine !== latest || (state.aca !== former && isScoped())
  if (code === 0 && !isLate) dispatch('set_aca', data)
  return code === 0
}

/** Loads what belongs to the session: the spaces, then the rights. False when a step failed. */
export async function loadSpaces(): Promise<boolean> {
  const { code, data } = await api.user.spaceList<Space[]>()
  if (code !== 0) return false
  dealSpacelist(data)
  return loadPermissions()
}

/** A client of the firm sees the client portal only. */
export const isClientOnly = () => isSignedIn() && ACA('clientCase', 'page') && !ACA('calendarMyMonth', 'page') && !ACA('caseList', 'page')

export const clientPortal = 'packageOther/clientCase/index'

/** It takes the place of the tabs and of the sign-in page; whatever else a client opens stays in front. Nothing lies below it. */
export function openClientPortal() {
  if (!stack.value.some(({ route }) => route.first)) void reLaunch(clientPortal)
}

/** Makes good what a lost connection left out of a sign-in or a change of space. The rights on a matter give way to those in the space. */
export async function completeSession() {
  if (!isSignedIn()) return
  if (!(state.spaceData.id && state.aca.page)) await loadSpaces().catch(() => false)
  else if (isScoped()) quietly(loadPermissions).catch(() => false)
}

/** Writes the session and loads what belongs to it. False when a step failed. */
export async function completeSignIn({ token, user_info }: SignInAnswer): Promise<boolean> {
  // Whatever fails from here on, nothing of a former user stays.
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

/** An invitation into an organisation outlives a registration too; no other callback does. */
export function invitationIn(callback?: string): string | undefined {
  const { path } = readAddress(readCallback(callback)?.url ?? '')
  return path === 'packageOther/team-agree/index' ? callback : undefined
}

/** Where a sign-in leads: the page that asked for it, an invitation, else the workbench or the client portal. */
export function leadOn({ callback, inviteType, inviteToken = '' }: Partial<Query> = {}) {
  const target = readCallback(callback)
  if (target) linkTo(target)
  else if (inviteType) void reLaunch('pages/home/index', { inviteType, inviteToken })
  else if (isClientOnly()) openClientPortal()
  else void reLaunch('pages/working/index')
}

/** For a page on which users sign in: takes the answer and leads on. Who has left the page by then is signed in where they are. */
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

/** Asks before the session ends. Staying is what stands out. */
export async function askToSignOut(loginPage?: string) {
  const question = { title: '提示', text: '确定要退出当前账号？', cancel: '退出登录', confirm: '取消', confirmColor: 'var(--red-text)' }
  if ((await modal(question)) === 'cancel') void signOut(loginPage)
}

export const isSignedIn = () => state.user_info.login === true
