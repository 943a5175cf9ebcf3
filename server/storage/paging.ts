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
export function toPage<T>(rows: T[], total: number, request: Record<string, string>, usual?: number) {
  const { size, number } = pageBounds(request, usual)
  return { data: rows, current_page: number, last_page: Math.max(1, Math.ceil(total / size)), total }
}

/** One page of a table's records, each mapped by `toRow`. Only the rows of this page are read. */
export function queryPage<T extends { id: number }>(
  { name, where }: Table<T>,
  { text, values, order }: Condition & { order: string },
  request: Record<string, string>,
  toRow: (record: T) => object,
  usual?: number,
) {
  const { size, skipped: offset } = pageBounds(request, usual)
  const ids = `SELECT id FROM ${name} WHERE ${text} ORDER BY ${order} LIMIT ? OFFSET ?`
  const records = where(`id IN (${ids}) ORDER BY ${order}`, [...values, size, offset])
  // A first page with room left is the whole list.
  const isWhole = !offset && records.length < size
  const total = isWhole ? records.length : queryRow<{ count: number }>(`SELECT count(*) AS count FROM ${name} WHERE ${text}`, values)!.count
  return toPage(
    records.map((it) => toRow(it)),
    total,
    request,
    usual,
  )
}

/** One page of a list that is already in memory. */
export function pageOfList<T>(rows: T[], request: Record<string, string>, usual?: number) {
  const { size, skipped } = pageBounds(request, usual)
  return toPage(rows.slice(skipped, skipped + size), rows.length, request, usual)
}

/** One page of an endless list: `last_page` only tells whether more rows follow, nothing is counted. */
export function endlessPage<T>(find: (limit: number, skipped: number) => T[], request: Record<string, string>, toRow: (row: T) => object) {
  const { size, number, skipped: offset } = pageBounds(request, 10)
  const rows = find(size + 1, offset)
  const last_page = number + Number(rows.length > size)
  return { data: rows.slice(0, size).map(toRow), current_page: number, last_page, total: offset + rows.length }
}
/** `endlessPage` for a table's records. */
export const queryEndlessPage = <T extends { id: number }>(
  { where }: Table<T>,
  { text, values, order }: Condition & { order: string },
  request: Record<string, string>,
  toRow: (record: T) => object,
) => endlessPage((limit, skipped) => where(`${text} ORDER BY ${order} LIMIT ? OFFSET ?`, [...values, limit, skipped]), request, toRow)
