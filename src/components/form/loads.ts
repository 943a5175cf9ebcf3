import { onMounted, onScopeDispose } from 'vue'
import { type Envelope, onRequestDropped } from '@/api'
import { toast, usePage } from '@/container'

export type FetchData<T> = () => Promise<Envelope<T>>

/**
 * The requests that fill a form. The page shows the error in place of the form if one of them fails before the form is in use.
 * `fillForm` gets each answer.
 */
export function useLoads() {
  const page = usePage()
  const pendingLoads = new Set<() => Promise<void>>()
  const failedLoads = new Set<() => Promise<void>>()
  let isInUse = false
  // A form without `load` is in use from the start.
  onMounted(() => (isInUse ||= !pendingLoads.size))
  onScopeDispose(() => pendingLoads.clear())

  async function retryFailedLoads() {
    if (!failedLoads.size) return
    if (isInUse) toast('加载失败，正在重新加载')
    await Promise.all([...failedLoads].map((attempt) => attempt()))
  }
  /** If the form is already in use, its next tap loads again, before the user types more. */
  function offerRetry(attempt: () => Promise<void>, refusal?: string) {
    failedLoads.add(attempt)
    if (isInUse) page.scrollBox?.addEventListener('click', retryFailedLoads, { capture: true, once: true })
    else page.loadFailure.value = { retry: retryFailedLoads, refusal }
  }
  onRequestDropped(() => {
    for (const attempt of pendingLoads) offerRetry(attempt)
  })

  function load<T>(fetchData: FetchData<T>, fillForm: (data: T) => void) {
    async function attempt() {
      failedLoads.delete(attempt)
      const answer = await fetchData().catch(() => undefined)
      if (!pendingLoads.has(attempt)) return
      if (answer?.code !== 0) return offerRetry(attempt, answer?.msg)
      fillForm(answer.data)
      pendingLoads.delete(attempt)
      if (pendingLoads.size) return
      isInUse = true
      page.loadFailure.value = undefined
    }
    pendingLoads.add(attempt)
    return attempt()
  }

  return { load, retryFailedLoads, isComplete: () => !pendingLoads.size }
}
