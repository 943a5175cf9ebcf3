import type { Data } from '@/api/table'

/** Keys of codes and ids: `withoutPictographs` does not change their values. */
const idKeys = new Set(['codes', 'link_id', 'code', 'id', 'link_code', 'case_code', 'pr_code'])

/** Emoji with their joiners, keycaps, signs and symbols. Lone surrogates too: they change when sent, and the signature would fail. */
const pictographs = new RegExp(
  [
    '[\\u{1F000}-\\u{1FBFF}][\\u200D\\uFE0F]?',
    '[0-9*#]\\uFE0F\\u20E3',
    '[0-9#]\\u20E3',
    '[\\u203C-\\u3299]\\uFE0F\\u200D?',
    '[\\u2122-\\u2B55\\u303D\\u00A9\\u00AE\\u3030\\u2029]',
    '\\p{Surrogate}',
  ].join('|'),
  'gu',
)

export const withoutPictographs = (text: string) => text.replace(pictographs, '')

const hasRecords = (value: unknown): boolean =>
  Array.isArray(value) ? value.some(hasRecords) : typeof value === 'object' && value !== null

/** A plain list travels joined by commas, anything with records in it as JSON. */
export const toRequestText = (value: unknown) => (hasRecords(value) ? JSON.stringify(value) : String(value))

/** Cleans the data of a request in place and returns every value as the text that travels. */
export function handleNewData(data: Data): Record<string, string> {
  for (const [key, value] of Object.entries(data)) {
    if (value === null || value === undefined) data[key] = ''
    else if (typeof value === 'string') data[key] = idKeys.has(key) ? value.trim() : withoutPictographs(value.trim())
  }
  return Object.fromEntries(Object.entries(data).map(([key, value]) => [key, toRequestText(value)]))
}

/** Keys that hold a list in every answer, besides those that end in `_arr` or `_list`. */
const listKeys = new Set(['data', 'custom_fields', 'charge_data', 'team_lawyers', 'type_process', 'orderList', 'searchFields', 'options'])
const isListKey = (key: string) => listKeys.has(key) || /_(arr|list)$/.test(key)

/** Replaces null by [] in an answer: the server writes null for some empty lists. */
export function fillLists(answer: unknown) {
  if (typeof answer !== 'object' || !answer) return
  const record = answer as Data
  for (const [key, value] of Object.entries(record)) {
    if (value === null && isListKey(key)) record[key] = []
    else fillLists(value)
  }
}
