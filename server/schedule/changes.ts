import { moveSeries } from '../../src/domain/schedule/repeat/moveSeries.ts'
import { firstDayFrom, isSameRule } from '../../src/domain/schedule/repeat/series.ts'
import { addDays, daysBetween } from '../../src/domain/time/days.ts'
import type { Call } from '../call.ts'
import type { Stage } from '../matters/handling/stages.ts'
import { checkColleagues } from '../organisation/colleagues.ts'
import { orgs } from '../organisation/orgs.ts'
import type { User } from '../people/accounts.ts'
import { tellOfGone } from '../people/notices.ts'
import { readDay as dayWithinBounds } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { run } from '../storage/db.ts'
import { accessToItem, keeperOf, openTo, peopleOf } from './access.ts'
import { changesTo, checkLink, type Fields, fieldsIn } from './forms.ts'
import { keepTrialTime, plannedHearing } from './hearings.ts'
import { addItem, blankItem, changeRow, copyItem, dayOf, daysOf, items, later, removeItem, type ScheduleItem } from './items.ts'
import { logRecord, tellOfChange } from './notices.ts'
import { nowOf, type Occurrence } from './occurrences.ts'

/** Makes the item that a form describes, if the user may. */
export function makeItem(call: Call): ScheduleItem {
  const { user, org, rights } = call
  const given = changesTo(blankItem, fieldsIn({ title: '', ...call.data }))
  const item = { ...blankItem, ...given }
  item.huser ||= user.id
  if (!item.type) rights.need('addCalendarProcess')
  checkLink(call, item)
  const org_id = keeperOf({ ...item, org_id: org.id, user_id: user.id })
  checkColleagues(orgs.get(org_id)!, peopleOf(item))
  const planned = plannedHearing(user, item, given)
  if (planned) return planned
  const stored = addItem({ ...item, org_id, user_id: user.id })
  keepTrialTime(call, stored)
  tellOfChange(call, nowOf(stored))
  logRecord(call, stored, '添加了办理记录')
  return stored
}

/** How far a change reaches: 1 this day, 2 later days too, 3 the whole series. 0 is 3, or 1 for a day with a row of its own. */
export type Reach = 0 | 1 | 2 | 3

/** The rows of those days that were changed apart from their series. */
const changedRows = ({ id }: ScheduleItem) => items.all({ repeat_id: id }).filter((row) => row.id !== id)
const freeChangedRows = ({ id }: ScheduleItem) =>
  run("UPDATE schedule_items SET repeat_id = 0, replaces = '' WHERE repeat_id = ? AND id <> ?", [id, id])

/** Deletes a series that has no day left. Days that were changed apart stay as single items. */
function settle(series: ScheduleItem) {
  const days = daysOf(series)
  if (firstDayFrom(days, days.first)) return
  freeChangedRows(series)
  removeItem(series.id)
}

const skip = (series: ScheduleItem, day: string) => settle(changeRow(series, { skipped: [...series.skipped, day] }))

function endBefore({ repeat_end_date }: ScheduleItem, day: string) {
  const last = addDays(day, -1)
  return { repeat_end_date: repeat_end_date && repeat_end_date < last ? repeat_end_date : last }
}

/** Makes one day of a series a row of its own. */
function separate(seen: Occurrence, changes: Fields): ScheduleItem {
  const series = items.get(seen.id)!
  const row = copyItem(seen, {
    ...changes,
    repeat_rule: '',
    repeat_end_date: '',
    skipped: [],
    repeat_id: series.id,
    replaces: seen.date,
    cut_from: 0,
  })
  skip(series, seen.date)
  return row
}

/** Splits a series: the days before this one become a new series, the given series now begins with this day. */
function cut(series: ScheduleItem, day: string): ScheduleItem {
  const days = daysBetween(dayOf(series.htime), day)
  if (!days) return series
  const former = copyItem(series, { ...endBefore(series, day), skipped: series.skipped.filter((it) => it < day), cut_from: series.id })
  run('UPDATE schedule_items SET repeat_id = ? WHERE repeat_id = ? AND replaces <> ? AND replaces < ?', [former.id, series.id, '', day])
  settle(former)
  return changeRow(series, {
    htime: later(series.htime, days),
    endtime: later(series.endtime, days),
    remind_time: later(series.remind_time, days),
    skipped: series.skipped.filter((it) => it >= day),
  })
}

