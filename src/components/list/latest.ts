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
  load(...args: A): Promise<boolean>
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
  fetchData: (...args: A) => Promise<Envelope<T>>,
  data = ref() as Ref<T | undefined>,
): LatestAnswer<T, A> {
  const failed = ref(false)
  const refusal = ref<string>()
  let latestLoad = 0
  let latestArgs: A
  /** The arguments for which `data` was loaded. Loading the same again shows no loading indicator while `data` stays. */
  let loadedArgs: A | undefined
  let giveUp = () => {}
  onRequestDropped(() => giveUp())
  onScopeDispose(() => latestLoad++, true)

  async function load(...args: A): Promise<boolean> {
    const thisLoad = ++latestLoad
    latestArgs = args
    const isReload = data.value !== undefined && loadedArgs?.every((value, at) => value === args[at])
    const droppedRequest = new Promise<undefined>((resolve) => (giveUp = () => resolve(undefined)))
    const answer = await Promise.race([isReload ? quietly(() => fetchData(...args)) : fetchData(...args), droppedRequest]).catch(
      () => undefined,
    )
    if (thisLoad !== latestLoad) return false
    failed.value = answer?.code !== 0
    refusal.value = failed.value ? answer?.msg : undefined
    if (answer?.code === 0) {
      data.value = answer.data
      loadedArgs = args
    } else if (loadedArgs && !isReload) {
      // The former data belong to other arguments.
      data.value = loadedArgs = undefined
    }
    return !failed.value
  }
  return { data, failed, refusal, load, reload: () => load(...latestArgs) }
}
