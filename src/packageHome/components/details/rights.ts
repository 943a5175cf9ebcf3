import { ACA, loadMatterPermissions, matterPermissions } from '@/api'
import { onShow, type Scope } from '@/container'
import type { MatterType } from '@/domain/matters/matters'
import type { MatterInfos } from '@/domain/matters/records'
import { dispatch, state } from '@/store'

type MatterOrg = Pick<MatterInfos[MatterType], 'org_type'>
/** The type of the organisation that keeps the matter: the user may have opened it from another space. */
export const orgTypeOf = (record?: MatterOrg) => record?.org_type ?? state.spaceData.type

/** Only firms have filings, and a firm's clients do not see them. */
export const canSeeFiling = (record?: MatterOrg) => orgTypeOf(record) === 3 && !ACA('clientCase', 'page')

/**
 * Keeps the user's rights on a matter in force on its page, also after another matter has been open in between.
 * The returned function loads the rights if the page was opened by its address. It returns false if the user may not see the matter.
 */
export function useMatterRights(scope: Scope): () => Promise<boolean> {
  const activeLists = () => matterPermissions(scope.link_id)
  let lists = activeLists()

  onShow(() => {
    if (lists && !activeLists()) dispatch('set_aca', lists)
  })
  return async () => {
    // No message here: the page loads the matter too, and shows the refusal itself.
    if (!lists && (await loadMatterPermissions(scope, () => undefined))) lists = activeLists()
    return !!lists
  }
}
