import { computed } from 'vue'
import type { Envelope, ListPage } from '@/api'
import { useLatest } from '@/components/list/latest'
import type { HandlingRecord } from '@/domain/schedule/handling'

/** Handling records as they were told last, less those that have been deleted since. */
export function useRecords<A extends unknown[]>(ask: (...given: A) => Promise<Envelope<ListPage<HandlingRecord>>>) {
  const { data, failed, load } = useLatest(ask)
  function remove(record: HandlingRecord) {
    const list = data.value!
    list.data = list.data.filter((it) => it !== record)
  }
  return { rows: computed(() => data.value?.data), failed, load, remove }
}
