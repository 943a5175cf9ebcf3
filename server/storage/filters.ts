import { readDay, readFen, readInteger, readList, readRecord } from '../readers.ts'
import { type Condition, IN_LIST, likePattern, oneOf } from './db.ts'

// Conditions for the filters of lists. An empty filter sets no condition.

/** One of several codes or ids, joined by commas. */
export const codeFilter = (column: string, codes: string | undefined): Condition | undefined =>
  codes ? { text: `${column} ${IN_LIST}`, values: [JSON.stringify(readList(codes).map((code) => readInteger(code)))] } : undefined

/** One of the columns holds these words, or the same without blanks: a case number that was copied from a document may contain some. */
export function textFilter(words = '', ...columns: string[]): Condition | undefined {
  if (!words.trim()) return undefined
  const patterns = [...new Set([words.trim(), words.replace(/\s/g, '')])].map(likePattern)
  return oneOf(...columns.flatMap((column) => patterns.map((it) => ({ text: `${column} LIKE ? ESCAPE '\\'`, values: [it] }))))
}

const range =
  <T>(read: (text: string) => T, lowest: T, highest: T) =>
  (column: string, text: string | undefined): Condition | undefined => {
    const { start, end } = readRecord(text)
    return start || end
      ? { text: `${column} BETWEEN ? AND ?`, values: [start ? read(start) : lowest, end ? read(end) : highest] }
      : undefined
  }
/** Range from an object with `start` and `end`, one of which may be missing. Rows without a day never match. */
export const dayRangeFilter = range(readDay, '0', '9')
export const amountRangeFilter = range(readFen, 0, Number.MAX_SAFE_INTEGER)
