import type { Call } from '../call.ts'
import { yuan } from '../money/money.ts'
import { queryRow } from '../storage/db.ts'
import { now } from '../time.ts'
import { mattersInSpace } from './access/scope.ts'
import { type MatterType, tableNames } from './matters.ts'

/** Counts and sums for the workbench: of the user's own matters with `huser`, else of all that the user may see. */
function queryFigures<T extends string>(type: MatterType, call: Call, sums: Record<T, string>, values: unknown[] = []): Record<T, number> {
  const visibleMatters = mattersInSpace(type, call, !call.data.huser)
  const columns = Object.entries<string>(sums).map(([name, sum]) => `coalesce(${sum}, 0) AS "${name}"`)
  return queryRow(`SELECT ${columns.join()} FROM ${tableNames[type]} WHERE ${visibleMatters.text}`, [...values, ...visibleMatters.values])!
}

export function caseFigures(call: Call) {
  const { all, open, closed, archived, amount, fee } = queryFigures(1, call, {
    all: 'count(*)',
    open: 'sum(g_status = 1)',
    closed: 'sum(g_status = 2)',
    archived: 'sum(g_status = 3)',
    amount: 'sum(c_amount)',
    fee: 'sum(w_fee)',
  })
  return [
    { name: '全部案件', count: all, summary: { count_zb: open, count_ja: closed, count_gd: archived } },
    { name: '总标的额', count: yuan(amount) },
    { name: '代理费', count: yuan(fee) },
  ]
}

export function projectFigures(call: Call) {
  const { all, over, funding } = queryFigures(2, call, { all: 'count(*)', over: 'sum(pr_status = 2)', funding: 'sum(funding)' })
  return [
    { name: '项目总量', count: all, child: [] },
    { name: '进行中', count: all - over, child: [] },
    { name: '已结束', count: over, child: [] },
    { name: '项目总经费', count: yuan(funding), unity: '元' },
  ]
}

export function clientFigures(call: Call) {
  const sums = {
    all: 'count(*)',
    signed: 'sum(type = 1)',
    interested: 'sum(type = 2)',
    current: "sum(c_start_time <> '' AND c_end_time >= ?)",
  }
  const { all, signed, interested, current } = queryFigures(3, call, sums, [now().slice(0, 10)])
  return [
    {
      name: '客户总量',
      count: all,
      child: [
        { name: '签约客户', count: signed },
        { name: '意向客户', count: interested },
      ],
    },
    { name: '已签约', count: signed, child: [] },
    { name: '合同期内客户', count: current, child: [] },
    { name: '意向客户', count: interested, child: [] },
  ]
}
