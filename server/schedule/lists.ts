import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { Call } from '../call.ts'
import { matterOf, requesterIn } from '../matters/access/door.ts'
import { mattersInSpace } from '../matters/access/scope.ts'
import { type MatterType, tableNames } from '../matters/matters.ts'
import { yuan } from '../money/money.ts'
import type { Rights } from '../organisation/rights.ts'
import type { User } from '../people/accounts.ts'
import { findChoice, isOn, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { type Condition, queryRow, queryRows } from '../storage/db.ts'
import { pageBounds, toPage } from '../storage/paging.ts'
import { itemsInSpace, itemsOpenTo } from './access.ts'
import { items, type ScheduleItem } from './items.ts'
import { formatItemTime, toRecordRows } from './itemViews.ts'
import { nextOccurrence } from './occurrences.ts'

const MAX_ROWS = 1000

function openItemsInSpace(call: Pick<Call, 'user' | 'org' | 'rights'>, isTeam = false): Condition {
  const { text, values } = itemsInSpace(call, isTeam)
  return { text: `${text} AND hstatus = 0`, values }
}

/** The number of rows in the to-do list. */
export function countOpenItems(call: Pick<Call, 'user' | 'org' | 'rights'>): number {
  const { text, values } = openItemsInSpace(call)
  return queryRow<{ count: number }>(`SELECT count(*) AS count FROM schedule_items WHERE ${text}`, values)!.count
}

/** The to-do list; a series shows its next day. Above the limit, the items with the earliest dates are left out. */
export function openItems(call: Call) {
  const { text, values } = openItemsInSpace(call, isOn(call.data.isTeam))
  const latest = `SELECT id FROM schedule_items WHERE ${text} ORDER BY (htime = '' OR repeat_rule <> '') DESC, htime DESC LIMIT ${MAX_ROWS}`
  const records = items.where(`id IN (${latest}) ORDER BY id`, values)
  return toPage(toRecordRows(records.map(nextOccurrence), call.user), records.length, { pageSize: String(MAX_ROWS) })
}

/** Rows of a matter's records; `rights` are the user's rights on the matter. */
const toMatterRecordRows = (records: ScheduleItem[], user: User, rights: Rights) =>
  toRecordRows(records.map(nextOccurrence), user).map((row, at) => Object.assign(row, { is_own: rights.mayAsAuthor(records[at]!, user) }))

/** One page of a matter's records, the latest first, with what all of them cost. */
export function recordsOfMatter(call: Call) {
  const { data, user } = call
  const { type, matter, rights } = matterOf(call)
  if (!rights.sees(`${matterKinds[type].rightNoun}Record`)) refuse('抱歉，无权限查看')
  const visibleItems = itemsOpenTo(user)
  const stage = readInteger(data.stage_id)
  const where = `type = ? AND linkid = ? AND (stage = ? OR ?) AND ${visibleItems.text}`
  const values = [type, matter.id, stage, !stage, ...visibleItems.values]
  const { size, offset } = pageBounds(data)
  const records = items.where(`${where} ORDER BY htime DESC, id DESC LIMIT ? OFFSET ?`, [...values, size, offset])
  const sums = queryRow<{ count: number; fee: number; time: number }>(
    `SELECT count(*) AS count, coalesce(sum(fee_cost), 0) AS fee, coalesce(sum(time_cost), 0) AS time FROM schedule_items WHERE ${where}`,
    values,
  )!
  return {
    ...toPage(toMatterRecordRows(records, user, rights), sums.count, data),
    ...(rights.role !== 'client' && { fee_cost: yuan(sums.fee) }),
    time_cost: sums.time,
  }
}

const matterTypes: Record<string, 1 | 2> = { lawcase: 1, project: 2 }

/** The records of the cases or projects that belong to a client, as far as the user may open them. */
export function recordsOfClient(call: Call) {
  const client = matterOf(call, 3, call.id)
  const type = findChoice(matterTypes, call.data.type) ?? refuse('类型有误')
  const visibleMatters = mattersInSpace(type, requesterIn(client, call), true)
  const visibleItems = itemsOpenTo(call.user)
  const records = items.where(
    `type = ? AND ${visibleItems.text} AND linkid IN (SELECT id FROM ${tableNames[type]} WHERE cl_id = ? AND ${visibleMatters.text})
     ORDER BY htime DESC, id DESC LIMIT ${MAX_ROWS}`,
    [type, ...visibleItems.values, client.matter.id, ...visibleMatters.values],
  )
  return { data: toMatterRecordRows(records, call.user, client.rights) }
}

const MAX_CARD_RECORDS = 3

/** The latest records of a matter, for its card. */
export function latestRecords(type: MatterType, id: number, user: User): { text: string }[] {
  const { text, values } = itemsOpenTo(user)
  const records = queryRows<ScheduleItem>(
    `SELECT title, htime, allday FROM schedule_items WHERE type = ? AND linkid = ? AND ${text} ORDER BY htime DESC LIMIT ${MAX_CARD_RECORDS}`,
    [type, id, ...values],
  )
  return records.map((item) => ({ text: `${formatItemTime(item.htime, item).slice(5)} ${item.title}`.trim() }))
}
