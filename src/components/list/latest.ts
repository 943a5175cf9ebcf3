import { onScopeDispose, type Ref, ref } from 'vue'
import { type Envelope, quietly } from '@/api'

/** Something that is asked for again and again: the latest answer counts, and what is there stays until it has come. */
export function useLatest<T, A extends unknown[]>(ask: (...given: A) => Promise<Envelope<T>>) {
  const data = ref() as Ref<T | undefined>
  const failed = ref(false)
  let latest = 0
  /** What the data answers: asked the same again, nobody waits for it. */
  let shown: A | undefined
  onScopeDispose(() => latest++, true)

  /** True once the answer is in place, false when it could not be had, a later one is on its way, or nobody waits for it any more. */
  async function load(...given: A): Promise<boolean> {
    const mine = ++latest
    const again = shown?.every((value, at) => value === given[at])
    const answer = await (again ? quietly(() => ask(...given)) : ask(...given)).catch(() => undefined)
    if (mine !== latest) return false
    failed.value = answer?.code !== 0
    if (answer?.code === 0) {
      data.value = answer.data
      shown = given
    }
    return !failed.value
  }
  return { data, failed, load }
}
