import type { Data } from '@/api/table'
import { modal } from '@/container'
import { deepClone } from '@/utils'
import { changesIn, isRecord, isSame, mergeChanges } from './changes'
import type { FetchData } from './loads'

/** A request that has filled the form. */
interface LoadedAnswer {
  fetchData: FetchData<unknown>
  answer: unknown
  listsIn?: (answer: unknown) => Data
}

/** The stored record in an answer, which may hold other things beside it. A new record has no id: its answer holds only defaults. */
function storedRecordIn(answer: unknown): Data | undefined {
  if (!isRecord(answer)) return undefined
  return answer.id ? answer : Object.values(answer).map(storedRecordIn).find(Boolean)
}
/** The texts and numbers with these names in the stored record. A field that it lacks, or null, is an empty text. */
function storedValuesIn(answer: unknown, names: string[]): Data {
  const record = storedRecordIn(answer) ?? {}
  return Object.fromEntries(names.map((name) => [name, typeof record[name] === 'object' ? '' : record[name]]))
}
const leafValuesIn = (value: unknown): unknown[] => (isRecord(value) ? Object.values(value).flatMap(leafValuesIn) : [value])

/** The texts and numbers in `latestValue` that `ownValue` would replace, although they are no longer those in `previousValue`. */
function findOverwritten(ownValue: unknown, previousValue: unknown, latestValue: unknown): unknown[] {
  if (isRecord(ownValue) && isRecord(previousValue)) {
    const names = Object.keys(previousValue).filter((name) => name in ownValue)
    return names.flatMap((name) => findOverwritten(ownValue[name], previousValue[name], isRecord(latestValue) ? latestValue[name] : ''))
  }
  return Array.isArray(previousValue) || isSame(latestValue, previousValue) || isSame(latestValue, ownValue) ? [] : [latestValue]
}

/**
 * Compares a form with its stored record. `getFormData` returns all data of the form. Fields in `inseparableFields` are sent all or not
 * at all.
 */
export function createFormRecord(getFormData: () => Data, inseparableFields?: string[]) {
  /** The data stored last, and the data of each later save without an answer: the server holds one of them. */
  let possibleVersions = [deepClone(getFormData())]
  /** The latest lists on the server, of those that it stores only as a whole. */
  const latestLists: Data = {}
  const loadedAnswers: LoadedAnswer[] = []

  /** `fillForm` puts an answer into the form: the fields that it fills are as they are stored. */
  function applyAnswer<T>(fetchData: FetchData<T>, answer: T, fillForm: (data: T) => void, listsIn?: (data: T) => Data) {
    if (listsIn || storedRecordIn(answer)) loadedAnswers.push({ fetchData, answer: deepClone(answer), listsIn } as LoadedAnswer)
    const previousData = deepClone(getFormData())
    fillForm(answer)
    const filledData = deepClone(getFormData())
    for (const name in changesIn(filledData, previousData)) for (const it of possibleVersions) it[name] = filledData[name]
    Object.assign(latestLists, listsIn?.(answer))
  }

  /** The fields that the user has changed: the others may have been changed by colleagues. Lists hold their latest entries, too. */
  function changes() {
    const currentData = getFormData()
    const changedFields = changesIn(currentData, possibleVersions, inseparableFields)
    for (const name in changedFields) {
      const previousLists = possibleVersions.map((it) => it[name])
      if (name in latestLists) changedFields[name] = mergeChanges(currentData[name], previousLists, latestLists[name])
    }
    return changedFields
  }

  /**
   * Asks for the record again if colleagues may have changed the same fields meanwhile. Lists take up their changes. For other fields the
   * user decides. False if nothing may be saved.
   */
  async function resolveConflicts(): Promise<boolean> {
    const changedNames = Object.keys(changes())
    const plainNames = changedNames.filter((name) => !(name in latestLists))
    const overwrittenValues: unknown[] = []
    for (const { fetchData, answer, listsIn } of loadedAnswers) {
      const isAffected = (plainNames.length && storedRecordIn(answer)) || (plainNames.length < changedNames.length && listsIn)
      if (!isAffected) continue
      const latestAnswer = await fetchData().catch(() => undefined)
      if (latestAnswer?.code !== 0) return false
      Object.assign(latestLists, listsIn?.(latestAnswer.data))
      const toComparable = (data: unknown) => ({ ...storedValuesIn(data, plainNames), ...listsIn?.(data) })
      if (answer) overwrittenValues.push(...findOverwritten(changes(), toComparable(answer), toComparable(latestAnswer.data)))
    }
    // After a save without an answer, the changes may be the user's own.
    const sentValues = possibleVersions.slice(1).flatMap(leafValuesIn)
    const colleagueValues = overwrittenValues.filter((value) => !sentValues.some((it) => isSame(value, it)))
    if (!colleagueValues.length) return true
    // Whole numbers may be ids and kinds, which say nothing to the user.
    const readableValues = colleagueValues.filter((value) => /\D/.test(String(value))).join('\n')
    const text = `${readableValues && `对方保存的内容：\n${readableValues}\n\n`}是否用您的内容覆盖？`
    const question = { title: '内容刚被他人修改', text, confirm: '覆盖', confirmColour: 'var(--red-text)', cancel: '返回' }
    return (await modal(question)) === 'confirm'
  }

  return {
    applyAnswer,
    changes,
    resolveConflicts,
    /** The answer to a save was lost: the server may have stored `sentData`. */
    addPossibleVersion: (sentData: Data) => void possibleVersions.push(sentData),
    /** The server has stored a later version than the first. */
    dropOldestVersion() {
      if (possibleVersions.length > 1) possibleVersions.shift()
    },
    setStoredVersion(sentData: Data) {
      possibleVersions = [sentData]
      // The answers are older than this save.
      for (const loadedAnswer of loadedAnswers) loadedAnswer.answer = undefined
    },
  }
}
