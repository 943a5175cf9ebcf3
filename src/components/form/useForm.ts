import { onScopeDispose } from 'vue'
import { type Envelope, onRequestDropped } from '@/api'

type Request<T> = () => Promise<Envelope<T>>

/**
 * Loads what a form shows, and saves it:
 *
 *     const { load, submit } = useForm()
 *     load(() => api.case1.edit<Stored>(code), (stored) => filterFormData(stored, form))
 *     const save = () => submit(() => api.case1.save({ ...form }, id), navigateBack)
 *
 * Nothing is saved before everything has arrived; until then a tap on save asks again for what is missing.
 * One save runs at a time, and only a save that the server accepted goes on, unless the user has left the form since.
 */
export function useForm() {
  const missing = new Set<() => Promise<void>>()
  let busy = false
  onRequestDropped(() => (busy = false))
  let left = false
  onScopeDispose(() => (left = true))

  function load<T>(ask: Request<T>, take: (data: T) => void) {
    async function attempt() {
      const answer = await ask().catch(() => undefined)
      if (answer?.code !== 0 || !missing.has(attempt)) return
      take(answer.data)
      missing.delete(attempt)
    }
    missing.add(attempt)
    return attempt()
  }

  /** `send` checks the form first; it answers nothing when it has told the user what is wrong. */
  async function submit<T>(send: () => ReturnType<Request<T>> | undefined, saved: (data: T) => unknown) {
    if (busy) return
    busy = true
    try {
      if (missing.size) return void (await Promise.all([...missing].map((attempt) => attempt())))
      const answer = await send()?.catch(() => undefined)
      if (answer?.code === 0 && !left) await saved(answer.data)
    } finally {
      busy = false
    }
  }

  return { load, submit }
}
