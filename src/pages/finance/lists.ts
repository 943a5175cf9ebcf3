import type { Component } from 'vue'
import ExpenseList from '@/components/money/lists/ExpenseList.vue'
import FlowList from '@/components/money/lists/FlowList.vue'
import InstalmentList from '@/components/money/lists/InstalmentList.vue'
import ReceivableList from '@/components/money/lists/ReceivableList.vue'
import ShareList from '@/components/money/lists/ShareList.vue'

export interface TeamList {
  /** The name by which the workbench opens this list. */
  name: string
  text: string
  /** The page right that the user needs. */
  right: string
  view: Component
  viewProps?: Record<string, unknown>
}

/** The money of a person or a team, one list to a tab. */
export const teamLists: TeamList[] = [
  { name: 'teamFundflow', text: '流水', right: 'fundflow', view: FlowList },
  { name: 'teamexpense', text: '费用支出', right: 'expense', view: ExpenseList },
  { name: 'teamReceivables', text: '应收款项', right: 'receivables', view: ReceivableList, viewProps: { team: true } },
  {
    name: 'teamReceivablesRecord',
    text: '实收记录',
    right: 'receivablesRecord',
    view: InstalmentList,
    viewProps: { received: true, team: true },
  },
  { name: 'teamReceivablesPlan', text: '收款计划', right: 'receivablesPlan', view: InstalmentList, viewProps: { team: true } },
  { name: 'teamDistribution', text: '收入分配', right: 'distributionList', view: ShareList, viewProps: { place: 'team' } },
]
