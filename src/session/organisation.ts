import { computed, shallowRef } from 'vue'
import { api } from '@/api'
import { onShow, onUnload } from '@/container'
import { dispatch, state } from '@/store'
import { cookieStorage } from '@/store/cookies'
import type { CurrentSpace, Space, User } from '@/store/types'
import { storeProfile } from './profile'

/** The user's organisation to which a space belongs: a firm and its departments are one. */
async function organisationOf(id: unknown): Promise<Space | undefined> {
  const findOrganisation = () =>
    state.spaceList.find((space) => [space, ...(space.options ?? [])].some((part) => String(part.id) === String(id)))
  const loadedOrganisation = findOrganisation()
  if (loadedOrganisation) return loadedOrganisation
  // `spaceList` is empty after a restart, and lacks organisations that the user joined since it was loaded.
  const { code, data } = await api.user.spaceList<Space[]>()
  if (code !== 0) throw new Error('The spaces are not known')
  dispatch('SET_SPACE_LIST', data)
  return findOrganisation()
}

/** Whether the user's requests go to this organisation. Rejects if the user's organisations cannot be loaded. */
export async function isCurrentOrganisation(id: string | number): Promise<boolean> {
  const currentId = cookieStorage.get('user_org_id')
  if (String(currentId) === String(id)) return true
  const organisation = await organisationOf(id)
  return !!organisation && organisation.id === (await organisationOf(currentId))?.id
}

/** From now on the user's requests go to this organisation. */
const sendRequestsTo = (org_id: number) => cookieStorage.set('user_org_id', org_id)

/** The user's requests go to the current space again. This also runs when the app starts: the last run may have ended on a visit. */
export function returnToCurrentSpace() {
  if (state.spaceData.id) sendRequestsTo(state.spaceData.id)
}

/**
 * For a page about a record of another organisation: from `enterOrganisation` until the page closes, all requests go to that one.
 * It is a visit: `state.spaceData` stays the same, and so does the space in which the next sign-in begins.
 */
export function useOrganisation(id?: string) {
  const visitedSpace = shallowRef<Pick<CurrentSpace, 'id' | 'type'>>()
  let isOpen = true
  // After a reload the pages below the visible one are created too. They wait, so that its requests stay where they belong.
  const firstShow = new Promise<void>((resolve) => onShow(resolve))
  onShow(() => visitedSpace.value && sendRequestsTo(visitedSpace.value.id))
  onUnload(() => {
    isOpen = false
    if (visitedSpace.value) returnToCurrentSpace()
  })

  /**
   * Answers whether the user's requests go to the organisation now.
   * Rejects if an answer is lost or the page has closed: what the page asks next would go to the wrong organisation.
   */
  async function enterOrganisation(orgId: string | number | undefined = id): Promise<boolean> {
    await firstShow
    const organisation = orgId && !(await isCurrentOrganisation(orgId)) && (await organisationOf(orgId))
    if (organisation && isOpen) {
      const { code, data } = await api.switch1.switchTeam<{ user_info: User }>({ org_id: orgId })
      if (code === 0 && isOpen) {
        storeProfile(data.user_info)
        visitedSpace.value = { id: Number(orgId), type: organisation.type }
        sendRequestsTo(visitedSpace.value.id)
      }
    }
    if (!isOpen) throw new Error('The page has closed')
    return !orgId || isCurrentOrganisation(orgId)
  }
  /** The space in which the page works. */
  const space = computed(() => visitedSpace.value ?? state.spaceData)
  return { enterOrganisation, space }
}
