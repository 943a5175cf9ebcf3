import { readInteger } from '../readers.ts'
import { type Condition, queryRow, type Table } from './db.ts'

const LARGEST = 1000

/** The number of rows on a page, and of those before it. */
export function pageBounds({ page, pageSize }: Record<string, string>, usual = 20) {
  const size = Math.min(LARGEST, Math.max(1, readInteger(pageSize, { otherwise: usual })))
  const number = Math.max(1, readInteger(page, { to: 1_000_000, otherwise: 1 }))
  return { size, number, skipped: (number - 1) * size }
}

/** One page of a list, as every list request answers it. */
export function toPage<T>(rows: T[], total: number, asked: Record<string, string>, usual?: number) {
  const { size, number } = pageBounds(asked, usual)
  return { data: rows, current_page: number, last_page: Math.max(1, Math.ceil(total / size)), total }
}

/** One page of a table's records, each mapped by `shown`. Only the rows of this page are read. */
export function queryPage<T extends { id: number }>(
  { name, where }: Table<T>,
  { text, values, order }: Condition & { order: string },
  asked: Record<string, string>,
  shown: (record: T) => object,
  usual?: number,
) {
  const { size, skipped } = pageBounds(asked, usual)
  const ids = `SELECT id FROM ${name} WHERE ${text} ORDER BY ${order} LIMIT ? OFFSET ?`
  const found = where(`id IN (${ids}) ORDER BY ${order}`, [...values, size, skipped])
  // A first page with room left is the whole list.
  const isWhole = !skipped && found.length < size
  const total = isWhole ? found.length : queryRow<{ count: number }>(`SELECT count(*) AS count FROM ${name} WHERE ${text}`, values)!.count
  return toPage(
    found.map((it) => shown(it)),
    total,
    asked,
    usual,
  )
}

/** One page of a list that is already in memory. */
export function pageOfList<T>(all: T[], asked: Record<string, string>, usual?: number) {
  const { size, skipped } = pageBounds(asked, usual)
  return toPage(all.slice(skipped, skipped + size), all.length, asked, usual)
}

/** One page of an endless list: `last_page` only tells whether more rows follow, nothing is counted. */
export function endlessPage<T>(find: (limit: number, skipped: number) => T[], asked: Record<string, string>, shown: (row: T) => object) {
  const { size, number, skipped } = pageBounds(asked, 10)
  const found = find(size + 1, skipped)
  const last_page = number + Number(found.length > size)
  return { data: found.slice(0, size).map(shown), current_page: number, last_page, total: skipped + found.length }
}
/** `endlessPage` for a table's records. */
export const queryEndlessPage = <T extends { id: number }>(
  { where }: Table<T>,
  { text, values, order }: Condition & { order: string },
  asked: Record<string, string>,
  shown: (record: T) => object,
) => endlessPage((limit, skipped) => where(`${text} ORDER BY ${order} LIMIT ? OFFSET ?`, [...values, limit, skipped]), asked, shown)
