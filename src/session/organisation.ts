import { computed, shallowRef } from 'vue'
import { api, quietly } from '@/api'
import { onUnload } from '@/container'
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
  const answer = await api.user.spaceList<Space[]>().catch(() => undefined)
  if (answer?.code === 0) dispatch('SET_SPACE_LIST', answer.data)
  return find()
}

/** Whether the user's requests go to this organisation. */
export async function isPresent(id: string | number): Promise<boolean> {
  const present = cookieStorage.get('user_org_id')
  if (String(present) === String(id)) return true
  const organisation = await organisationOf(id)
  return !!organisation && organisation.id === (await organisationOf(present))?.id
}

async function change(org_id: unknown): Promise<boolean> {
  const { code, data } = await api.switch1.switchTeam<{ user_info: User }>({ org_id })
  if (code === 0) keepProfile(data.user_info)
  return code === 0
}
/** Makes an organisation the current one on the server. */
export const enter = (org_id: unknown) => change(org_id).catch(() => false)

function returnTo(id: unknown) {
  if (!state.user_info.login) return
  cookieStorage.set('user_org_id', id)
  void quietly(() => enter(id))
}

/**
 * For a page about a record of another organisation: from `arrive` until the page closes, all requests go to that one.
 * `state.spaceData` stays the same, so the pages below keep their space.
 */
export function useOrganisation(id?: string) {
  const visited = shallowRef<Pick<CurrentSpace, 'id' | 'type'>>()
  let isOpen = true
  let from: unknown
  onUnload(() => {
    isOpen = false
    // Who has gone on to another space stays there.
    if (visited.value && cookieStorage.get('user_org_id') === visited.value.id) returnTo(from)
  })

  /** Rejects if the answer is lost or the page has closed: what the page asks next would go to the wrong organisation. */
  async function arrive() {
    const organisation = id && !(await isPresent(id)) && (await organisationOf(id))
    if (organisation && isOpen && (await change(id))) {
      from = cookieStorage.get('user_org_id')
      if (isOpen) {
        cookieStorage.set('user_org_id', Number(id))
        visited.value = { id: Number(id), type: organisation.type }
      } else returnTo(from)
    }
    if (!isOpen) throw new Error('The page has closed')
  }
  /** The space in which the page works. */
  const space = computed(() => visited.value ?? state.spaceData)
  return { arrive, space }
}

/** Runs when the app starts: if the last run ended on a page of another organisation, returns to the user's space. */
export function comeBack() {
  const { id } = state.spaceData
  if (id && cookieStorage.get('user_org_id') !== id) returnTo(id)
}
