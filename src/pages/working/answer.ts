import { type InjectionKey, inject, provide, type Ref, ref } from 'vue'
import { type Envelope, onRequestDropped, quietly } from '@/api'

interface Tab {
  /** The data of the tabs by name. It stays when a tab is drawn anew. */
  shown: Map<string, Ref>
  /** The state of a tab without data. Each load has its own object, so that a late answer cannot change the next load. */
  progress: Ref<{ state: 'waiting' | 'failed' | '' }>
}
const TAB: InjectionKey<Tab> = Symbol('tab')

export function provideTab(): Tab {
  const tab: Tab = { shown: new Map(), progress: ref({ state: '' }) }
  provide(TAB, tab)
  onRequestDropped(() => {
    if (tab.progress.value.state === 'waiting') tab.progress.value.state = 'failed'
  })
  return tab
}

/** The data that the tab showed last under this name. It stays until an answer replaces it. */
export function useShown<T>(name: string): Ref<T | undefined> {
  const { shown } = inject(TAB)!
  if (!shown.has(name)) shown.set(name, ref())
  return shown.get(name)!
}

/** Loads data without masking the page. Returns undefined if the request fails. */
export function useAsk() {
  const { progress } = inject(TAB)!
  return async <T>(ask: () => Promise<Envelope<T>>, isEmpty: boolean): Promise<T | undefined> => {
    const mine = progress.value
    if (isEmpty) mine.state = 'waiting'
    const answer = await quietly(ask).catch(() => undefined)
    if (answer?.code !== 0 && isEmpty) mine.state = 'failed'
    else if (mine.state === 'waiting') mine.state = ''
    return answer?.code === 0 ? answer.data : undefined
  }
}

/** The data of one answer. The former data stays until the answer comes, and when the request fails. */
export function useAnswer<T>(ask: () => Promise<Envelope<T>>, data = ref() as Ref<T | undefined>) {
  const over = ref(false)
  void useAsk()(ask, data.value === undefined).then((answer) => {
    if (answer === undefined) return
    data.value = answer
    over.value = true
  })
  return { data, over }
}
