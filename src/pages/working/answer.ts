import { type InjectionKey, inject, provide, type Ref, ref } from 'vue'
import type { Envelope } from '@/api'

type Shown = Map<string, Ref>
const SHOWN: InjectionKey<Shown> = Symbol('shown')

/** Keeps what the tabs show while they are drawn anew; `clear` empties them all. */
export function keepShown(): Shown {
  const shown: Shown = new Map()
  provide(SHOWN, shown)
  return shown
}

/** What the tab showed last under this name. It stays until an answer replaces it. */
export function useShown<T>(name: string): Ref<T | undefined> {
  const shown = inject(SHOWN)!
  if (!shown.has(name)) shown.set(name, ref())
  return shown.get(name)!
}

/** The data of one answer; as it was until it has come, and when it could not be had. */
export function useAnswer<T>(request: Promise<Envelope<T>>, data = ref() as Ref<T | undefined>) {
  const over = ref(false)
  request
    .then((answer) => {
      if (answer.code === 0) data.value = answer.data
    })
    .catch(() => undefined)
    .finally(() => (over.value = true))
  return { data, over }
}
