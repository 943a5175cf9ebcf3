import { get, group, put } from '../table.ts'

/** Progress reports of a case, shared by an access code. */
export const report = group({
  getReportCode: get('getReportCode'),
  getSignal: get('report'),
  modify: put('report/:id', 'id data'),
})
