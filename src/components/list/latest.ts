import { onScopeDispose, type Ref, ref } from 'vue'
import { type Envelope, onRequestDropped, quietly } from '@/api'

/** What `<Loaded>` can draw. */
export interface Answer<T> {
  data: Readonly<Ref<T | undefined>>
  /** The latest load failed. */
  failed: Readonly<Ref<boolean>>
  /** Asks the latest question once more. */
  again(): Promise<unknown>
}

export interface Latest<T, A extends unknown[] = []> extends Answer<T> {
  data: Ref<T | undefined>
  /** The words with which the server has refused the latest load: of a single record, asking again brings no others. */
  told: Readonly<Ref<string | undefined>>
  /** True once the answer is in place, false when it could not be had, a later one is on its way, or nobody waits for it any more. */
  load(...given: A): Promise<boolean>
}

/** The rows of an answer that is a list, or one page of it. */
export function rowsIn<R>(answer: R[] | { data: R[] } | undefined): R[] | undefined {
  return Array.isArray(answer) ? answer : answer?.data
}

/**
 * Something that is asked for again and again: the latest answer counts, and what is there stays until it has come.
 * `<Loaded v-slot="{ data }" :of="people">` draws it, and says so when it has not come or could not load.
 */
export function useLatest<T, A extends unknown[]>(ask: (...given: A) => Promise<Envelope<T>>): Latest<T, A> {
  const data = ref() as Ref<T | undefined>
  const failed = ref(false)
  const told = ref<string>()
  let latest = 0
  let asked: A
  /** What the data answers: asked the same again, nobody waits for it. */
  let shown: A | undefined
  let giveUp = () => {}
  onRequestDropped(() => giveUp())
  onScopeDispose(() => latest++, true)

  async function load(...given: A): Promise<boolean> {
    const mine = ++latest
    asked = given
    const again = shown?.every((value, at) => value === given[at])
    const dropped = new Promise<undefined>((resolve) => (giveUp = () => resolve(undefined)))
    const answer = await Promise.race([again ? quietly(() => ask(...given)) : ask(...given), dropped]).catch(() => undefined)
    if (mine !== latest) return false
    failed.value = answer?.code !== 0
    told.value = failed.value ? answer?.msg : undefined
    if (answer?.code === 0) {
      data.value = answer.data
      shown = given
    } else if (shown && !again) {
      // What is there answers another question.
      data.value = shown = undefined
    }
    return !failed.value
  }
  return { data, failed, told, load, again: () => load(...asked) }
}
