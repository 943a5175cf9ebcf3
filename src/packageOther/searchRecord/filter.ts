import type { Filter, FilterSection, Range } from '@/domain/lists/filter'

const daysSection = (field: string, title: string): FilterSection => ({ kind: 'days', field, title, hints: ['起始日期', '结束日期'] })

export const sections: FilterSection[] = [
  { kind: 'text', field: 'keyword', title: '日程内容', placeholder: '关键字' },
  {
    kind: 'one',
    field: 'is_team',
    title: '日程类型',
    options: [
      { value: '0', label: '我的日程' },
      { value: '1', label: '团队日程' },
    ],
  },
  {
    kind: 'one',
    field: 'type',
    title: '关联类型',
    options: [
      { value: 'null', label: '全部' },
      { value: '1', label: '案件' },
      { value: '2', label: '项目' },
      { value: '3', label: '客户' },
      { value: '0', label: '未关联' },
    ],
  },
  daysSection('htime', '开始时间'),
  daysSection('endtime', '结束时间'),
  {
    kind: 'one',
    field: 'orderDesc',
    title: '排序类型',
    options: [
      { value: '', label: '默认排序' },
      { value: 'true', label: '按办理时间降序' },
      { value: 'false', label: '按办理时间升序' },
    ],
  },
]

export const emptySearch = (): Filter & { keyword: string; htime: Range; endtime: Range } => ({
  keyword: '',
  is_team: '0',
  type: 'null',
  orderDesc: '',
  htime: { start: '', end: '' },
  endtime: { start: '', end: '' },
})