/** Applies the change of one day to its series. A separate row for this day has been changed before. */
function changeSeries(series: ScheduleItem, day: string, seen: Occurrence, changes: Fields) {
  const { htime, endtime, allday, remind_time, repeat_rule, repeat_end_date, ...common } = changes
  // Only single items belong to a matter: the link of one changed day is not passed on to the others.
  const { type: _type, linkid: _linkid, stage: _stage, related_process_id: _procedure, ...rest } = common
  for (const row of changedRows(series)) if (row.id !== seen.id) changeRow(row, rest)

  const shown = { ...seen, ...changes }
  if (repeat_rule === '') {
    freeChangedRows(series)
    changeRow(series, { ...shown, skipped: [], repeat_end_date: '', repeat_id: 0 })
    return
  }

  const isTimed = [htime, endtime, allday, remind_time].some((it) => it !== undefined)
  const to = isTimed ? addDays(day, daysBetween(dayOf(seen.htime) || day, dayOf(shown.htime))) : day
  const former = daysOf(series)
  const followed = to === day ? { series: former, mover: undefined } : moveSeries(former, day, to)
  // A newly chosen rule already names the right days. A rule that the form only adapted to the new start is not a new one.
  const isOther = followed.mover && repeat_rule !== undefined && !isSameRule(repeat_rule, followed.series.rule)
  const { series: days, mover } = isOther ? moveSeries({ ...former, rule: '' }, day, to) : followed
  if (mover) for (const row of changedRows(series)) changeRow(row, { replaces: mover(row.replaces) })

  if (isTimed) dayWithinBounds(days.first)
  const apart = isTimed ? daysBetween(dayOf(shown.htime), days.first) : 0
  settle(
    changeRow(series, {
      ...rest,
      ...(isTimed && {
        allday: shown.allday,
        htime: later(shown.htime, apart),
        endtime: later(shown.endtime, apart),
        remind_time: later(shown.remind_time, apart),
      }),
      skipped: days.skipped,
      repeat_rule: repeat_rule ?? days.rule,
      repeat_end_date: repeat_end_date ?? days.last,
    }),
  )
}

/** Changes an item that was seen on one of its days, and answers the row that now holds this day. */
export function changeItem(seen: Occurrence, changes: Fields, reach: Reach): ScheduleItem {
  const row = items.get(seen.id)!
  if (!row.repeat_id) return changeRow(row, changes)
  // A single day has no repeat rule.
  const { repeat_rule: _rule, repeat_end_date: _end, ...own } = changes
  if (row.repeat_rule && reach === 1) return separate(seen, own)

  const day = row.replaces || seen.date
  const changed = row.replaces ? changeRow(row, own) : undefined
  if (!changed || reach > 1) {
    const series = items.get(row.repeat_id)!
    changeSeries(reach === 2 ? cut(series, day) : series, day, seen, changes)
  }
  return changed ?? items.get(row.id)!
}

/** Deletes an item. Its earlier notices then say so. */
function remove(item: ScheduleItem) {
  tellOfGone('日程', item.rcode, item.title)
  removeItem(item.id)
}

/** Deletes an item on one of its days, as far as `reach` says. Changed days that the user may not delete stay as single items. */
export function deleteItem({ id, date }: Occurrence, reach: Reach, user: User) {
  const row = items.get(id)!
  if (!row.repeat_id) return remove(row)
  const series = items.get(row.repeat_id)!
  const day = row.replaces || date
  if (reach !== 3) tellOfGone('日程', series.rcode, series.title, day, reach === 2 ? undefined : day)
  if (row.replaces && reach < 2) return remove(row)
  if (reach === 1) return skip(series, day)
  for (const changed of changedRows(series).filter(({ replaces }) => reach !== 2 || replaces >= day))
    if (accessToItem(changed, user)?.del) remove(changed)
    else changeRow(changed, { repeat_id: 0, replaces: '' })
  if (reach === 2) settle(changeRow(series, endBefore(series, day)))
  else remove(series)
}

/** Deletes the records of a deleted stage, if the user may delete them all. Private records closed to the user stay, without a stage. */
export function deleteItemsIn({ id, type, cid }: Stage, user: User) {
  const where = 'type = ? AND linkid = ? AND stage = ?'
  const shown = openTo(user)
  for (const item of items.where(`${where} AND ${shown.text}`, [type, cid, id, ...shown.values])) {
    if (!accessToItem(item, user)?.del) refuse('该阶段下有您无权删除的办理记录')
    freeChangedRows(item)
    remove(item)
  }
  run(`UPDATE schedule_items SET stage = 0 WHERE ${where}`, [type, cid, id])
}
