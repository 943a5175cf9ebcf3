import { firmTime } from '../../src/domain/time/clock.ts'
import type { Call } from '../call.ts'
import { files } from '../files/files.ts'
import { rightsOn } from '../matters/access/door.ts'
import { type CaseProcedure, caseProcedures } from '../matters/caseParts.ts'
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

const trialTimeOf = ({ data }: CaseProcedure) => String(data.trial_time ?? '').slice(0, 16)

const canChangeProcedure = (procedure: CaseProcedure, user: User) => {
  const rights = rightsOn(1, cases.get(procedure.cid)!, user)
  return !!rights && (rights.mayAsAuthor(procedure, user) || rights.may('editCaseProcess'))
}

/**
 * Copies the time of a hearing to its procedure, if the user may change that, and unless it has a time of its own. The hearing's other
 * items move along.
 */
export function copyTrialTime(call: Call, { related_process_id, htime }: ScheduleItem, previousTime = '') {
  const procedure = caseProcedures.get(related_process_id)
  if (!procedure || !htime || !canChangeProcedure(procedure, call.user)) return
  const hasTrialTime = procedureFields(procedure.process_code).some(({ field }) => field === 'trial_time')
  const storedTime = trialTimeOf(procedure)
  if (!hasTrialTime || (storedTime && storedTime !== previousTime)) return
  caseProcedures.update(procedure.id, { data: { ...procedure.data, trial_time: htime } })
  moveHearings(call, procedure)
}

/**
 * The open items of a procedure's coming hearing, found by its time; those of past hearings are not changed any more.
 * Items from before the procedure was approved do not refer to it: their title begins with "开庭".
 */
function hearingsOf(procedure: CaseProcedure): ScheduleItem[] {
  const time = trialTimeOf(procedure)
  if (time < now()) return []
  const isOfProcedure = ({ related_process_id, title }: ScheduleItem) =>
    related_process_id ? related_process_id === procedure.id : title.startsWith('开庭')
  const isAtTrialTime = (item: ScheduleItem) => item.htime && formatItemTime(item.htime, item) === formatItemTime(time, item)
  return items.all({ type: 1, linkid: procedure.cid, hstatus: 0 }).filter((item) => isOfProcedure(item) && isAtTrialTime(item))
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
  const procedure = item.title.startsWith('开庭') && caseProcedures.get(item.related_process_id)
  if (!procedure || trialTimeOf(procedure) !== item.htime) return undefined
  const { title: _title, huser: _host, htime: _time, related_process_id: _procedure, ...otherFields } = fields
  const hasSameFields = (hearing: ScheduleItem) =>
    Object.entries(otherFields).every(([name, value]) => hearing[name as keyof ItemFields] === value)
  return hearingsOf(procedure).find(
    (hearing) => peopleOf(hearing).includes(item.huser) && hasSameFields(hearing) && accessToItem(hearing, user)?.edit,
  )
}

/** Hearings that were planned before their procedure was approved are linked to it afterwards. */
export function linkHearings(procedure: CaseProcedure) {
  for (const { id } of hearingsOf(procedure)) items.update(id, { related_process_id: procedure.id })
}

/** Moves hearings in the schedule after their procedure's time has changed, with their end and reminder. */
export function moveHearings(call: Call, previousProcedure: CaseProcedure) {
  const newTime = trialTimeOf(caseProcedures.get(previousProcedure.id)!)
  for (const item of newTime ? hearingsOf(previousProcedure) : []) {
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
export function removeHearings(call: Call, procedure: CaseProcedure) {
  for (const item of hearingsOf(procedure).filter(({ related_process_id }) => related_process_id)) {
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
