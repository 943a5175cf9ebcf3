import { computed, shallowRef } from 'vue'
import { api } from '@/api'
import { onShow, onUnload } from '@/container'
import { dispatch, state } from '@/store'
import { cookieStorage } from '@/store/cookies'
import type { CurrentSpace, Space, User } from '@/store/types'
import { keepProfile } from './profile'

/** The user's organisation to which a space belongs: a firm and its departments are one. */
async function organisationOf(id: unknown): Promise<Space | undefined> {
  const find = () => state.spaceList.find((space) => [space, ...(space.options ?? [])].some((part) => String(part.id) === String(id)))
  const known = find()
  if (known) return known
  // `spaceList` is empty after a restart, and lacks organisations that the user joined since it was loaded.
  const { code, data } = await api.user.spaceList<Space[]>()
  if (code !== 0) throw new Error('The spaces are not known')
  dispatch('SET_SPACE_LIST', data)
  return find()
}

/** Whether the user's requests go to this organisation. Rejects if the user's organisations cannot be loaded. */
export async function isPresent(id: string | number): Promise<boolean> {
  const present = cookieStorage.get('user_org_id')
  if (String(present) === String(id)) return true
  const organisation = await organisationOf(id)
  return !!organisation && organisation.id === (await organisationOf(present))?.id
}

/** From now on the user's requests go to this organisation. */
const sendTo = (org_id: number) => cookieStorage.set('user_org_id', org_id)

/** The user's requests go to the current space again. This also runs when the app starts: the last run may have ended on a visit. */
export function comeBack() {
  if (state.spaceData.id) sendTo(state.spaceData.id)
}

/**
 * For a page about a record of another organisation: from `arrive` until the page closes, all requests go to that one.
 * It is a visit: `state.spaceData` stays the same, and so does the space in which the next sign-in begins.
 */
export function useOrganisation(id?: string) {
  const visited = shallowRef<Pick<CurrentSpace, 'id' | 'type'>>()
  let isOpen = true
  // After a reload the pages below the visible one are created too. They wait, so that its requests stay where they belong.
  const shown = new Promise<void>((resolve) => onShow(resolve))
  onShow(() => visited.value && sendTo(visited.value.id))
  onUnload(() => {
    isOpen = false
    if (visited.value) comeBack()
  })

  /**
   * Answers whether the user's requests go to the organisation now.
   * Rejects if an answer is lost or the page has closed: what the page asks next would go to the wrong organisation.
   */
  async function arrive(to: string | number | undefined = id): Promise<boolean> {
    await shown
    const organisation = to && !(await isPresent(to)) && (await organisationOf(to))
    if (organisation && isOpen) {
      const { code, data } = await api.switch1.switchTeam<{ user_info: User }>({ org_id: to })
      if (code === 0 && isOpen) {
        keepProfile(data.user_info)
        visited.value = { id: Number(to), type: organisation.type }
        sendTo(visited.value.id)
      }
    }
    if (!isOpen) throw new Error('The page has closed')
    return !to || isPresent(to)
  }
  /** The space in which the page works. */
  const space = computed(() => visited.value ?? state.spaceData)
  return { arrive, space }
}
