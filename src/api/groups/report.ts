import { defineGroup, get, put } from '../table.ts'

/** Progress reports of a case, shared by an access code. */
export const report = defineGroup({
  getReportCode: get('getReportCode'),
  getSignal: get('report'),
  modify: put('report/:id', 'id data'),
})
