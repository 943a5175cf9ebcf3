import { ACA, allowMatter, listsFor } from '@/api'
import { onShow, type Scope } from '@/container'
import { dispatch, state } from '@/store'

/** Only firms have filings, and a firm's clients do not see them. */
export const seesFiling = () => state.spaceData.type === 3 && !ACA('clientCase', 'page')

/**
 * Keeps the user's rights on a matter in force on its page, also after another matter has been open in between.
 * The returned function loads the rights if the page was opened by its address. It returns false if the user may not see the matter.
 */
export function useRightsOn(scope: Scope): () => Promise<boolean> {
  const inForce = () => listsFor(scope.link_id)
  let lists = inForce()

  onShow(() => {
    if (lists && !inForce()) dispatch('set_aca', lists)
  })
  return async () => {
    // No message here: the page loads the matter too, and shows the refusal itself.
    if (!lists && (await allowMatter(scope, () => undefined))) lists = inForce()
    return !!lists
  }
}
