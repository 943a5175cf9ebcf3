import { textOf } from '@/api/sending/normalise'
import type { Data } from '@/api/table'

export const isRecord = (value: unknown): value is Data => typeof value === 'object' && value !== null && !Array.isArray(value)
export const isSame = (one: unknown, other: unknown) => textOf(one ?? '') === textOf(other ?? '')

/**
 * The fields of `now` that differ from any record in `before`. 1 equals "1", and null equals ''. Records inside are compared by field.
 * Fields in `together`, like the type and the id of a link, are returned all or not at all.
 */
export function changesIn(now: Data, before: Data | Data[], together: string[] = []): Data {
  const formers = [before].flat()
  const isOther = (name: string) => formers.some((former) => !isSame(now[name], former[name]))
  const names = Object.keys(now).filter((name) => (together.includes(name) ? together.some(isOther) : isOther(name)))
  return Object.fromEntries(
    names.map((name) => {
      const value = now[name]
      const inside = formers.map((former) => former[name])
      return [name, isRecord(value) && inside.every(isRecord) ? changesIn(value, inside) : value]
    }),
  )
}

/**
 * For lists that the server stores only as a whole: applies the user's changes from `before` to `now` to the `stored` list.
 * Entries that colleagues have added or removed meanwhile stay so. The fields of a record are merged one by one.
 */
export function changedList<T>(now: T, before: (T | undefined)[], stored: T): T {
  if (Array.isArray(now)) {
    const there = stored as unknown[]
    const formers = before.map((former) => (former ?? []) as unknown[])
    const chosen = now.filter((it) => there.includes(it) || !formers.every((former) => former.includes(it)))
    return [...chosen, ...there.filter((it) => !now.includes(it) && !formers.some((former) => former.includes(it)))] as T
  }
  if (isRecord(now) && isRecord(stored)) {
    const formers = before.map((former) => (former ?? {}) as Data)
    const entries = changedList(Object.keys(now), formers.map(Object.keys), Object.keys(stored)).map((name) => {
      const inside = formers.filter((former) => name in former).map((former) => former[name])
      const isInBoth = name in now && name in stored
      return [name, isInBoth ? changedList(now[name], inside, stored[name]) : (now[name] ?? stored[name])]
    })
    return Object.fromEntries(entries) as T
  }
  return before.length && before.every((former) => isSame(now, former)) ? stored : now
}
