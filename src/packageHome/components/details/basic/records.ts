import type { Envelope } from '@/api'
import { type Loadable, useLatest } from '@/components/list/latest'
import type { HandlingRecord } from '@/domain/schedule/handling'

interface Listed {
  data: HandlingRecord[]
}
export type Records = Loadable<Listed>

/** The handling records of the last answer. `remove` takes out a deleted record without a new request. */
export function useRecords<A extends unknown[]>(ask: (...given: A) => Promise<Envelope<Listed>>) {
  const records = useLatest(ask)
  function remove(record: HandlingRecord) {
    const list = records.data.value!
    list.data = list.data.filter((it) => it !== record)
  }
  return { ...records, remove }
}
