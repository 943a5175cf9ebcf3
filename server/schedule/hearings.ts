import { firmTime } from '../../src/domain/time/clock.ts'
import type { Call } from '../call.ts'
import { files } from '../files/files.ts'
import { rightsOn } from '../matters/access/door.ts'
import { type CaseProcess, caseProcesses } from '../matters/caseParts.ts'
import { procedureFields } from '../matters/forms/caseKinds.ts'
import { cases } from '../matters/matters.ts'
import type { User } from '../people/accounts.ts'
import { comments } from '../people/comments.ts'
import { tellOfGone } from '../people/notices.ts'
import { now } from '../time.ts'
import { accessToItem, peopleOf } from './access.ts'
import type { Fields } from './forms.ts'
import { changeRow, items, removeItem, SCHEDULED, type ScheduleItem, subTasks } from './items.ts'
import { logRecord, tellOfChange, tellOfDeletion } from './notices.ts'
import { nowOf } from './occurrences.ts'
import { shownTime } from './shown.ts'

const trialTime = ({ data }: CaseProcess) => String(data.trial_time ?? '').slice(0, 16)

const mayChange = (process: CaseProcess, user: User) => {
  const rights = rightsOn(1, cases.get(process.cid)!, user)
  return !!rights && (rights.wrote(process, user) || rights.may('editCaseProcess'))
}

/**
 * Copies the time of a hearing to its procedure, if the user may change that, and unless it has a time of its own. The hearing's other
 * items move along.
 */
export function keepTrialTime(call: Call, { related_process_id, htime }: ScheduleItem, former = '') {
  const process = caseProcesses.get(related_process_id)
  if (!process || !htime || !mayChange(process, call.user)) return
  const hasTime = procedureFields(process.process_code).some(({ field }) => field === 'trial_time')
  const kept = trialTime(process)
  if (!hasTime || (kept && kept !== former)) return
  caseProcesses.update(process.id, { data: { ...process.data, trial_time: htime } })
  moveHearings(call, process)
}

/**
 * The open items of a procedure's coming hearing, found by its time; those of past hearings are not changed any more.
 * Items from before the procedure was approved do not refer to it: their title begins with "开庭".
 */
function hearingsOf(process: CaseProcess): ScheduleItem[] {
  const time = trialTime(process)
  if (time < now()) return []
  const isIts = ({ related_process_id, title }: ScheduleItem) =>
    related_process_id ? related_process_id === process.id : title.startsWith('开庭')
  const isThen = (item: ScheduleItem) => item.htime && shownTime(item.htime, item) === shownTime(time, item)
  return items.all({ type: 1, linkid: process.cid, hstatus: 0 }).filter((item) => isIts(item) && isThen(item))
}

/**
 * The hearing in the host's schedule that a new item would repeat: the form of a procedure sends one that `moveHearings` may have moved
 * already. A new item that says more is another one, and so is one that the user may not change.
 */
export function plannedHearing(user: User, item: Pick<ScheduleItem, 'title' | 'huser' | 'htime' | 'related_process_id'>, given: Fields) {
  const process = item.title.startsWith('开庭') && caseProcesses.get(item.related_process_id)
  if (!process || trialTime(process) !== item.htime) return undefined
  const { title: _title, huser: _host, htime: _time, related_process_id: _procedure, ...more } = given
  const isSame = (there: ScheduleItem) => Object.entries(more).every(([name, value]) => there[name as keyof Fields] === value)
  return hearingsOf(process).find((there) => peopleOf(there).includes(item.huser) && isSame(there) && accessToItem(there, user)?.edit)
}

/** Hearings that were planned before their procedure was approved are linked to it afterwards. */
export function keepHearings(process: CaseProcess) {
  for (const { id } of hearingsOf(process)) items.update(id, { related_process_id: process.id })
}

/** Moves hearings in the schedule after their procedure's time has changed, with their end and reminder. */
export function moveHearings(call: Call, former: CaseProcess) {
  const to = trialTime(caseProcesses.get(former.id)!)
  for (const item of to ? hearingsOf(former) : []) {
    const apart = firmTime(shownTime(to, item)).diff(firmTime(shownTime(item.htime, item)))
    if (!apart) continue
    const moved = (time: string) => time && firmTime(time).add(apart).format('YYYY-MM-DD HH:mm')
    const { htime, endtime, remind_time } = item
    const next = changeRow(item, { htime: moved(htime), endtime: moved(endtime), remind_time: moved(remind_time) })
    tellOfChange(call, nowOf(next), nowOf(item))
    logRecord(call, next, '修改了办理记录')
  }
}

/** Deletes a procedure's hearings from the schedule, except those with content, tasks, comments or files. */
export function removeHearings(call: Call, process: CaseProcess) {
  for (const item of hearingsOf(process).filter(({ related_process_id }) => related_process_id)) {
    const { id, content } = item
    const hangsOnIt = { linktype: SCHEDULED, linkid: id }
    if (content || subTasks.find({ record_id: id }) || comments.find(hangsOnIt) || files.find({ file_type: 'casefile', ...hangsOnIt }))
      continue
    tellOfDeletion(call, nowOf(item))
    tellOfGone('日程', item.rcode, item.title)
    removeItem(id)
    logRecord(call, item, '删除了办理记录')
  }
}
