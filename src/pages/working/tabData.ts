import { type InjectionKey, inject, onScopeDispose, provide, type Ref, ref, shallowReactive } from 'vue'
import { type Envelope, quietly } from '@/api'
import { type LatestAnswer, type Loadable, useLatest } from '@/components/list/latest'
import { onScheduleChanged } from '@/components/schedule/changes'

interface Tab {
  /** The data of the tabs by name. It stays when a tab is drawn anew. */
  dataByName: Map<string, Ref>
  /** What the tab in front loads. */
  answers: Set<Loadable<unknown>>
}
const TAB: InjectionKey<Tab> = Symbol('tab')

export function provideTab(): Tab {
  const tab: Tab = { dataByName: new Map(), answers: shallowReactive(new Set<Loadable<unknown>>()) }
  provide(TAB, tab)
  return tab
}

/** `useLatest` for a tab: it does not mask the page. Under a name, the former data stays until an answer replaces it. */
export function useTabData<T>(fetchData: () => Promise<Envelope<T>>, name?: string): LatestAnswer<T> {
  const { dataByName, answers } = inject(TAB)!
  const data: Ref<T | undefined> = (name && dataByName.get(name)) || ref()
  if (name) dataByName.set(name, data)
  const latest = useLatest(fetchData, data)
  answers.add(latest)
  onScopeDispose(() => answers.delete(latest))
  const load = () => quietly(latest.load)
  onScheduleChanged(load)
  return { ...latest, load }
}
