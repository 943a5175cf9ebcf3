import { readInteger } from '../readers.ts'
import { type Condition, IN_LIST, queryRow, type Table } from './db.ts'

const MAX_PAGE_SIZE = 1000

/** The number of rows on a page, and of those before it. */
export function pageBounds({ page, pageSize }: Record<string, string>, usual = 20) {
  const size = Math.min(MAX_PAGE_SIZE, Math.max(1, readInteger(pageSize, { otherwise: usual })))
  const number = Math.max(1, readInteger(page, { to: 1_000_000, otherwise: 1 }))
  return { size, number, offset: (number - 1) * size }
}

/** One page of a list, as every list request answers it. */
export function toPage<T>(rows: T[], total: number, request: Record<string, string>, usual?: number) {
  const { size, number } = pageBounds(request, usual)
  return { data: rows, current_page: number, last_page: Math.max(1, Math.ceil(total / size)), total }
}

interface PageQuery extends Condition {
  order: string
  /** For conditions that no index helps: each row is read once, for the page and the total together. `order` then names columns only. */
  readsEveryRow?: boolean
}

function findPage<T extends { id: number }>(
  { name, where }: Table<T>,
  { text, values, order, readsEveryRow }: PageQuery,
  size: number,
  offset: number,
): { records: T[]; total: number } {
  if (readsEveryRow) {
    const columns = order.replace(/ (ASC|DESC)\b/g, '')
    const { total, ids } = queryRow<{ total: number; ids: string }>(
      `WITH matches AS MATERIALIZED (SELECT ${columns} FROM ${name} WHERE ${text})
       SELECT count(*) AS total, (SELECT json_group_array(id) FROM (SELECT id FROM matches ORDER BY ${order} LIMIT ? OFFSET ?)) AS ids FROM matches`,
      [...values, size, offset],
    )!
    return { records: where(`id ${IN_LIST} ORDER BY ${order}`, [ids]), total }
  }
  const ids = `SELECT id FROM ${name} WHERE ${text} ORDER BY ${order} LIMIT ? OFFSET ?`
  const records = where(`id IN (${ids}) ORDER BY ${order}`, [...values, size, offset])
  // A first page with room left is the whole list.
  if (!offset && records.length < size) return { records, total: records.length }
  return { records, total: queryRow<{ count: number }>(`SELECT count(*) AS count FROM ${name} WHERE ${text}`, values)!.count }
}

/** One page of a table's records, each mapped by `toRow`. Only the rows of this page are turned into records. */
export function queryPage<T extends { id: number }>(
  table: Table<T>,
  query: PageQuery,
  request: Record<string, string>,
  toRow: (record: T) => object,
  usual?: number,
) {
  const { size, offset } = pageBounds(request, usual)
  const { records, total } = findPage(table, query, size, offset)
  return toPage(
    records.map((it) => toRow(it)),
    total,
    request,
    usual,
  )
}

/** One page of a list that is already in memory. */
export function pageOfList<T>(rows: T[], request: Record<string, string>, usual?: number) {
  const { size, offset } = pageBounds(request, usual)
  return toPage(rows.slice(offset, offset + size), rows.length, request, usual)
}

/** One page of an endless list: `last_page` only tells whether more rows follow, nothing is counted. */
export function endlessPage<T>(find: (limit: number, offset: number) => T[], request: Record<string, string>, toRow: (row: T) => object) {
  const { size, number, offset } = pageBounds(request, 10)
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
) => endlessPage((limit, offset) => where(`${text} ORDER BY ${order} LIMIT ? OFFSET ?`, [...values, limit, offset]), request, toRow)
