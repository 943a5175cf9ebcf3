import { onScopeDispose, type Ref, ref } from 'vue'
import { type Envelope, onRequestDropped, quietly } from '@/api'

/** What `<Loaded>` can draw. */
export interface Loadable<T> {
  data: Readonly<Ref<T | undefined>>
  /** The latest load failed. */
  failed: Readonly<Ref<boolean>>
  /** Repeats the latest request. */
  reload(): Promise<unknown>
}

export interface LatestAnswer<T, A extends unknown[] = []> extends Loadable<T> {
  data: Ref<T | undefined>
  /** The server's message if it refused the latest load. For a single record a retry would not help. */
  refusal: Readonly<Ref<string | undefined>>
  /** True once `data` holds the answer; false when the request failed, a newer one was sent, or the component is gone. */
  load(...given: A): Promise<boolean>
}

/** The rows of an answer that is a list, or one page of it. */
export function rowsIn<R>(answer: R[] | { data: R[] } | undefined): R[] | undefined {
  return Array.isArray(answer) ? answer : answer?.data
}

/**
 * Data that are loaded repeatedly: only the latest request counts, and the former data stay until its answer comes.
 * `<Loaded v-slot="{ data }" :of="people">` draws the data, a loading sign or the error.
 * `data` may hold those of an earlier visit.
 */
export function useLatest<T, A extends unknown[]>(
  ask: (...given: A) => Promise<Envelope<T>>,
  data = ref() as Ref<T | undefined>,
): LatestAnswer<T, A> {
  const failed = ref(false)
  const refusal = ref<string>()
  let latest = 0
  let asked: A
  /** The arguments for which `data` was loaded. Loading the same again shows no loading indicator while `data` stays. */
  let shown: A | undefined
  let giveUp = () => {}
  onRequestDropped(() => giveUp())
  onScopeDispose(() => latest++, true)

  async function load(...given: A): Promise<boolean> {
    const mine = ++latest
    asked = given
    const again = data.value !== undefined && shown?.every((value, at) => value === given[at])
    const dropped = new Promise<undefined>((resolve) => (giveUp = () => resolve(undefined)))
    const answer = await Promise.race([again ? quietly(() => ask(...given)) : ask(...given), dropped]).catch(() => undefined)
    if (mine !== latest) return false
    failed.value = answer?.code !== 0
    refusal.value = failed.value ? answer?.msg : undefined
    if (answer?.code === 0) {
      data.value = answer.data
      shown = given
    } else if (shown && !again) {
      // The former data belong to other arguments.
      data.value = shown = undefined
    }
    return !failed.value
  }
  return { data, failed, refusal, load, reload: () => load(...asked) }
}
