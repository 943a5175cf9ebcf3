import type { LedgerEntry } from '../../src/domain/money/records.ts'
import type { Call } from '../call.ts'
import { matterLabel } from '../matters/matters.ts'
import { users } from '../people/accounts.ts'
import { refuse } from '../refusal.ts'
import { allOf, queryRows } from '../storage/db.ts'
import { codeFilter, dayRangeFilter, textFilter } from '../storage/filters.ts'
import { endlessPage } from '../storage/paging.ts'
import { expenses } from './expenses.ts'
import { yuan } from './money.ts'
import { instalments, receivables } from './receivables.ts'
import { recordsOfMatterTypes } from './scope.ts'
import { canOpenList, moneyInSpace, ofFewReceivables, requestedOrgIds } from './space.ts'

/** A movement of money: 1 what came in, -1 what was spent. */
interface Movement {
  type: 1 | -1
  id: number
  hdate: string
}

function toRow({ type, id, hdate }: Movement): LedgerEntry {
  const record = type === 1 ? instalments.get(id)! : expenses.get(id)!
  const { title, linktype, linkid } = 'receivable_id' in record ? receivables.get(record.receivable_id)! : record
  const { name = '', code = '', word = '' } = matterLabel(linktype, linkid) ?? {}
  return {
    id,
    type,
    title,
    hdate,
    linktype,
    linkid,
    type_text: type === 1 ? '收入' : '支出',
    amount: yuan(record.amount),
    uid: record.uid,
    uid_text: users.get(record.uid)?.real_name ?? '',
    linktype_text: word,
    linkid_info: { name, code },
  }
}

/** One page of what came in and what was spent in the space, the latest first. */
export function listFlow(call: Call) {
  const { data } = call
  if (!canOpenList(call, 'flow')) refuse('抱歉，无权限查看')
  const visibleMoney = moneyInSpace(call, true, requestedOrgIds(call))
  const filters = [recordsOfMatterTypes(data.linktype), textFilter(data.keyword, 'title')]
  const userFilter = codeFilter('uid', data.uid)
  const receivedOnly = { text: 'status = 2', values: [] }
  const income = allOf(
    receivedOnly,
    visibleMoney.instalments,
    userFilter,
    dayRangeFilter('date_r', data.time_range),
    ofFewReceivables(...filters),
  )
  const spending = allOf(visibleMoney.expenses, userFilter, dayRangeFilter('hdate', data.time_range), ...filters)
  const sources = [
    ...(data.type === '2' ? [] : [{ type: 1, name: 'instalments', date: 'date_r', ...income }]),
    ...(data.type === '1' ? [] : [{ type: -1, name: 'expenses', date: 'hdate', ...spending }]),
  ]
  // Each source needs no more rows than fit on this page and the pages before it.
  const queries = sources.map(
    ({ type, name, date, text }) =>
      `SELECT * FROM (SELECT ${type} AS type, id, ${date} AS hdate FROM ${name} WHERE ${text} ORDER BY ${date} DESC, id DESC LIMIT ?)`,
  )
  const queryMovements = (limit: number, offset: number) =>
    queryRows<Movement>(`${queries.join(' UNION ALL ')} ORDER BY hdate DESC, id DESC, type DESC LIMIT ? OFFSET ?`, [
      ...sources.flatMap(({ values }) => [...values, offset + limit]),
      limit,
      offset,
    ])
  return endlessPage(queryMovements, data, toRow)
}
