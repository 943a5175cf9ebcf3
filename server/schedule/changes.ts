import { moveSeries } from '../../src/domain/schedule/repeat/moveSeries.ts'
import { firstDayFrom, isSameRule } from '../../src/domain/schedule/repeat/series.ts'
import { addDays, daysBetween } from '../../src/domain/time/days.ts'
import type { Call } from '../call.ts'
import type { Stage } from '../matters/handling/stages.ts'
import { checkColleagues } from '../organisation/colleagues.ts'
import { orgs } from '../organisation/orgs.ts'
import type { User } from '../people/accounts.ts'
import { markNoticesAsDeleted } from '../people/notices.ts'
import { readDay as checkDay } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { run } from '../storage/db.ts'
import { accessToItem, itemsOpenTo, ownerOrgIdOf, peopleOf } from './access.ts'
import { changesTo, checkLink, type ItemFields, readItemFields } from './forms.ts'
import { copyTrialTime, findPlannedHearing } from './hearings.ts'
import { addItem, blankItem, changeRow, copyItem, dayOf, daysOf, items, removeItem, type ScheduleItem, shiftTime } from './items.ts'
import { logRecordActivity, notifyOfChange } from './notices.ts'
import { nextOccurrence, type Occurrence } from './occurrences.ts'

/** Makes the item that a form describes, if the user may. */
export function createItem(call: Call): ScheduleItem {
  const { user, org, rights } = call
  const fields = changesTo(blankItem, readItemFields({ title: '', ...call.data }))
  const item = { ...blankItem, ...fields }
  item.huser ||= user.id
  if (!item.type) rights.need('addCalendarProcess')
  checkLink(call, item)
  const org_id = ownerOrgIdOf({ ...item, org_id: org.id, user_id: user.id })
  checkColleagues(orgs.get(org_id)!, peopleOf(item))
  const plannedHearing = findPlannedHearing(user, item, fields)
  if (plannedHearing) return plannedHearing
  const createdItem = addItem({ ...item, org_id, user_id: user.id })
  copyTrialTime(call, createdItem)
  notifyOfChange(call, nextOccurrence(createdItem))
  logRecordActivity(call, createdItem, '添加了办理记录')
  return createdItem
}

/** How far a change reaches: 1 this day, 2 later days too, 3 the whole series. 0 is 3, or 1 for a day with a row of its own. */
export type RequestedScope = 0 | 1 | 2 | 3

/** The rows of those days that were changed apart from their series. */
const changedRows = ({ id }: ScheduleItem) => items.all({ repeat_id: id }).filter((row) => row.id !== id)
const detachChangedRows = ({ id }: ScheduleItem) =>
  run("UPDATE schedule_items SET repeat_id = 0, replaces = '' WHERE repeat_id = ? AND id <> ?", [id, id])

/** Deletes a series that has no day left. Days that were changed apart stay as single items. */
function removeIfEmpty(series: ScheduleItem) {
  const days = daysOf(series)
  if (firstDayFrom(days, days.first)) return
  detachChangedRows(series)
  removeItem(series.id)
}

const skipDay = (series: ScheduleItem, day: string) => removeIfEmpty(changeRow(series, { skipped: [...series.skipped, day] }))

function endBefore({ repeat_end_date }: ScheduleItem, day: string) {
  const last = addDays(day, -1)
  return { repeat_end_date: repeat_end_date && repeat_end_date < last ? repeat_end_date : last }
}

/** Makes one day of a series a row of its own. */
function separateDay(occurrence: Occurrence, changes: ItemFields): ScheduleItem {
  const series = items.get(occurrence.id)!
  const row = copyItem(occurrence, {
    ...changes,
    repeat_rule: '',
    repeat_end_date: '',
    skipped: [],
    repeat_id: series.id,
    replaces: occurrence.date,
    cut_from: 0,
  })
  skipDay(series, occurrence.date)
  return row
}

/** Splits a series: the days before this one become a new series, the given series now begins with this day. */
function splitSeries(series: ScheduleItem, day: string): ScheduleItem {
  const days = daysBetween(dayOf(series.htime), day)
  if (!days) return series
  const earlierPart = copyItem(series, { ...endBefore(series, day), skipped: series.skipped.filter((it) => it < day), cut_from: series.id })
  run('UPDATE schedule_items SET repeat_id = ? WHERE repeat_id = ? AND replaces <> ? AND replaces < ?', [
    earlierPart.id,
    series.id,
    '',
    day,
  ])
  removeIfEmpty(earlierPart)
  return changeRow(series, {
    htime: shiftTime(series.htime, days),
    endtime: shiftTime(series.endtime, days),
    remind_time: shiftTime(series.remind_time, days),
    skipped: series.skipped.filter((it) => it >= day),
  })
}

