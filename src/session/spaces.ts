import { api, hasMatterPermissions, quietly } from '@/api'
import { discardTab } from '@/container'
import { dispatch, state } from '@/store'
import { cookieStorage } from '@/store/cookies'
import type { PermissionLists, Space } from '@/store/types'
import { isSignedIn } from './profile'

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
async function onSpaceChange(id: number) {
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
  await onSpaceChange(id)
  return name
}

let latestRequest = 0
/** Fetches the permission lists of the current space, in place of the `previousLists`; false when they could not be had. */
async function loadPermissions(previousLists = state.aca): Promise<boolean> {
  const requestNumber = ++latestRequest
  const { code, data } = await api.user.getPermission<PermissionLists>()
  // Late: a newer request was sent, or the lists of a matter were loaded meanwhile.
  const isLate = requestNumber !== latestRequest || (state.aca !== previousLists && hasMatterPermissions())
  if (code === 0 && !isLate) dispatch('set_aca', data)
  return code === 0
}

/** False while spaces and rights are those of the last run: since then the user may have another role, the organisation another name. */
let isUpToDate = false
async function renewSpaces() {
  isUpToDate = true
  const { id } = state.spaceData
  const answers = quietly(() => Promise.all([api.user.spaceList<Space[]>(), loadPermissions()]))
  const [{ code, data }, hasPermissions] = await answers.catch(() => [{ code: 1, data: [] }, false] as const)
  // A change of space has brought a newer list.
  if (code === 0 && state.spaceData.id === id) dealSpacelist(data)
  isUpToDate = code === 0 && hasPermissions
}

/** Loads what belongs to the session: the spaces, then the rights. False when a step failed. */
export async function loadSpaces(): Promise<boolean> {
  isUpToDate = true
  const previousLists = state.aca
  const { code, data } = await api.user.spaceList<Space[]>()
  if (code !== 0) return false
  dealSpacelist(data)
  return loadPermissions(previousLists)
}

/**
 * Loads the spaces if they are missing or out of date, and always the permission lists: the user may have another role by now, and the
 * lists of a matter may still be stored.
 */
export async function completeSession() {
  if (!isSignedIn()) return
  if (!(state.spaceData.id && state.aca.page)) await loadSpaces().catch(() => false)
  else if (!isUpToDate) await renewSpaces()
  else quietly(loadPermissions).catch(() => false)
}
