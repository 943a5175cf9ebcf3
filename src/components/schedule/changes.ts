import { onScopeDispose } from 'vue'
import { api, type Envelope } from '@/api'
import { isCovered, off, on, usePage } from '@/container'
import { commit, dispatch, state } from '@/store'

/** After a change, every page with the schedule reloads when it is shown next. */
function markSchedulesStale<T>(answer: Envelope<T>) {
  if (answer.code !== 0) return answer
  commit('SET_IS_RETURNING', true)
  dispatch('set_fresh_data', Object.assign(state.base_data, { isFresh: true }))
  return answer
}

/** Saves the given fields of a schedule item. Without `rcode` it creates a new one. */
export const saveItem = async (data: Record<string, unknown>, rcode?: string) =>
  markSchedulesStale(await api.record.save<{ id: number; rcode: string } | null>(data, rcode))

export const deleteItem = async (rcode: string, scopeFields = {}) => markSchedulesStale(await api.record.del(rcode, scopeFields))

/**
 * Calls `load` when a colleague has changed the schedule or a new day has begun while the page is visible.
 * A covered page loads when it is shown again: until then the user may be looking into another organisation.
 */
export function onScheduleChanged(load: () => unknown) {
  const page = usePage()
  const listener = () => void (isCovered(page) || load())
  on('scheduleChanged', listener)
  onScopeDispose(() => off('scheduleChanged', listener))
}
