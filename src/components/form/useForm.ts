import { onMounted, onScopeDispose } from 'vue'
import { type Envelope, onRequestDropped } from '@/api'
import type { Data } from '@/api/table'
import { isCovered, onShow, showBelow, toast, usePage } from '@/container'
import { deepClone } from '@/utils'
import { changesIn, inDoubt } from './changes'

type Request<T> = () => Promise<Envelope<T>>

/**
 * Loads what a form shows, and saves it:
 *
 *     const { load, submit, changes } = useForm(() => form)
 *     load(() => api.case1.edit<Stored>(code), (stored) => filterFormData(stored, form))
 *     const save = () => submit(() => api.case1.save(changes(), id), navigateBack, () => commit('SET_PRIVY_UPDATE', Date.now()))
 *
 * Nothing is saved before everything has arrived. As long as something failed to come, the page says so in place of the form;
 * once the form was there, its first tap asks again, before the user types what the answer would replace.
 * A stored record is saved with its `changes()` alone: what a colleague has changed meanwhile stays. `request` tells what the form
 * would send as a whole; whatever is still as it was stored is left out, but for what says something only `together`.
 * One save runs at a time, and only a save that the server accepted goes on: a deletion that closes its page is one too.
 */
export function useForm(request: () => Data = () => ({}), together?: string[]) {
  const page = usePage()
  const showWhereLeft = showBelow()
  const missing = new Set<() => Promise<void>>()
  const failed = new Set<() => Promise<void>>()
  let complete = false
  // One that begins without a load was there from the start.
  onMounted(() => (complete ||= !missing.size))
  let busy = false
  let left = false
  /** What the form would send if the user had changed nothing. */
  let stored = deepClone(request())
  onScopeDispose(() => {
    left = true
    missing.clear()
  })
  let uncovered = () => {}
  onShow(() => uncovered())

  async function loadAgain() {
    if (!failed.size) return
    if (complete) toast('加载失败，正在重新加载')
    await Promise.all([...failed].map((attempt) => attempt()))
  }
  function fail(attempt: () => Promise<void>, told?: string) {
    failed.add(attempt)
    if (complete) page.box?.addEventListener('click', loadAgain, { capture: true, once: true })
    else page.lacks.value = { again: loadAgain, told }
  }
  onRequestDropped(() => {
    busy = false
    for (const attempt of missing) fail(attempt)
  })

  function load<T>(ask: Request<T>, take: (data: T) => void) {
    async function attempt() {
      failed.delete(attempt)
      const answer = await ask().catch(() => undefined)
      if (!missing.has(attempt)) return
      if (answer?.code !== 0) return fail(attempt, answer?.msg)
      const typed = deepClone(request())
      take(answer.data)
      missing.delete(attempt)
      const filled = deepClone(request())
      for (const name in changesIn(filled, typed)) stored[name] = filled[name]
      if (!missing.size) {
        complete = true
        page.lacks.value = undefined
      }
    }
    missing.add(attempt)
    return attempt()
  }

  const changes = () => changesIn(request(), stored, together)

  /**
   * `send` checks the form first; it answers nothing when it has told the user what is wrong.
   * `goOn` leads from the form, or asks something more: only who still has it open, and not before it is in front again where
   * another page has come over it. `tell` says to others what was saved, and does what else belongs to it, wherever the user is by then.
   */
  async function submit<T>(send: () => ReturnType<Request<T>> | undefined, goOn: (data: T) => unknown, tell?: (data: T) => unknown) {
    if (busy) return
    busy = true
    try {
      if (missing.size) return await loadAgain()
      const sent = deepClone(request())
      const asked = send()
      const answer = await asked?.catch(() => undefined)
      // Perhaps it has been stored all the same.
      if (asked && !answer) stored = inDoubt(sent, stored)
      if (answer?.code !== 0) return
      stored = sent
      await tell?.(answer.data)
      if (left) return showWhereLeft()
      if (isCovered(page)) await new Promise<void>((resolve) => (uncovered = resolve))
      await goOn(answer.data)
    } finally {
      busy = false
    }
  }

  return { load, submit, changes }
}
