import { onMounted, onScopeDispose } from 'vue'
import { type Envelope, onRequestDropped } from '@/api'
import { REPEATED } from '@/api/answers/envelope'
import { type Creation, creating } from '@/api/answers/lost'
import type { Data } from '@/api/table'
import { isCovered, modal, onShow, showBelow, toast, usePage } from '@/container'
import { deepClone } from '@/utils'
import { changedList, changesIn } from './changes'

type Request<T> = () => Promise<Envelope<T>>
type Send<T> = (id?: string) => Promise<Envelope<T>> | undefined

/**
 * Loads what a form shows, and saves it:
 *
 *     const { load, submit, changes } = useForm(() => form)
 *     load(() => api.case1.edit<Stored>(code), (stored) => filterFormData(stored, form))
 *     const save = () => submit(() => api.case1.save(changes(), id), navigateBack, () => commit('SET_PRIVY_UPDATE', Date.now()))
 *
 * `request` returns all data of the form. Fields in `together` are sent all or not at all.
 * Use `submit` also for a deletion that closes the page.
 * A dialog that writes several records calls `beginAnother` each time it opens.
 */
export function useForm(request: () => Data = () => ({}), together?: string[]) {
  const page = usePage()
  const showWhereLeft = showBelow()
  const missing = new Set<() => Promise<void>>()
  const failed = new Set<() => Promise<void>>()
  let complete = false
  // A form without `load` is complete from the start.
  onMounted(() => (complete ||= !missing.size))
  let busy = false
  let left = false
  /** The data stored last, and the data of each later save without an answer: the server holds one of them. */
  let stored = [deepClone(request())]
  /** The latest lists on the server, of those that it stores only as a whole. */
  let lists: Data = {}
  let renewLists = async () => true
  let { id } = page.query
  let creation: Creation = {}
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
  /** Shows the error instead of the form. If the form is already in use, its next tap loads again, before the user types more. */
  function fail(attempt: () => Promise<void>, told?: string) {
    failed.add(attempt)
    if (complete) page.box?.addEventListener('click', loadAgain, { capture: true, once: true })
    else page.lacks.value = { again: loadAgain, told }
  }
  onRequestDropped(() => {
    busy = false
    for (const attempt of missing) fail(attempt)
  })

  /** Nothing is saved before every `load` has succeeded. `listsIn` returns the lists that the server stores only as a whole. */
  function load<T>(ask: Request<T>, take: (data: T) => void, listsIn?: (data: T) => Data) {
    async function attempt() {
      failed.delete(attempt)
      const answer = await ask().catch(() => undefined)
      if (!missing.has(attempt)) return
      if (answer?.code !== 0) return fail(attempt, answer?.msg)
      const typed = deepClone(request())
      take(answer.data)
      missing.delete(attempt)
      const filled = deepClone(request())
      for (const name in changesIn(filled, typed)) for (const it of stored) it[name] = filled[name]
      if (listsIn) {
        lists = listsIn(answer.data)
        renewLists = async () => {
          const latest = await ask().catch(() => undefined)
          if (latest?.code === 0) lists = listsIn(latest.data)
          return latest?.code === 0
        }
      }
      if (!missing.size) {
        complete = true
        page.lacks.value = undefined
      }
    }
    missing.add(attempt)
    return attempt()
  }

  /** The fields that the user has changed: the others may have been changed by colleagues. Lists hold their latest entries, too. */
  function changes() {
    const now = request()
    const changed = changesIn(now, stored, together)
    for (const name in changed) {
      const before = stored.map((it) => it[name])
      if (name in lists) changed[name] = changedList(now[name], before, lists[name])
    }
    return changed
  }

  let sent: Data
  async function ask<T>(send: Send<T>) {
    sent = deepClone(request())
    const asked = creating(creation, () => send(id))
    const answer = await asked?.catch(() => undefined)
    // The server may have stored it all the same.
    if (asked && !answer) stored.push(sent)
    return answer
  }

  /**
   * An earlier save was stored, but its answer was lost: saves the changes since then to that record, `made`.
   * If `send` creates a record all the same, the user is asked first. Schedule items are saved by their `rcode`.
   */
  async function correct<T>(send: Send<T>, made: { id?: number; rcode?: string } | null) {
    id = made?.rcode ?? made?.id?.toString() ?? id
    stored.shift()
    // It has only changed something: that may happen again.
    if (!made) creation = {}
    const answer = await ask(send)
    if (answer?.msg !== REPEATED) return answer
    creation = {}
    const text = '此前提交的内容已保存，之后的修改未保存。是否将当前内容另存一份？'
    const isAnother = (await modal({ title: page.title.value, text, confirm: '另存一份' })) === 'confirm'
    return isAnother ? ask(send) : { ...answer, code: 0 }
  }

  /**
   * Runs one save at a time. `send` returns undefined if the form is invalid; its `id` is that of a record stored by an earlier save.
   * After a save `tell` always runs, but `goOn` only if the form is still open, and once no other page covers it.
   * `tell` also gets the `id` of a stored record, which the answer to a change lacks.
   */
  async function submit<T>(send: Send<T>, goOn: (data: T) => unknown, tell?: (data: T, id?: string) => unknown) {
    if (busy) return
    busy = true
    try {
      if (missing.size) return await loadAgain()
      if (Object.keys(changes()).some((name) => name in lists) && !(await renewLists())) return
      let answer = await ask(send)
      if (answer?.msg === REPEATED) answer = await correct(send, answer.data as object)
      if (answer?.code !== 0) return
      stored = [sent]
      creation = {}
      await tell?.(answer.data, id)
      if (left) return showWhereLeft()
      if (isCovered(page)) await new Promise<void>((resolve) => (uncovered = resolve))
      await goOn(answer.data)
    } finally {
      busy = false
    }
  }

  const beginAnother = () => {
    creation = {}
  }

  return { load, submit, changes, beginAnother }
}
