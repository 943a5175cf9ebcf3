type Fields = Record<string, unknown>

const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null

/** A record as JSON knows it: no list, date or file. */
function isRecord(value: unknown): value is Fields {
  if (!isObject(value)) return false
  const prototype = Object.getPrototypeOf(value)
  return prototype === Object.prototype || prototype === null
}

/** Copies lists and records; everything else is shared. */
export function deepClone<T>(value: T): T {
  if (Array.isArray(value)) return value.filter(() => true).map(deepClone) as T
  if (!isRecord(value)) return value
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, deepClone(entry)])) as T
}

/** The texts "undefined" and "null" count as empty too; 0, false and blanks do not. */
export function isEmpty(value: unknown): boolean {
  if (value === undefined || value === null || value === '' || value === 'undefined' || value === 'null') return true
  return Array.isArray(value) ? value.length === 0 : isRecord(value) && Object.keys(value).length === 0
}
export const notEmpty = (value: unknown) => !isEmpty(value)

/** Whether two forms hold the same values; 1 and "1" differ. */
export function compareFormData(a: unknown, b: unknown): boolean {
  if (!isObject(a) || !isObject(b)) return a === b
  const keys = Object.keys(a)
  return keys.length === Object.keys(b).length && keys.every((key) => Object.hasOwn(b, key) && compareFormData(a[key], b[key]))
}

/** Removes null, undefined and '' from the filters. Records inside are cleaned too, and stay even if they become empty. */
export function dealObjectValue(filters: Fields | null | undefined | ''): Fields {
  return Object.fromEntries(
    Object.entries(filters || {})
      .filter(([, value]) => value !== null && value !== undefined && value !== '')
      .map(([key, value]) => [key, isRecord(value) ? dealObjectValue(value) : value]),
  )
}

/** Fills a form from a record, without keys that the form lacks; null and false become an empty text. */
export function filterFormData<F extends object>(source: object, form: F): F {
  for (const [key, value] of Object.entries(source)) {
    if (Object.hasOwn(form, key)) (form as Fields)[key] = value === false ? '' : (value ?? '')
  }
  return form
}
