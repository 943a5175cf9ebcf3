import { day, fen, list, record, whole } from '../readers.ts'
import { anyOf, type Condition, holding } from './db.ts'

// Conditions for the filters of lists. An empty filter sets no condition.

/** One of several codes or ids, joined by commas. */
export const among = (column: string, codes: string | undefined): Condition | undefined =>
  codes ? { text: `${column} ${anyOf}`, values: [JSON.stringify(list(codes).map((code) => whole(code)))] } : undefined

/** One of the columns holds these words. */
export const naming = (words: string | undefined, ...columns: string[]): Condition | undefined =>
  words?.trim()
    ? { text: columns.map((column) => `${column} LIKE ? ESCAPE '\\'`).join(' OR '), values: columns.map(() => holding(words)) }
    : undefined

const range =
  <T>(read: (text: string) => T, lowest: T, highest: T) =>
  (column: string, text: string | undefined): Condition | undefined => {
    const { start, end } = record(text)
    return start || end
      ? { text: `${column} BETWEEN ? AND ?`, values: [start ? read(start) : lowest, end ? read(end) : highest] }
      : undefined
  }
/** Range from an object with `start` and `end`, one of which may be missing. Rows without a day never match. */
export const days = range(day, '0', '9')
export const amounts = range(fen, 0, Number.MAX_SAFE_INTEGER)
