import { expect, test } from 'vitest'
import { createFilter, type FilterSection, filterQuery, isNarrowed, nextMenuValue } from './filter'

const options = ['1', '2', '3'].map((value) => ({ value, label: value }))
const panel: FilterSection[] = [
  { kind: 'days', field: 'yd_time_range', title: '约定日期' },
  { kind: 'amounts', field: 'amount_ys', title: '应收金额', allowsOneEnd: true },
  { kind: 'days', field: 'la_time', title: '审批通过时间', sendsEmptyRange: true },
  { kind: 'several', field: 'receivable_status', title: '状态', options },
  { kind: 'organisations', field: 'select_org_id', title: '所属组织' },
  { kind: 'text', field: 'keyword', title: '关键字' },
]
const menu = { field: 'linktype', title: '关联类型', options }

test.each([
  [{}, {}],
  [{ yd_time_range: { start: '2026-01-01', end: '' } }, {}],
  [{ amount_ys: { start: '100', end: '' } }, { amount_ys: '{"start":"100","end":""}' }],
  [{ yd_time_range: { start: '2026-01-01', end: '2026-01-31' } }, { yd_time_range: '{"start":"2026-01-01","end":"2026-01-31"}' }],
  [
    { receivable_status: ['3', '1'], select_org_id: ['9', '4'] },
    { receivable_status: '1,3', select_org_id: '9,4' },
  ],
])('the filter %j is sent as %j', (values, expected) => {
  const nothing = { linktype: '', la_time: '', receivable_status: '', select_org_id: '', keyword: '' }
  expect(filterQuery(createFilter([menu], panel, values), panel)).toEqual({ ...nothing, ...expected })
})

test('a second tap on the selected option clears a menu that has no entry for all', () => {
  const menuWithAll = { ...menu, hasAllOption: true }
  expect([nextMenuValue(menu, '1', '1'), nextMenuValue(menu, '1', '2'), nextMenuValue(menuWithAll, '1', '1')]).toEqual(['', '2', '1'])
})

test('a list counts as filtered by any keyword, but not by the organisation with which it starts', () => {
  const start = { select_org_id: ['4'], keyword: '海川' }
  expect([start, { ...start, keyword: '' }].map((filter) => isNarrowed(filter, [menu], panel, start))).toEqual([true, false])
})
