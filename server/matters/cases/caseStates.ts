import { yuanIfAny } from '../../money/money.ts'
import { caseProcedures, IS_EFFECTIVE } from '../caseParts.ts'
import { lastHearingDay } from '../court/hearings.ts'
import { toProcedureRow } from '../court/procedures.ts'
import type { Case } from '../matters.ts'

export const caseStates = { 1: '在办', 2: '结案', 3: '归档' }

/** Court and dates of the latest procedure, and the result of the latest procedure that has one. */
export function courtStatusOf(cid: number) {
  const procedures = caseProcedures.all({ cid }, `AND ${IS_EFFECTIVE} ORDER BY id DESC`).map(toProcedureRow)
  const { process_code: process = '', la_time, unit_type, unit_name, unit_area } = procedures[0] ?? {}
  const { cj_time, trail, trail_text } = procedures.find((it) => it.trail) ?? {}
  return { process, la_time, unit_type, unit_name, unit_area, cj_time, trail, trail_text }
}

/** Court, result and hearing day of a case, for lists of linked cases. */
export function trialFacts({ id, anhao, suc_amount }: Case) {
  const { unit_name, trail_text } = courtStatusOf(id)
  return { anhao, unit_name, trail_text, kt_date: lastHearingDay(id), suc_amount: yuanIfAny(suc_amount) }
}
