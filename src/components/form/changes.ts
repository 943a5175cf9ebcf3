import { toRequestText } from '@/api/sending/normalise'
import type { Data } from '@/api/table'

export const isRecord = (value: unknown): value is Data => typeof value === 'object' && value !== null && !Array.isArray(value)
export const isSame = (one: unknown, other: unknown) => toRequestText(one ?? '') === toRequestText(other ?? '')

/**
 * The fields of `currentData` that differ from a record in `previous`. 1 equals "1", null equals ''. Records inside are compared by field.
 * Fields in `inseparableFields`, like the type and the id of a link, are returned all or not at all.
 */
export function changesIn(currentData: Data, previous: Data | Data[], inseparableFields: string[] = []): Data {
  const previousVersions = [previous].flat()
  const hasChanged = (name: string) => previousVersions.some((version) => !isSame(currentData[name], version[name]))
  const changedNames = Object.keys(currentData).filter((name) =>
    inseparableFields.includes(name) ? inseparableFields.some(hasChanged) : hasChanged(name),
  )
  return Object.fromEntries(
    changedNames.map((name) => {
      const value = currentData[name]
      const previousValues = previousVersions.map((version) => version[name])
      return [name, isRecord(value) && previousValues.every(isRecord) ? changesIn(value, previousValues) : value]
    }),
  )
}

/**
 * For lists that the server stores only as a whole: applies the user's changes since `previousValues` to `storedValue`.
 * Entries that colleagues have added or removed meanwhile stay so. The fields of a record are merged one by one.
 */
export function mergeChanges<T>(currentValue: T, previousValues: (T | undefined)[], storedValue: T): T {
  if (Array.isArray(currentValue)) {
    const storedEntries = storedValue as unknown[]
    const previousLists = previousValues.map((value) => (value ?? []) as unknown[])
    const ownEntries = currentValue.filter((it) => storedEntries.includes(it) || !previousLists.every((list) => list.includes(it)))
    return [
      ...ownEntries,
      ...storedEntries.filter((it) => !currentValue.includes(it) && !previousLists.some((list) => list.includes(it))),
    ] as T
  }
  if (isRecord(currentValue) && isRecord(storedValue)) {
    const previousRecords = previousValues.map((value) => (value ?? {}) as Data)
    const entries = mergeChanges(Object.keys(currentValue), previousRecords.map(Object.keys), Object.keys(storedValue)).map((name) => {
      const previousFields = previousRecords.filter((record) => name in record).map((record) => record[name])
      const isInBoth = name in currentValue && name in storedValue
      return [
        name,
        isInBoth ? mergeChanges(currentValue[name], previousFields, storedValue[name]) : (currentValue[name] ?? storedValue[name]),
      ]
    })
    return Object.fromEntries(entries) as T
  }
  return previousValues.length && previousValues.every((value) => isSame(currentValue, value)) ? storedValue : currentValue
}
