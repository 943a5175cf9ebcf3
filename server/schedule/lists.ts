import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { Call } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { mattersInSpace } from '../matters/access/scope.ts'
import { type MatterType, tableNames } from '../matters/matters.ts'
import { yuan } from '../money/money.ts'
import type { Rights } from '../organisation/rights.ts'
import type { User } from '../people/accounts.ts'
import { findChoice, isOn, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { type Condition, queryRow, queryRows } from '../storage/db.ts'
import { pageBounds, toPage } from '../storage/paging.ts'
import { itemsHere, openTo } from './access.ts'
import { items, type ScheduleItem } from './items.ts'
import { nowOf } from './occurrences.ts'
import { recordRows, shownTime } from './shown.ts'

const MOST = 1000

function open(call: Pick<Call, 'user' | 'org' | 'rights'>, team = false): Condition {
  const { text, values } = itemsHere(call, team)
  return { text: `${text} AND hstatus = 0`, values }
}

/** The number of rows in the to-do list. */
export function openCount(call: Pick<Call, 'user' | 'org' | 'rights'>): number {
  const { text, values } = open(call)
  return queryRow<{ count: number }>(`SELECT count(*) AS count FROM schedule_items WHERE ${text}`, values)!.count
}

/** The to-do list; a series shows its next day. Above the limit, the items with the earliest dates are left out. */
export function openItems(call: Call) {
  const { text, values } = open(call, isOn(call.data.isTeam))
  const latest = `SELECT id FROM schedule_items WHERE ${text} ORDER BY (htime = '' OR repeat_rule <> '') DESC, htime DESC LIMIT ${MOST}`
  const found = items.where(`id IN (${latest}) ORDER BY id`, values)
  return toPage(recordRows(found.map(nowOf), call.user), found.length, { pageSize: String(MOST) })
}

/** Rows of a matter's records; `rights` are the user's rights on the matter. */
const rowsFor = (found: ScheduleItem[], user: User, rights: Rights) =>
  recordRows(found.map(nowOf), user).map((row, at) => Object.assign(row, { is_own: rights.wrote(found[at]!, user) }))

/** One page of a matter's records, the latest first, with what all of them cost. */
export function recordsOfMatter(call: Call) {
  const { data, user } = call
  const { type, matter, rights } = matterOf(call)
  if (!rights.sees(`${matterKinds[type].right}Record`)) refuse('抱歉，无权限查看')
  const shown = openTo(user)
  const stage = readInteger(data.stage_id)
  const where = `type = ? AND linkid = ? AND (stage = ? OR ?) AND ${shown.text}`
  const values = [type, matter.id, stage, !stage, ...shown.values]
  const { size, skipped } = pageBounds(data)
  const found = items.where(`${where} ORDER BY htime DESC, id DESC LIMIT ? OFFSET ?`, [...values, size, skipped])
  const sums = queryRow<{ count: number; fee: number; time: number }>(
    `SELECT count(*) AS count, coalesce(sum(fee_cost), 0) AS fee, coalesce(sum(time_cost), 0) AS time FROM schedule_items WHERE ${where}`,
    values,
  )!
  return {
    ...toPage(rowsFor(found, user, rights), sums.count, data),
    ...(rights.role !== 'client' && { fee_cost: yuan(sums.fee) }),
    time_cost: sums.time,
  }
}

const kinds: Record<string, 1 | 2> = { lawcase: 1, project: 2 }

/** The records of the cases or projects that belong to a client, as far as the user may open them. */
export function recordsOfClient(call: Call) {
  const { matter, rights } = matterOf(call, 3, call.id)
  const type = findChoice(kinds, call.data.type) ?? refuse('类型有误')
  const here = mattersInSpace(type, call, true)
  const shown = openTo(call.user)
  const found = items.where(
    `type = ? AND ${shown.text} AND linkid IN (SELECT id FROM ${tableNames[type]} WHERE cl_id = ? AND ${here.text})
     ORDER BY htime DESC, id DESC LIMIT ${MOST}`,
    [type, ...shown.values, matter.id, ...here.values],
  )
  return { data: rowsFor(found, call.user, rights) }
}

const SHOWN = 3

/** The latest records of a matter, for its card. */
export function latestRecords(type: MatterType, id: number, user: User): { text: string }[] {
  const { text, values } = openTo(user)
  const found = queryRows<ScheduleItem>(
    `SELECT title, htime, allday FROM schedule_items WHERE type = ? AND linkid = ? AND ${text} ORDER BY htime DESC LIMIT ${SHOWN}`,
    [type, id, ...values],
  )
  return found.map((item) => ({ text: `${shownTime(item.htime, item).slice(5)} ${item.title}`.trim() }))
}
