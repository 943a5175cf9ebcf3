import { type InjectionKey, inject, provide, type Ref, ref } from 'vue'
import { type Envelope, onRequestDropped, quietly } from '@/api'

interface Tab {
  /** What the tabs show, by name: it outlives their drawing. */
  shown: Map<string, Ref>
  /** How a tab with nothing to show yet stands. Each load has its own: a late answer says nothing about the next one. */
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

/** What the tab showed last under this name. It stays until an answer replaces it. */
export function useShown<T>(name: string): Ref<T | undefined> {
  const { shown } = inject(TAB)!
  if (!shown.has(name)) shown.set(name, ref())
  return shown.get(name)!
}

/** Asks for what the tab shows, while the rest of the page can be used. Nothing when it could not be had. */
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

/** The data of one answer; as it was until it has come, and when it could not be had. */
export function useAnswer<T>(ask: () => Promise<Envelope<T>>, data = ref() as Ref<T | undefined>) {
  const over = ref(false)
  void useAsk()(ask, data.value === undefined).then((answer) => {
    if (answer === undefined) return
    data.value = answer
    over.value = true
  })
  return { data, over }
}
