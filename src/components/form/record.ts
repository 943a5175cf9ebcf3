import type { Data } from '@/api/table'
import { modal } from '@/container'
import { deepClone } from '@/utils'
import { changedList, changesIn, isRecord, isSame } from './changes'
import type { Request } from './loads'

/** A request that has filled the form. */
interface Source {
  ask: Request<unknown>
  answer: unknown
  listsIn?: (answer: unknown) => Data
}

/** The stored record in an answer, which may hold other things beside it. A new record has no id: its answer holds only defaults. */
function recordIn(answer: unknown): Data | undefined {
  if (!isRecord(answer)) return undefined
  return answer.id ? answer : Object.values(answer).map(recordIn).find(Boolean)
}
/** The texts and numbers with these names in the stored record. A field that it lacks, or null, is an empty text. */
function valuesIn(answer: unknown, names: string[]): Data {
  const record = recordIn(answer) ?? {}
  return Object.fromEntries(names.map((name) => [name, typeof record[name] === 'object' ? '' : record[name]]))
}
const textsIn = (value: unknown): unknown[] => (isRecord(value) ? Object.values(value).flatMap(textsIn) : [value])

/** The texts and numbers in `latest` that `changed` would replace, although they are no longer those in `before`. */
function replaced(changed: unknown, before: unknown, latest: unknown): unknown[] {
  if (isRecord(changed) && isRecord(before)) {
    const names = Object.keys(before).filter((name) => name in changed)
    return names.flatMap((name) => replaced(changed[name], before[name], isRecord(latest) ? latest[name] : ''))
  }
  return Array.isArray(before) || isSame(latest, before) || isSame(latest, changed) ? [] : [latest]
}

/**
 * Compares a form with the record that the server stores. `request` returns all data of the form. Fields in `together` are sent all or not
 * at all.
 */
export function formRecord(request: () => Data, together?: string[]) {
  /** The data stored last, and the data of each later save without an answer: the server holds one of them. */
  let stored = [deepClone(request())]
  /** The latest lists on the server, of those that it stores only as a whole. */
  const lists: Data = {}
  const sources: Source[] = []

  /** `take` puts an answer into the form: the fields that it fills are as they are stored. */
  function fill<T>(ask: Request<T>, answer: T, take: (data: T) => void, listsIn?: (data: T) => Data) {
    if (listsIn || recordIn(answer)) sources.push({ ask, answer: deepClone(answer), listsIn } as Source)
    const typed = deepClone(request())
    take(answer)
    const filled = deepClone(request())
    for (const name in changesIn(filled, typed)) for (const it of stored) it[name] = filled[name]
    Object.assign(lists, listsIn?.(answer))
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

  /**
   * Asks for the record again if colleagues may have changed the same fields meanwhile. Lists take up their changes. For other fields the
   * user decides. False if nothing may be saved.
   */
  async function isUpToDate(): Promise<boolean> {
    const names = Object.keys(changes())
    const own = names.filter((name) => !(name in lists))
    const overwritten: unknown[] = []
    for (const { ask, answer, listsIn } of sources) {
      const isConcerned = (own.length && recordIn(answer)) || (own.length < names.length && listsIn)
      if (!isConcerned) continue
      const latest = await ask().catch(() => undefined)
      if (latest?.code !== 0) return false
      Object.assign(lists, listsIn?.(latest.data))
      const compared = (data: unknown) => ({ ...valuesIn(data, own), ...listsIn?.(data) })
      if (answer) overwritten.push(...replaced(changes(), compared(answer), compared(latest.data)))
    }
    // After a save without an answer, the changes may be the user's own.
    const sent = stored.slice(1).flatMap(textsIn)
    const others = overwritten.filter((value) => !sent.some((it) => isSame(value, it)))
    if (!others.length) return true
    // Whole numbers may be ids and kinds, which say nothing to the user.
    const words = others.filter((value) => /\D/.test(String(value))).join('\n')
    const text = `${words && `对方保存的内容：\n${words}\n\n`}是否用您的内容覆盖？`
    const question = { title: '内容刚被他人修改', text, confirm: '覆盖', confirmColor: 'var(--red-text)', cancel: '返回' }
    return (await modal(question)) === 'confirm'
  }

  return {
    fill,
    changes,
    isUpToDate,
    /** The answer to a save was lost: the server may have stored `sent`. */
    mayHold: (sent: Data) => void stored.push(sent),
    /** The server has stored a later version than the first. */
    dropFirst() {
      if (stored.length > 1) stored.shift()
    },
    holds(sent: Data) {
      stored = [sent]
      // The answers are older than this save.
      for (const source of sources) source.answer = undefined
    },
  }
}
