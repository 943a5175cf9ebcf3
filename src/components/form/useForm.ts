import { onScopeDispose } from 'vue'
import { type Envelope, onRequestDropped } from '@/api'
import { REPEATED_REQUEST } from '@/api/answers/envelope'
import { type CreationNonces, sendCreation } from '@/api/answers/nonces'
import type { Data } from '@/api/table'
import { isCovered, modal, onShow, prepareRefresh, toast, usePage } from '@/container'
import { deepClone } from '@/utils'
import { type FetchData, useLoads } from './loads'
import { createFormRecord } from './record'

/** Returns a text instead of a request if the form cannot be sent: it says why. */
type Send<T> = (id?: string) => Promise<Envelope<T>> | string | undefined

/**
 * Loads what a form shows, and saves it:
 *
 *     const { load, submit, changes } = useForm(() => form)
 *     load(() => api.case1.edit<Stored>(code), (stored) => filterFormData(stored, form))
 *     const save = () => submit(() => api.case1.save(changes(), id), navigateBack, () => commit('SET_PRIVY_UPDATE', Date.now()))
 *
 * `getFormData` and `inseparableFields` are those of `createFormRecord`. `id` is that of the stored record, empty for a new one.
 * Use `submit` also for a deletion that closes the page.
 * A dialog that writes several records calls `beginAnother` each time it opens.
 */
export function useForm(getFormData: () => Data = () => ({}), inseparableFields?: string[], id = usePage().query.id) {
  const page = usePage()
  const refreshIfLeft = prepareRefresh()
  const loads = useLoads()
  const record = createFormRecord(getFormData, inseparableFields)
  /** Marks the saves that create one record, until the server has accepted one of them. */
  let creationNonces: CreationNonces = {}
  /** The id of the stored record, also of one that an earlier save has made. */
  let storedId = id
  let isSaving = false
  onRequestDropped(() => (isSaving = false))
  let hasLeft = false
  onScopeDispose(() => (hasLeft = true))
  /** Ends the wait of a save whose form is covered by another page. */
  let continueSave = () => {}
  onShow(() => continueSave())

  /** Nothing is saved before every `load` has succeeded. `listsIn` returns the lists that the server stores only as a whole. */
  const load = <T>(fetchData: FetchData<T>, fillForm: (data: T) => void, listsIn?: (data: T) => Data) =>
    loads.load(fetchData, (data) => record.applyAnswer(fetchData, data, fillForm, listsIn))

  function startRequest<T>(send: Send<T>) {
    const requestOrMessage = send(storedId)
    if (typeof requestOrMessage !== 'string') return requestOrMessage
    toast(requestOrMessage, { duration: 700, mask: true })
  }
  let sentData: Data
  async function sendForm<T>(send: Send<T>) {
    sentData = deepClone(getFormData())
    const request = sendCreation(creationNonces, () => startRequest(send))
    const answer = await request?.catch(() => undefined)
    if (request && !answer) record.addPossibleVersion(sentData)
    return answer
  }

  /**
   * An earlier save was stored, but its answer was lost: saves the changes since then to that record, `storedRecord`.
   * If `send` creates a record all the same, the user is asked first. Schedule items are saved by their `rcode`.
   */
  async function updateStoredRecord<T>(send: Send<T>, storedRecord: { id?: number; rcode?: string } | null) {
    storedId = storedRecord?.rcode ?? storedRecord?.id?.toString() ?? storedId
    record.dropOldestVersion()
    // It has only changed something: that may happen again.
    if (!storedRecord) creationNonces = {}
    const answer = await sendForm(send)
    if (answer?.msg !== REPEATED_REQUEST) return answer
    creationNonces = {}
    const text = '此前提交的内容已保存，之后的修改未保存。是否将当前内容另存一份？'
    const wantsCopy = (await modal({ title: page.title.value, text, confirm: '另存一份' })) === 'confirm'
    return wantsCopy ? sendForm(send) : { ...answer, code: 0 }
  }

  /**
   * Runs one save at a time. `send` gets the id of the stored record.
   * After a save `onSaved` always runs, but `closeForm`, which returns its navigation, only if the form is open, and once no other page
   * covers it.
   * `onSaved` also gets the `id` of a stored record, which the answer to a change lacks.
   */
  async function submit<T>(send: Send<T>, closeForm: (data: T) => unknown, onSaved?: (data: T, id?: string) => unknown) {
    if (isSaving) return
    isSaving = true
    try {
      if (!loads.isComplete()) return await loads.retryFailedLoads()
      if (!(await record.resolveConflicts())) return
      let answer = await sendForm(send)
      if (answer?.msg === REPEATED_REQUEST) answer = await updateStoredRecord(send, answer.data as object)
      if (answer?.code !== 0) return
      record.setStoredVersion(sentData)
      await onSaved?.(answer.data, storedId)
      if (hasLeft) return refreshIfLeft()
      if (isCovered(page)) await new Promise<void>((resolve) => (continueSave = resolve))
      // If the next page could not be loaded, the form is still open: its next save makes no second record.
      if ((await closeForm(answer.data)) !== false) creationNonces = {}
    } finally {
      isSaving = false
    }
  }

  function beginAnother() {
    creationNonces = {}
    storedId = id
  }

  return { load, submit, changes: record.changes, beginAnother }
}
