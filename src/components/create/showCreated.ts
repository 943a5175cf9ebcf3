import { allowMatter } from '@/api'
import { currentQuery, emit, navigateBack, redirectTo } from '@/container'
import { type MatterType, matterTarget } from '@/domain/matters'

/** Leaves the form of a new matter: for its page, or for the picker that wanted one. The form is gone in any case, or a second tap would create the matter again. */
export async function showCreated(type: MatterType, id: number, code: string) {
  if (currentQuery().needBack === '1') {
    emit('groupUpdateList', String(type))
    return navigateBack()
  }
  const { path, query, scope } = matterTarget(type, id, code)
  return (await allowMatter(scope!)) ? redirectTo(path, query) : navigateBack()
}
