import { type InjectionKey, inject, provide, type Ref, ref } from 'vue'
import type { Envelope } from '@/api'

const SHOWN: InjectionKey<Map<string, Ref>> = Symbol('shown')

/** What the tabs show, by name: it outlives their drawing. */
export function provideShown() {
  const shown = new Map<string, Ref>()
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
