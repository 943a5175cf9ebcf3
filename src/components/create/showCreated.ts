import { allowMatter } from '@/api'
import { currentQuery, emit, navigateBack, pageCount, redirectTo } from '@/container'
import { type MatterType, matterTarget } from '@/domain/matters/matters'

/** Leaves the form of a new matter: for its page, or for the picker that wanted one. The form is gone in any case, or a second tap would create the matter again. */
export async function showCreated(type: MatterType, id: number, code: string) {
  if (currentQuery().needBack === '1') {
    emit('groupUpdateList', String(type))
    return navigateBack()
  }
  const { path, query, scope } = matterTarget(type, id, code)
  const pages = pageCount()
  const allowed = await allowMatter(scope!)
  // Who has gone back in the meantime stays there.
  if (pageCount() < pages) return
  return allowed ? redirectTo(path, query) : navigateBack()
}
