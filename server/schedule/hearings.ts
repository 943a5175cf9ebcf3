import { procedureFields } from '../matters/caseKinds.ts'
import { caseProcesses } from '../matters/caseParts.ts'
import type { ScheduleItem } from './items.ts'

/** A hearing tells its procedure when it takes place, as long as that has no time of its own. */
export function keepTrialTime({ related_process_id, htime }: ScheduleItem, former = '') {
  const process = caseProcesses.get(related_process_id)
  if (!process || !htime) return
  const hasTime = procedureFields(process.process_code).some(({ field }) => field === 'trial_time')
  const kept = String(process.data.trial_time ?? '').slice(0, 16)
  if (hasTime && (!kept || kept === former)) caseProcesses.update(process.id, { data: { ...process.data, trial_time: htime } })
}
