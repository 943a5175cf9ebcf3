import type { Call } from '../call.ts'
import { yuan } from '../money/money.ts'
import { now } from '../people/accounts.ts'
import { cases, clients, mattersOf, projects } from './matters.ts'

/** The records that the workbench counts: the user's own, or all for those who may see them. */
function counted<T>(type: 1 | 2 | 3, { data, user, org, rights }: Call, get: (id: number) => T | undefined): T[] {
  const all = !data.huser && rights.may('viewOrgData')
  return mattersOf(type, user, org, all).flatMap((id) => get(id) ?? [])
}
const total = (fen: number[]) => yuan(fen.reduce((sum, amount) => sum + amount, 0))

export function caseFigures(call: Call) {
  const all = counted(1, call, cases.get)
  const inState = (status: number) => all.filter(({ g_status }) => g_status === status).length
  return [
    { name: '全部案件', count: all.length, summary: { count_zb: inState(1), count_ja: inState(2), count_gd: inState(3) } },
    { name: '总标的额', count: total(all.map(({ c_amount }) => c_amount)) },
    { name: '代理费', count: total(all.map(({ w_fee }) => w_fee)) },
  ]
}

export function projectFigures(call: Call) {
  const all = counted(2, call, projects.get)
  const today = now().slice(0, 10)
  const over = all.filter(({ end_time }) => end_time && end_time < today).length
  return [
    { name: '项目总量', count: all.length, child: [] },
    { name: '进行中', count: all.length - over, child: [] },
    { name: '已结束', count: over, child: [] },
    { name: '项目总经费', count: total(all.map(({ funding }) => funding)), unity: '元' },
  ]
}

export function clientFigures(call: Call) {
  const all = counted(3, call, clients.get)
  const today = now().slice(0, 10)
  const signed = all.filter(({ c_start_time }) => c_start_time)
  const current = signed.filter(({ c_end_time }) => c_end_time >= today)
  return [
    {
      name: '客户总量',
      count: all.length,
      child: [
        { name: '签约客户', count: signed.length },
        { name: '意向客户', count: all.length - signed.length },
      ],
    },
    { name: '已签约', count: signed.length, child: [] },
    { name: '合同期内客户', count: current.length, child: [] },
    { name: '意向客户', count: all.length - signed.length, child: [] },
  ]
}
