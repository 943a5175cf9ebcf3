import { onMounted, onScopeDispose } from 'vue'
import { type Envelope, onRequestDropped } from '@/api'
import { toast, usePage } from '@/container'

export type Request<T> = () => Promise<Envelope<T>>

/**
 * The requests that fill a form. The page shows the error in place of the form if one of them fails before the form is in use.
 * `take` gets each answer.
 */
export function useLoads() {
  const page = usePage()
  const missing = new Set<() => Promise<void>>()
  const failed = new Set<() => Promise<void>>()
  let inUse = false
  // A form without `load` is in use from the start.
  onMounted(() => (inUse ||= !missing.size))
  onScopeDispose(() => missing.clear())

  async function loadAgain() {
    if (!failed.size) return
    if (inUse) toast('加载失败，正在重新加载')
    await Promise.all([...failed].map((attempt) => attempt()))
  }
  /** If the form is already in use, its next tap loads again, before the user types more. */
  function fail(attempt: () => Promise<void>, refusal?: string) {
    failed.add(attempt)
    if (inUse) page.scrollBox?.addEventListener('click', loadAgain, { capture: true, once: true })
    else page.loadFailure.value = { retry: loadAgain, refusal }
  }
  onRequestDropped(() => {
    for (const attempt of missing) fail(attempt)
  })

  function load<T>(ask: Request<T>, take: (data: T) => void) {
    async function attempt() {
      failed.delete(attempt)
      const answer = await ask().catch(() => undefined)
      if (!missing.has(attempt)) return
      if (answer?.code !== 0) return fail(attempt, answer?.msg)
      take(answer.data)
      missing.delete(attempt)
      if (missing.size) return
      inUse = true
      page.loadFailure.value = undefined
    }
    missing.add(attempt)
    return attempt()
  }

  return { load, loadAgain, isComplete: () => !missing.size }
}
