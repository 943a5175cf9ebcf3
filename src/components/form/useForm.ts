import { onScopeDispose } from 'vue'
import { type Envelope, onRequestDropped } from '@/api'
import { REPEATED } from '@/api/answers/envelope'
import { type Creation, sendCreation } from '@/api/answers/lost'
import type { Data } from '@/api/table'
import { isCovered, modal, onShow, prepareRefresh, toast, usePage } from '@/container'
import { deepClone } from '@/utils'
import { type Request, useLoads } from './loads'
import { formRecord } from './record'

/** Returns a text instead of a request if the form cannot be sent: it says why. */
type Send<T> = (id?: string) => Promise<Envelope<T>> | string | undefined

/**
 * Loads what a form shows, and saves it:
 *
 *     const { load, submit, changes } = useForm(() => form)
 *     load(() => api.case1.edit<Stored>(code), (stored) => filterFormData(stored, form))
 *     const save = () => submit(() => api.case1.save(changes(), id), navigateBack, () => commit('SET_PRIVY_UPDATE', Date.now()))
 *
 * `request` and `together` are those of `formRecord`. `id` is that of the stored record, empty for a new one.
 * Use `submit` also for a deletion that closes the page.
 * A dialog that writes several records calls `beginAnother` each time it opens.
 */
export function useForm(request: () => Data = () => ({}), together?: string[], id = usePage().query.id) {
  const page = usePage()
  const showWhereLeft = prepareRefresh()
  const loads = useLoads()
  const record = formRecord(request, together)
  /** Marks the saves that create one record, until the server has accepted one of them. */
  let creation: Creation = {}
  /** The id of the stored record, also of one that an earlier save has made. */
  let made = id
  let busy = false
  onRequestDropped(() => (busy = false))
  let hasLeft = false
  onScopeDispose(() => (hasLeft = true))
  /** Ends the wait of a save whose form is covered by another page. */
  let uncovered = () => {}
  onShow(() => uncovered())

  /** Nothing is saved before every `load` has succeeded. `listsIn` returns the lists that the server stores only as a whole. */
  const load = <T>(ask: Request<T>, take: (data: T) => void, listsIn?: (data: T) => Data) =>
    loads.load(ask, (data) => record.fill(ask, data, take, listsIn))

  function begin<T>(send: Send<T>) {
    const asked = send(made)
    if (typeof asked !== 'string') return asked
    toast(asked, { duration: 700, mask: true })
  }
  let sent: Data
  async function ask<T>(send: Send<T>) {
    sent = deepClone(request())
    const asked = sendCreation(creation, () => begin(send))
    const answer = await asked?.catch(() => undefined)
    if (asked && !answer) record.mayHold(sent)
    return answer
  }

  /**
   * An earlier save was stored, but its answer was lost: saves the changes since then to that record, `stored`.
   * If `send` creates a record all the same, the user is asked first. Schedule items are saved by their `rcode`.
   */
  async function correct<T>(send: Send<T>, stored: { id?: number; rcode?: string } | null) {
    made = stored?.rcode ?? stored?.id?.toString() ?? made
    record.dropFirst()
    // It has only changed something: that may happen again.
    if (!stored) creation = {}
    const answer = await ask(send)
    if (answer?.msg !== REPEATED) return answer
    creation = {}
    const text = '此前提交的内容已保存，之后的修改未保存。是否将当前内容另存一份？'
    const isAnother = (await modal({ title: page.title.value, text, confirm: '另存一份' })) === 'confirm'
    return isAnother ? ask(send) : { ...answer, code: 0 }
  }

  /**
   * Runs one save at a time. `send` gets the id of the stored record.
   * After a save `tell` always runs, but `goOn`, which returns its navigation, only if the form is still open, and once no other page
   * covers it.
   * `tell` also gets the `id` of a stored record, which the answer to a change lacks.
   */
  async function submit<T>(send: Send<T>, goOn: (data: T) => unknown, tell?: (data: T, id?: string) => unknown) {
    if (busy) return
    busy = true
    try {
      if (!loads.isComplete()) return await loads.loadAgain()
      if (!(await record.isUpToDate())) return
      let answer = await ask(send)
      if (answer?.msg === REPEATED) answer = await correct(send, answer.data as object)
      if (answer?.code !== 0) return
      record.holds(sent)
      await tell?.(answer.data, made)
      if (hasLeft) return showWhereLeft()
      if (isCovered(page)) await new Promise<void>((resolve) => (uncovered = resolve))
      // If the next page could not be loaded, the form is still open: its next save makes no second record.
      if ((await goOn(answer.data)) !== false) creation = {}
    } finally {
      busy = false
    }
  }

  function beginAnother() {
    creation = {}
    made = id
  }

  return { load, submit, changes: record.changes, beginAnother }
}
