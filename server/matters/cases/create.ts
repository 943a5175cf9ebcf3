import { type CaseType, caseTypes } from '../../../src/domain/matters/caseTypes.ts'
import { type Call, withMessage } from '../../call.ts'
import { keepCharges } from '../../money/charges.ts'
import { addFirstReceivables } from '../../money/receivables.ts'
import { readColleagueId } from '../../organisation/colleagues.ts'
import { readRecords } from '../../readers.ts'
import { randomCode } from '../../storage/secrets.ts'
import { now } from '../../time.ts'
import { parties } from '../caseParts.ts'
import { addProcedure } from '../court/procedures.ts'
import { customValues, keepStaff, refreshSearch } from '../forms/matterForms.ts'
import { logMatterActivity } from '../log/log.ts'
import { cases } from '../matters.ts'
import { fieldsOf, nameAfter } from '../parties.ts'
import { caseFields, withState } from './fields.ts'

/** Stores a new case with its parties, procedures, fees, staff and first receivables. */
export function storeCase(call: Call) {
  const { data, user, org } = call
  const named = readRecords(data.privyc_data).filter(({ name }) => name?.trim())
  // The place of the files alone does not archive a new case.
  const { g_address, ...given } = caseFields(data)
  const fields = { ...withState(given), g_address }
  if (fields.g_user) readColleagueId(org, data.g_user)
  const found = cases.insert({
    ...fields,
    case_code: randomCode(),
    case_name: data.case_name?.trim() || nameAfter(named),
    org_id: org.id,
    user_id: user.id,
    type: Object.hasOwn(caseTypes, data.type ?? '') ? (Number(data.type) as CaseType) : 1,
    degree: 1,
    custom: customValues(1, org, data.custom_fields),
    created_at: now(),
    updated_at: now(),
  })
  for (const party of named) parties.insert({ ...fieldsOf(party), cid: found.id })
  for (const process of readRecords(data.process_data)) addProcedure(user, found, process, process.file_id ?? '')

  keepCharges(1, found.id, data.charge_data)
  keepStaff(1, found.id, org, data.work_info)
  addFirstReceivables(1, found.id, data.receive_data, user.id)
  refreshSearch(1, found.id)
  logMatterActivity(call, { type: 1, matter: found }, '新建了案件')
  return withMessage('新建成功', { id: found.id, case_code: found.case_code })
}
