import { type CaseType, caseTypes } from '../../../src/domain/matters/caseTypes.ts'
import { type Call, withMessage } from '../../call.ts'
import { saveCharges } from '../../money/charges.ts'
import { addFirstReceivables } from '../../money/receivables.ts'
import { readColleagueId } from '../../organisation/colleagues.ts'
import { readRecords } from '../../readers.ts'
import { randomCode } from '../../storage/secrets.ts'
import { now } from '../../time.ts'
import { parties } from '../caseParts.ts'
import { addProcedure } from '../court/procedures.ts'
import { readCustomValues, refreshSearch, saveStaff } from '../forms/matterForms.ts'
import { logMatterActivity } from '../log/log.ts'
import { cases } from '../matters.ts'
import { defaultCaseName, readPartyFields } from '../parties.ts'
import { readCaseFields, withState } from './fields.ts'

/** Stores a new case with its parties, procedures, fees, staff and first receivables. */
export function createCase(call: Call) {
  const { data, user, org } = call
  const namedParties = readRecords(data.privyc_data).filter(({ name }) => name?.trim())
  // The place of the files alone does not archive a new case.
  const { g_address, ...values } = readCaseFields(data)
  const fields = { ...withState(values), g_address }
  if (fields.g_user) readColleagueId(org, data.g_user)
  const newCase = cases.insert({
    ...fields,
    case_code: randomCode(),
    case_name: data.case_name?.trim() || defaultCaseName(namedParties),
    org_id: org.id,
    user_id: user.id,
    type: Object.hasOwn(caseTypes, data.type ?? '') ? (Number(data.type) as CaseType) : 1,
    degree: 1,
    custom: readCustomValues(1, org, data.custom_fields),
    created_at: now(),
    updated_at: now(),
  })
  for (const party of namedParties) parties.insert({ ...readPartyFields(party), cid: newCase.id })
  for (const process of readRecords(data.process_data)) addProcedure(user, newCase, process, process.file_id ?? '')

  saveCharges(1, newCase.id, data.charge_data)
  saveStaff(1, newCase.id, org, data.work_info)
  addFirstReceivables(1, newCase.id, data.receive_data, user.id)
  refreshSearch(1, newCase.id)
  logMatterActivity(call, { type: 1, matter: newCase }, '新建了案件')
  return withMessage('新建成功', { id: newCase.id, case_code: newCase.case_code })
}
