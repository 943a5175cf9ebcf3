import { api, type Envelope } from '@/api'
import { commit, dispatch, state } from '@/store'

/** Whatever shows the schedule loads again when it is shown next. */
function told<T>(answer: Envelope<T>) {
  if (answer.code !== 0) return answer
  commit('SET_IS_RETURNING', true)
  dispatch('set_fresh_data', Object.assign(state.base_data, { isFresh: true }))
  return answer
}

/** Saves what is named of a schedule item; without a code it becomes a new one. */
export const saveItem = async (data: Record<string, unknown>, rcode?: string) =>
  told(await api.record.save<{ id: number; rcode: string } | null>(data, rcode))

export const deleteItem = async (rcode: string, reach = {}) => told(await api.record.del(rcode, reach))
