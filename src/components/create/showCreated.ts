import { loadMatterPermissions } from '@/api'
import { currentQuery, emit, navigateBack, redirectTo, trackPage } from '@/container'
import { type MatterType, matterTarget } from '@/domain/matters/matters'

/** Tells pickers that a matter was created, so that they offer it. */
export const notifyMatterCreated = (type: MatterType) => emit('groupUpdateList', String(type))

/**
 * Leaves the form of a new matter for the matter's page, or for the picker that needed the matter.
 * The form closes in any case, or a second tap would create the matter again.
 */
export async function showCreated(type: MatterType, id: number, code: string) {
  if (currentQuery().needBack === '1') return navigateBack()
  const { path, query, scope } = matterTarget(type, id, code)
  const isHere = trackPage()
  const isAllowed = await loadMatterPermissions(scope!)
  // The user has left the form meanwhile.
  if (!isHere()) return
  return isAllowed ? redirectTo(path, query) : navigateBack()
}
