import type { FilterSection, Range } from '@/domain/lists/filter'

export interface Department {
  id: number
  name: string
  children?: Department[]
}

export const kindChoices = ['全部类型', '案件', '项目', '客户'].map((name, value) => ({ name, value: String(value) }))

/** The filter of the log; empty values match everything. */
export type LogFilter = { linktype: string; members: string[]; time: Range }
export const emptyLogFilter = (): LogFilter => ({ linktype: '0', members: [], time: { start: '', end: '' } })

export const sections: FilterSection[] = [
  { kind: 'one', field: 'linktype', title: '类型', options: kindChoices.slice(1).map(({ name, value }) => ({ value, label: name })) },
  { kind: 'people', field: 'members', title: '成员' },
  { kind: 'days', field: 'time', title: '时间', hints: ['请选择开始时间', '请选择结束时间'] },
]
