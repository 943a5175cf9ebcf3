import { allowMatter, listsFor } from '@/api'
import { onShow, type Scope } from '@/container'
import { dispatch } from '@/store'

/**
 * Keeps the user's rights on a matter in force on its page, also after another matter has been open in between.
 * They have been asked for on the way here, or are when the page was opened by its address: the answer is false if the
 * matter is not open to the user.
 */
export function useRightsOn(scope: Scope): () => Promise<boolean> {
  let lists = listsFor(scope.link_id)

  onShow(() => {
    if (lists && !listsFor(scope.link_id)) dispatch('set_aca', lists)
  })
  return async () => {
    if (!listsFor(scope.link_id) && !(await allowMatter(scope))) return false
    lists = listsFor(scope.link_id)
    return true
  }
}
