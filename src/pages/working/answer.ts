import { type Ref, ref } from 'vue'
import type { Envelope } from '@/api'

/** The data of one answer; absent until it has come, and when it could not be had. */
export function useAnswer<T>(request: Promise<Envelope<T>>): { data: Ref<T | undefined>; over: Ref<boolean> } {
  const data = ref() as Ref<T | undefined>
  const over = ref(false)
  request
    .then((answer) => {
      if (answer.code === 0) data.value = answer.data
    })
    .catch(() => undefined)
    .finally(() => (over.value = true))
  return { data, over }
}
