import { type FieldReaders, type FormFields, readDay, readFen, readFields, readInteger, readText } from '../../readers.ts'
import { now } from '../../time.ts'
import type { Case, ServerField } from '../matters.ts'

const readOptionalInteger = (text: string) => (text ? readInteger(text) : null)
/** An empty text is null, not 0. */
const readOptionalFen = (text: string) => (text ? readFen(text) : null)

type OtherCaseField = 'case_code' | 'case_name' | 'g_status' | 'degree' | 'type' | 'process_text' | 'anhao' | 'cl_id' | 'link_pr'
const readers: FieldReaders<Omit<Case, ServerField | OtherCaseField>> = {
  anyou: readText,
  pr_time: readDay,
  stage_text: readText,
  from_text: readText,
  case_mark: readText,
  custom_tag: readText,
  c_amount: readFen,
  fee_subject: readText,
  w_fee: readFen,
  charge_desc: readText,
  fee_mark: readText,
  suc_amount: readOptionalFen,
  j_time: readDay,
  ja_status: readOptionalInteger,
  actual_receipt: readOptionalFen,
  g_time: readDay,
  g_address: readText,
  g_user: readOptionalInteger,
}
/** Reads the case fields in a request; others are left out. */
export const readCaseFields = (data: FormFields) => readFields(readers, data)

const closingSteps = [
  { day: 'j_time', others: ['ja_status', 'actual_receipt'] },
  { day: 'g_time', others: ['g_address', 'g_user'] },
] as const
const isEntered = (value: unknown) => value !== undefined && value !== null && value !== ''

/** The changes with the state that they give the case. What closes or archives it without a day does so today. */
export function withState(changes: Partial<Case>, previousCase: Partial<Case> = {}): Partial<Case> {
  const updatedFields = { ...changes }
  for (const { day, others } of closingSteps)
    if (!previousCase[day] && !updatedFields[day] && others.some((name) => isEntered(changes[name])))
      updatedFields[day] = now().slice(0, 10)
  const { g_time, j_time, ja_status } = { ...previousCase, ...updatedFields }
  return { ...updatedFields, g_status: g_time ? 3 : j_time || isEntered(ja_status) ? 2 : 1 }
}
