import { api, type Envelope, type ListPage, quietly } from '@/api'
import { type Loadable, useLatest } from '@/components/list/latest'
import type { FilterOption, FilterSection } from '@/domain/lists/filter'

/** The options that a filter panel loads from the server. */
export type LoadedOptions = Partial<Record<'person' | 'organisations' | 'rule', Loadable<FilterOption[]>>>

type NamedRecord = { id: number; name: string }
const toOptions = (answer: Envelope<NamedRecord[]>): Envelope<FilterOption[]> => ({
  ...answer,
  data: answer.code === 0 ? answer.data.map(({ id, name }) => ({ value: String(id), label: name })) : [],
})

export function useFilterOptions(panel: FilterSection[], { pageSize = 200, loadOnce = false } = {}) {
  const loadedOptions = {
    person: useLatest(async () => {
      const answer = await api.org.member<ListPage<{ uid: number; real_name: string }>>({ ishistory: 0, pageSize, page: 1 })
      const people = answer.code === 0 ? answer.data.data.map(({ uid, real_name }) => ({ id: uid, name: real_name })) : []
      return toOptions({ ...answer, data: people })
    }),
    organisations: useLatest(() => api.lawfirm.orgFilters<NamedRecord[]>().then(toOptions)),
    rule: useLatest(() => api.lawfirm.processList<NamedRecord[]>().then(toOptions)),
  }
  function loadOptions(kind: keyof typeof loadedOptions) {
    const { data, load } = loadedOptions[kind]
    const isReusable = loadOnce || kind !== 'person'
    if (panel.some((section) => section.kind === kind) && !(data.value && isReusable)) void quietly(load)
  }
  loadOptions('organisations')
  loadOptions('rule')
  return {
    loadedOptions,
    /** Call it whenever the panel opens. */
    loadMissingOptions: () => (Object.keys(loadedOptions) as (keyof typeof loadedOptions)[]).forEach(loadOptions),
  }
}
