import { readAmount } from '../src/domain/money/amounts.ts'
import { refuse } from './refusal.ts'

/** A record inside a request. As in the request itself, every value is a text, and a plain list is joined by commas. */
export type FormFields = Record<string, string>

const MAX_ENTRIES = 1000

/** Runs a conversion from or to JSON. Lists inside lists can be too deep for `JSON.stringify`. */
function convertOrRefuse<T>(convert: () => T): T {
  try {
    return convert()
  } catch {
    return refuse('提交的内容格式有误')
  }
}
const parseJson = (text: string): unknown => convertOrRefuse(() => JSON.parse(text))

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function toText(value: unknown): string {
  if (value === null || value === undefined) return ''
  if (Array.isArray(value) && !value.some((it) => typeof it === 'object')) return value.join()
  return typeof value === 'object' ? convertOrRefuse(() => JSON.stringify(value)) : String(value)
}

const wordSet = (text: string) => new Set(text.trim().split(/\s+/))
/** Limit for all values named `name` or `title`, or ending in `_name` or `_title`. */
export const MAX_NAME_LENGTH = 200
const MAX_TEXT_LENGTH = 3000
/** Limit for `longTextFields`: announcements, the notes of a hearing, the thoughts on a case, the terms of a contract. */
const MAX_LONG_TEXT_LENGTH = 20_000
const longTextFields = wordSet('content arguments mine_view other_view judge_view summary difficulty solution result cp_content fee_terms')
/** Lists have no limit as a whole: `readList` and `readRecords` limit their entries. */
const listFields = wordSet(`
  sdata custom_fields process process_data privyc_data clcontact_data charge_data receive_data record_data file_datas work_info stages xf_date
  formFieldsData fields enum process_list file_fields
  ids codes uid assit host atuids auditor scopes industry member_uid role_ids org_ids select_org_id operator_ids privyc_names
  file_ids file_tem_ids sig_ids link_cases link_pr receive_record_ids receiverecord_id`)

const maxLengthOf = (name: string, usualLimit: number) =>
  /(?:^|_)(?:name|title)$/.test(name) ? MAX_NAME_LENGTH : longTextFields.has(name) ? Math.max(MAX_LONG_TEXT_LENGTH, usualLimit) : usualLimit

/** Refuses texts above their limit; nothing is cut. */
export function checkTextLengths(fields: FormFields, usualLimit = MAX_TEXT_LENGTH): FormFields {
  for (const [name, { length }] of Object.entries(fields)) {
    const maxLength = maxLengthOf(name, usualLimit)
    if (length > maxLength && !listFields.has(name))
      refuse(`${maxLength === MAX_NAME_LENGTH ? '名称' : '单项内容'}不能超过${maxLength}个字`)
  }
  return fields
}

const toFormFields = (value: unknown): FormFields =>
  isRecord(value)
    ? checkTextLengths(Object.fromEntries(Object.entries(value).map(([key, it]) => [key, toText(it)])))
    : refuse('提交的内容格式有误')

/** The records that a value holds as JSON; none for an empty one. */
export function readRecords(text: string | undefined): FormFields[] {
  const entries = text ? parseJson(text) : []
  if (!Array.isArray(entries)) refuse('提交的内容格式有误')
  if (entries.length > MAX_ENTRIES) refuse(`一次最多提交${MAX_ENTRIES}条`)
  return entries.map(toFormFields)
}

/** The one record that a value holds as JSON. */
export const readRecord = (text: string | undefined): FormFields => (text ? toFormFields(parseJson(text)) : {})

/** The values of a plain list, without duplicates. */
export function readList(text: string | undefined): string[] {
  const values = [...new Set((text ?? '').split(',').filter(Boolean))]
  if (values.some(({ length }) => length > MAX_NAME_LENGTH)) refuse('提交的内容过长')
  return values.length > MAX_ENTRIES ? refuse(`一次最多提交${MAX_ENTRIES}条`) : values
}

