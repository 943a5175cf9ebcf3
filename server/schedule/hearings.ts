import { firmTime } from '../../src/domain/time/clock.ts'
import type { Call } from '../call.ts'
import { files } from '../files/files.ts'
import { rightsOn } from '../matters/access/door.ts'
import { type CaseProcess, caseProcesses } from '../matters/caseParts.ts'
import { procedureFields } from '../matters/forms/caseKinds.ts'
import { cases } from '../matters/matters.ts'
import type { User } from '../people/accounts.ts'
import { comments } from '../people/comments.ts'
import { markNoticesAsDeleted } from '../people/notices.ts'
import { now } from '../time.ts'
import { accessToItem, peopleOf } from './access.ts'
import type { ItemFields } from './forms.ts'
import { changeRow, items, removeItem, SCHEDULE_LINKTYPE, type ScheduleItem, subTasks } from './items.ts'
import { formatItemTime } from './itemViews.ts'
import { logRecordActivity, notifyOfChange, notifyOfDeletion } from './notices.ts'
import { nextOccurrence } from './occurrences.ts'

const trialTimeOf = ({ data }: CaseProcess) => String(data.trial_time ?? '').slice(0, 16)

const canChangeProcess = (process: CaseProcess, user: User) => {
  const rights = rightsOn(1, cases.get(process.cid)!, user)
  return !!rights && (rights.wrote(process, user) || rights.may('editCaseProcess'))
}

/**
 * Copies the time of a hearing to its procedure, if the user may change that, and unless it has a time of its own. The hearing's other
 * items move along.
 */
export function copyTrialTime(call: Call, { related_process_id, htime }: ScheduleItem, previousTime = '') {
  const process = caseProcesses.get(related_process_id)
  if (!process || !htime || !canChangeProcess(process, call.user)) return
  const hasTrialTime = procedureFields(process.process_code).some(({ field }) => field === 'trial_time')
  const storedTime = trialTimeOf(process)
  if (!hasTrialTime || (storedTime && storedTime !== previousTime)) return
  caseProcesses.update(process.id, { data: { ...process.data, trial_time: htime } })
  moveHearings(call, process)
}

/**
 * The open items of a procedure's coming hearing, found by its time; those of past hearings are not changed any more.
 * Items from before the procedure was approved do not refer to it: their title begins with "开庭".
 */
function hearingsOf(process: CaseProcess): ScheduleItem[] {
  const time = trialTimeOf(process)
  if (time < now()) return []
  const isOfProcess = ({ related_process_id, title }: ScheduleItem) =>
    related_process_id ? related_process_id === process.id : title.startsWith('开庭')
  const isAtTrialTime = (item: ScheduleItem) => item.htime && formatItemTime(item.htime, item) === formatItemTime(time, item)
  return items.all({ type: 1, linkid: process.cid, hstatus: 0 }).filter((item) => isOfProcess(item) && isAtTrialTime(item))
}

/**
 * The hearing in the host's schedule that a new item would repeat: the form of a procedure sends one that `moveHearings` may have moved
 * already. A new item that says more is another one, and so is one that the user may not change.
 */
export function findPlannedHearing(
  user: User,
  item: Pick<ScheduleItem, 'title' | 'huser' | 'htime' | 'related_process_id'>,
  fields: ItemFields,
) {
  const process = item.title.startsWith('开庭') && caseProcesses.get(item.related_process_id)
  if (!process || trialTimeOf(process) !== item.htime) return undefined
  const { title: _title, huser: _host, htime: _time, related_process_id: _procedure, ...otherFields } = fields
  const hasSameFields = (hearing: ScheduleItem) =>
    Object.entries(otherFields).every(([name, value]) => hearing[name as keyof ItemFields] === value)
  return hearingsOf(process).find(
    (hearing) => peopleOf(hearing).includes(item.huser) && hasSameFields(hearing) && accessToItem(hearing, user)?.edit,
  )
}

/** Hearings that were planned before their procedure was approved are linked to it afterwards. */
export function linkHearings(process: CaseProcess) {
  for (const { id } of hearingsOf(process)) items.update(id, { related_process_id: process.id })
}

/** Moves hearings in the schedule after their procedure's time has changed, with their end and reminder. */
export function moveHearings(call: Call, previousProcess: CaseProcess) {
  const newTime = trialTimeOf(caseProcesses.get(previousProcess.id)!)
  for (const item of newTime ? hearingsOf(previousProcess) : []) {
    const offset = firmTime(formatItemTime(newTime, item)).diff(firmTime(formatItemTime(item.htime, item)))
    if (!offset) continue
    const moveTime = (time: string) => time && firmTime(time).add(offset).format('YYYY-MM-DD HH:mm')
    const { htime, endtime, remind_time } = item
    const updatedItem = changeRow(item, { htime: moveTime(htime), endtime: moveTime(endtime), remind_time: moveTime(remind_time) })
    notifyOfChange(call, nextOccurrence(updatedItem), nextOccurrence(item))
    logRecordActivity(call, updatedItem, '修改了办理记录')
  }
}

/** Deletes a procedure's hearings from the schedule, except those with content, tasks, comments or files. */
export function removeHearings(call: Call, process: CaseProcess) {
  for (const item of hearingsOf(process).filter(({ related_process_id }) => related_process_id)) {
    const { id, content } = item
    const itemLink = { linktype: SCHEDULE_LINKTYPE, linkid: id }
    if (content || subTasks.find({ record_id: id }) || comments.find(itemLink) || files.find({ file_type: 'casefile', ...itemLink }))
      continue
    notifyOfDeletion(call, nextOccurrence(item))
    markNoticesAsDeleted('日程', item.rcode, item.title)
    removeItem(id)
    logRecordActivity(call, item, '删除了办理记录')
  }
}
