import type { Envelope } from '@/api'
import { type Loadable, useLatest } from '@/components/list/latest'
import type { HandlingRecord } from '@/domain/schedule/handling'

interface RecordList {
  data: HandlingRecord[]
}
export type LoadableRecords = Loadable<RecordList>

/** The handling records of the last answer. `remove` takes out a deleted record without a new request. */
export function useRecords<A extends unknown[]>(fetchRecords: (...args: A) => Promise<Envelope<RecordList>>) {
  const records = useLatest(fetchRecords)
  function remove(record: HandlingRecord) {
    const list = records.data.value!
    list.data = list.data.filter((it) => it !== record)
  }
  return { ...records, remove }
}
