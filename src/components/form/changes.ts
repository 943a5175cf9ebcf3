import { textOf } from '@/api/normalise'
import type { Data } from '@/api/table'

const isRecord = (value: unknown): value is Data => typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * What would travel otherwise than before: 1 and "1" are the same, nothing is an empty text. Of a record inside, too, only what is new.
 * Of what says something only `together`, like the kind and the number of a link, all travels or nothing.
 */
export function changesIn(now: Data, before: Data, together: string[] = []): Data {
  const isOther = (name: string) => textOf(now[name] ?? '') !== textOf(before[name] ?? '')
  const names = Object.keys(now).filter((name) => (together.includes(name) ? together.some(isOther) : isOther(name)))
  return Object.fromEntries(
    names.map((name) => {
      const [value, former] = [now[name], before[name]]
      return [name, isRecord(value) && isRecord(former) ? changesIn(value, former) : value]
    }),
  )
}

/** What equals nothing that a form holds. */
const UNKNOWN = '\0'
/** `before`, where the server may hold `now` instead: what differs counts as changed until an answer tells. */
export const inDoubt = (now: Data, before: Data): Data => ({
  ...before,
  ...Object.fromEntries(
    Object.entries(changesIn(now, before)).map(([name, value]) => {
      const former = before[name]
      return [name, isRecord(value) && isRecord(former) ? inDoubt(value, former) : UNKNOWN]
    }),
  ),
})