/** The ids of a plain list, without duplicates: "1" and "01" are the same id. */
export const readIds = (text: string | undefined): number[] => [...new Set(readList(text).map((it) => readInteger(it)))]

/** A whole number within its bounds; `otherwise` for an empty text. */
export function readInteger(
  text: string | undefined,
  { from = 0, to = Number.MAX_SAFE_INTEGER, otherwise = from }: { from?: number; to?: number; otherwise?: number } = {},
): number {
  if (!text) return otherwise
  const number = Number(text)
  return Number.isInteger(number) && number >= from && number <= to ? number : refuse('提交的数字有误')
}

/** An amount in yuan as whole fen; 0 for an empty text. */
export function readFen(text: string | undefined): number {
  const { fen, message } = readAmount(text ?? '')
  return message ? refuse(message) : fen
}

/** A text as it was typed. */
export const readText = (text: string) => text
/** 0 male, 1 female; null while unknown. */
export const readSex = (text: string) => (text === '' ? null : (readInteger(text, { to: 1 }) as 0 | 1))

/** How each field of a record is read from a form; some need `more` than its text. Without a reader, what users type would be dropped. */
export type FieldReaders<T, More extends unknown[] = []> = { [K in keyof T]: (text: string, ...more: More) => T[K] | undefined }

/** Reads the fields that the form contains. Missing fields are left out, so that an update does not change them. */
export const readFields = <T, More extends unknown[]>(readers: FieldReaders<T, More>, data: FormFields, ...more: More) =>
  Object.fromEntries(
    Object.entries<FieldReaders<T, More>[keyof T]>(readers)
      .map(([name, read]) => [name, data[name] === undefined ? undefined : read(data[name], ...more)])
      .filter(([, value]) => value !== undefined),
  ) as Partial<T>

/** The choice with a name from a request. Inherited names such as "constructor" find nothing. */
export const findChoice = <T>(choices: Record<string, T>, name = ''): T | undefined =>
  Object.hasOwn(choices, name) ? choices[name] : undefined

/** Whether a switch is on: forms send "1", lists send "true". */
export const isOn = (text: string | undefined): boolean => text === 'true' || text === '1'

/** A day of the calendar as "YYYY-MM-DD", also if written with "/"; an empty text stays empty. */
export function readDay(text: string | undefined): string {
  const dayText = (text ?? '').replaceAll('/', '-')
  if (!dayText) return ''
  const at = new Date(`${dayText}T00:00:00Z`)
  const isDay = /^(19|20|21)\d\d-\d\d-\d\d$/.test(dayText) && !Number.isNaN(at.getTime()) && at.toISOString().startsWith(dayText)
  return isDay ? dayText : refuse('日期有误')
}

/** A day with its time as "YYYY-MM-DD HH:mm"; seconds are passed over. */
export function readDateTime(text: string | undefined): string {
  if (!text) return ''
  const [, date, time] = /^(\S+) (([01]\d|2[0-3]):[0-5]\d)(:\d\d)?$/.exec(text) ?? refuse('时间有误')
  return `${readDay(date)} ${time}`
}

const DAY = 86_400_000
const DAY_PATTERN = /^\d{4}-\d\d-\d\d/

/** The first and the last day of a requested period, at most `maxDays` days apart. */
export function readPeriod(from: string | undefined, to: string | undefined, maxDays = 400): { from: string; to: string } {
  const [first, last] = [from ?? '', to ?? ''].map((text) => (DAY_PATTERN.test(text) ? Date.parse(text.slice(0, 10)) : Number.NaN)) as [
    number,
    number,
  ]
  if (Number.isNaN(first) || Number.isNaN(last)) refuse('日期有误')
  if (last - first > maxDays * DAY) refuse(`一次最多查询${maxDays}天`)
  return { from: from!.slice(0, 10), to: to!.slice(0, 10) }
}
