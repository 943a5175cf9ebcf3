import { toRaw } from 'vue'
import { type Scope, toast } from '@/container'
import { dispatch, state } from '@/store'
import type { PermissionKind, PermissionLists } from '@/store/types'
import { api } from './registry'

const hasPermission = (lists: Partial<PermissionLists>, kind: PermissionKind, name: string) =>
  (lists[kind] ?? []).some(({ front_name }) => front_name.toLowerCase() === name.toLowerCase())

/** Whether the user may do this action or see this page. The name 1 is allowed to every user with permission lists. */
export const ACA = (name: string | 1, kind: PermissionKind = 'action') =>
  Number(name) === 1 ? Boolean(state.aca[kind]?.length) : hasPermission(state.aca, kind, String(name))

/** The code of the matter for which permission lists were loaded. Lists without an entry are the space's. */
const matterCodes = new WeakMap<PermissionLists, string>()
/** The current permission lists if they were loaded for this matter, else undefined. */
export const matterPermissions = (code: string) => {
  const lists = toRaw(state.aca) as PermissionLists
  return matterCodes.get(lists) === code ? lists : undefined
}

const matterPages: Record<number, string> = { 2: 'caseBasic', 3: 'projectBasic', 4: 'clientBasic' }
/** Whether the current permission lists are those of a matter, not of the user's space. */
export const hasMatterPermissions = () => Object.values(matterPages).some((name) => ACA(name, 'page'))

const notifyForbidden = () => toast('抱歉，无权限查看', { duration: 500, mask: true })

/** Asks the server whether the user may open this matter. If so, the matter's permission lists become the current ones. */
export async function loadMatterPermissions({ link_type, link_id }: Scope, onRefusal = notifyForbidden): Promise<boolean> {
  const answer = await api.user.getPermission<PermissionLists>({ link_type, link_id }).catch(() => undefined)
  // The error has been shown by the request already.
  if (answer?.code !== 0) return false
  if (!hasPermission(answer.data, 'page', matterPages[link_type] ?? '')) {
    onRefusal()
    return false
  }
  matterCodes.set(answer.data, link_id)
  dispatch('set_aca', answer.data)
  return true
}
