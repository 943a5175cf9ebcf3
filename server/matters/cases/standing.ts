import { COUNTS, caseProcesses } from '../caseParts.ts'
import { shownProcedure } from '../court/procedures.ts'

export const caseStates: Record<number, string> = { 1: '在办', 2: '结案', 3: '归档' }

/** Where a case is: what its latest procedure tells, and the result of the last one that has any. */
export function placeAtCourt(cid: number) {
  const procedures = caseProcesses.all({ cid }, `AND ${COUNTS} ORDER BY id DESC`).map(shownProcedure)
  const { process_code: process = '', la_time, unit_type, unit_name, unit_area } = procedures[0] ?? {}
  const { cj_time, trail, trail_text } = procedures.find((it) => it.trail) ?? {}
  return { process, la_time, unit_type, unit_name, unit_area, cj_time, trail, trail_text }
}
