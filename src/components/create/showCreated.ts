import { allowMatter } from '@/api'
import { currentQuery, emit, navigateBack, redirectTo, whileHere } from '@/container'
import { type MatterType, matterTarget } from '@/domain/matters/matters'

/** The picker that wanted a new matter offers it. */
export const tellCreated = (type: MatterType) => emit('groupUpdateList', String(type))

/** Leaves the form of a new matter: for its page, or for the picker that wanted one. The form is gone in any case, or a second tap would create the matter again. */
export async function showCreated(type: MatterType, id: number, code: string) {
  if (currentQuery().needBack === '1') return navigateBack()
  const { path, query, scope } = matterTarget(type, id, code)
  const isHere = whileHere()
  const allowed = await allowMatter(scope!)
  // Who has gone back in the meantime stays there.
  if (!isHere()) return
  return allowed ? redirectTo(path, query) : navigateBack()
}
