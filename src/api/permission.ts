import { type Scope, toast } from '@/container'
import { dispatch, state } from '@/store'
import type { PermissionKind, PermissionLists } from '@/store/types'
import { api } from './registry'

const holds = (lists: Partial<PermissionLists>, kind: PermissionKind, name: string) =>
  (lists[kind] ?? []).some(({ front_name }) => front_name.toLowerCase() === name.toLowerCase())

/** Whether the user may do this action or see this page. The name 1 stands for whatever every user may. */
export const ACA = (name: string | 1, kind: PermissionKind = 'action') =>
  Number(name) === 1 ? Boolean(state.aca[kind]?.length) : holds(state.aca, kind, String(name))

/** The user's rights on one matter; nothing when the server refused. They count once they are stored with `set_aca`. */
export async function getPermission(link_type: Scope['link_type'], link_id: string): Promise<PermissionLists | undefined> {
  const { code, data } = await api.user.getPermission<PermissionLists>({ link_type, link_id })
  return code === 0 ? data : undefined
}

const entrances: Record<number, string> = { 2: 'caseBasic', 3: 'projectBasic', 4: 'clientBasic' }

/** Asks whether the user may open this matter. If so, the rights on it are in force from now on. */
export async function allowMatter({ link_type, link_id }: Scope): Promise<boolean> {
  const lists = await getPermission(link_type, link_id).catch(() => undefined)
  // A refusal or a failure has been told already.
  if (!lists) return false
  const allowed = holds(lists, 'page', entrances[link_type] ?? '')
  if (allowed) dispatch('set_aca', lists)
  else toast('抱歉，无权限查看', { duration: 500, mask: true })
  return allowed
}
