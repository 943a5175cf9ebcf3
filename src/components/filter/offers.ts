import { api, type Envelope, type ListPage, quietly } from '@/api'
import { type Loadable, useLatest } from '@/components/list/latest'
import type { FilterOption, FilterSection } from '@/domain/lists/filter'

/** The options that a filter panel loads from the server. */
export type Offers = Partial<Record<'person' | 'organisations' | 'rule', Loadable<FilterOption[]>>>

type Named = { id: number; name: string }
const options = (answer: Envelope<Named[]>): Envelope<FilterOption[]> => ({
  ...answer,
  data: answer.code === 0 ? answer.data.map(({ id, name }) => ({ value: String(id), label: name })) : [],
})

export function useOffers(panel: FilterSection[], { pageSize = 200, once = false } = {}) {
  const offers = {
    person: useLatest(async () => {
      const answer = await api.org.member<ListPage<{ uid: number; real_name: string }>>({ ishistory: 0, pageSize, page: 1 })
      const people = answer.code === 0 ? answer.data.data.map(({ uid, real_name }) => ({ id: uid, name: real_name })) : []
      return options({ ...answer, data: people })
    }),
    organisations: useLatest(() => api.lawfirm.orgFilters<Named[]>().then(options)),
    rule: useLatest(() => api.lawfirm.processList<Named[]>().then(options)),
  }
  function ask(kind: keyof typeof offers) {
    const { data, load } = offers[kind]
    const isKept = once || kind !== 'person'
    if (panel.some((section) => section.kind === kind) && !(data.value && isKept)) void quietly(load)
  }
  ask('organisations')
  ask('rule')
  return {
    offers,
    /** Call it whenever the panel opens. */
    askForMissing: () => (Object.keys(offers) as (keyof typeof offers)[]).forEach(ask),
  }
}
