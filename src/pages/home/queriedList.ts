import { watch } from 'vue'
import type { Envelope, ListPage } from '@/api'
import { usePagedList } from '@/components/list/pagedList'
import { onReachBottom, toast } from '@/container'
import type { FilterQuery } from '@/domain/matters/fields/filterQuery'

/** A list that starts anew with every filter query. Without a query it sends no request. */
export function useQueriedList<Row>(
  list: <T>(data: Record<string, unknown>) => Promise<Envelope<T>>,
  query: () => FilterQuery | undefined,
  idOf: (row: Row) => unknown,
) {
  const pagedList = usePagedList((page) => list<ListPage<Row>>({ sdata: JSON.stringify(query()), page, pageSize: 20 }), idOf)
  watch(query, () => query() && void pagedList.restart(), { immediate: true })
  onReachBottom(() => {
    if (pagedList.complete.value) toast('没有更多数据了', { duration: 500, mask: true })
  })
  return { ...pagedList, refresh: async () => (query() ? pagedList.reload() : undefined) }
}