/** Applies the change of one day to its series. A separate row for this day has been changed before. */
function changeSeries(series: ScheduleItem, day: string, occurrence: Occurrence, changes: ItemFields) {
  const { htime, endtime, allday, remind_time, repeat_rule, repeat_end_date, ...untimedChanges } = changes
  // Only single items belong to a matter: the link of one changed day is not passed on to the others.
  const { type: _type, linkid: _linkid, stage: _stage, related_process_id: _procedure, ...sharedChanges } = untimedChanges
  for (const row of changedRows(series)) if (row.id !== occurrence.id) changeRow(row, sharedChanges)

  const updatedOccurrence = { ...occurrence, ...changes }
  if (repeat_rule === '') {
    detachChangedRows(series)
    changeRow(series, { ...updatedOccurrence, skipped: [], repeat_end_date: '', repeat_id: 0 })
    return
  }

  const hasNewTime = [htime, endtime, allday, remind_time].some((it) => it !== undefined)
  const newDay = hasNewTime ? addDays(day, daysBetween(dayOf(occurrence.htime) || day, dayOf(updatedOccurrence.htime))) : day
  const previousDays = daysOf(series)
  const adaptedMove = newDay === day ? { series: previousDays, mover: undefined } : moveSeries(previousDays, day, newDay)
  // A newly chosen rule already names the right days. A rule that the form only adapted to the new start is not a new one.
  const hasNewRule = adaptedMove.mover && repeat_rule !== undefined && !isSameRule(repeat_rule, adaptedMove.series.rule)
  const { series: days, mover } = hasNewRule ? moveSeries({ ...previousDays, rule: '' }, day, newDay) : adaptedMove
  if (mover) for (const row of changedRows(series)) changeRow(row, { replaces: mover(row.replaces) })

  if (hasNewTime) checkDay(days.first)
  const offset = hasNewTime ? daysBetween(dayOf(updatedOccurrence.htime), days.first) : 0
  removeIfEmpty(
    changeRow(series, {
      ...sharedChanges,
      ...(hasNewTime && {
        allday: updatedOccurrence.allday,
        htime: shiftTime(updatedOccurrence.htime, offset),
        endtime: shiftTime(updatedOccurrence.endtime, offset),
        remind_time: shiftTime(updatedOccurrence.remind_time, offset),
      }),
      skipped: days.skipped,
      repeat_rule: repeat_rule ?? days.rule,
      repeat_end_date: repeat_end_date ?? days.last,
    }),
  )
}

/** Changes an item that was seen on one of its days, and answers the row that now holds this day. */
export function changeOccurrence(occurrence: Occurrence, changes: ItemFields, scope: RequestedScope): ScheduleItem {
  const row = items.get(occurrence.id)!
  if (!row.repeat_id) return changeRow(row, changes)
  // A single day has no repeat rule.
  const { repeat_rule: _rule, repeat_end_date: _end, ...dayChanges } = changes
  if (row.repeat_rule && scope === 1) return separateDay(occurrence, dayChanges)

  const day = row.replaces || occurrence.date
  const updatedRow = row.replaces ? changeRow(row, dayChanges) : undefined
  if (!updatedRow || scope > 1) {
    const series = items.get(row.repeat_id)!
    changeSeries(scope === 2 ? splitSeries(series, day) : series, day, occurrence, changes)
  }
  return updatedRow ?? items.get(row.id)!
}

/** Deletes an item. Its earlier notices then say so. */
function remove(item: ScheduleItem) {
  markNoticesAsDeleted('日程', item.rcode, item.title)
  removeItem(item.id)
}

/** Deletes an item on one of its days, as far as `scope` says. Changed days that the user may not delete stay as single items. */
export function removeOccurrence({ id, date }: Occurrence, scope: RequestedScope, user: User) {
  const row = items.get(id)!
  if (!row.repeat_id) return remove(row)
  const series = items.get(row.repeat_id)!
  const day = row.replaces || date
  if (scope !== 3) markNoticesAsDeleted('日程', series.rcode, series.title, day, scope === 2 ? undefined : day)
  if (row.replaces && scope < 2) return remove(row)
  if (scope === 1) return skipDay(series, day)
  for (const changedRow of changedRows(series).filter(({ replaces }) => scope !== 2 || replaces >= day))
    if (accessToItem(changedRow, user)?.del) remove(changedRow)
    else changeRow(changedRow, { repeat_id: 0, replaces: '' })
  if (scope === 2) removeIfEmpty(changeRow(series, endBefore(series, day)))
  else remove(series)
}

/** Deletes the records of a deleted stage, if the user may delete them all. Private records closed to the user stay, without a stage. */
export function removeItemsOfStage({ id, type, cid }: Stage, user: User) {
  const where = 'type = ? AND linkid = ? AND stage = ?'
  const visibleItems = itemsOpenTo(user)
  for (const item of items.where(`${where} AND ${visibleItems.text}`, [type, cid, id, ...visibleItems.values])) {
    if (!accessToItem(item, user)?.del) refuse('该阶段下有您无权删除的办理记录')
    detachChangedRows(item)
    remove(item)
  }
  run(`UPDATE schedule_items SET stage = 0 WHERE ${where}`, [type, cid, id])
}
