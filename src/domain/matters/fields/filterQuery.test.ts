import { describe, expect, test } from 'vitest'
import {
  defaultOrder,
  defaultView,
  emptySearchForm,
  type FilterView,
  hasSearchValues,
  initialSearchForm,
  isBackwardRange,
  matterFilterQuery,
  type SearchField,
  visibleSearchFields,
} from './filterQuery'

const field = (field_type: string, value?: SearchField['value'], overrides: Partial<SearchField> = {}): SearchField => ({
  field_name: field_type.toLowerCase(),
  field_name_text: field_type,
  field_type,
  value,
  show: 1,
  ...overrides,
})
const queryText = (form: ReturnType<typeof initialSearchForm>) => JSON.stringify(matterFilterQuery(3, 'updated_at', true, form))
const view = (id: number, overrides: Partial<FilterView> = {}): FilterView => ({
  id,
  name: `${id}`,
  searchFields: [],
  orderList: [],
  ...overrides,
})

describe('the search form of a view', () => {
  test.each([
    ['no view is marked', [view(1), view(2)], 1],
    ['several are marked', [view(1, { is_default: 1 }), view(2, { is_default: true }), view(3)], 2],
    ['there is none', [], undefined],
  ])('belongs to the last marked view, or else to the first one: %s', (_, views, id) => expect(defaultView(views)?.id).toBe(id))

  test('starts with the last marked order, and shows the visible fields in their order', () => {
    const orderList = [
      { name: '委托日期', value: 'a', checked: 1 as const },
      { name: '标的', value: 'b', checked: 1 as const },
      { name: '更新', value: 'c' },
    ]
    expect(defaultOrder(view(1, { orderList }))?.value).toBe('b')
    expect(defaultOrder(view(1))).toBeUndefined()
    const searchFields = [field('TEXT'), field('SELECT', 1, { show: 0 }), field('NUMBER')]
    expect(visibleSearchFields(view(1, { searchFields })).map(({ field_name }) => field_name)).toEqual(['text', 'number'])
  })
})

test.each([
  ['an empty text is left out', field('TEXT', ''), {}],
  ['a text', field('TEXT', '西湖区'), { text: '西湖区' }],
  ['a number as a text', field('SELECT', 2), { select: '2' }],
  ['a choice of zero is none', field('SELECT', 0), {}],
  ['several choices', field('MULTI_SELECT', '2,5'), { multi_select: '2,5' }],
  ['one of several as a number', field('MULTI_SELECT', 7), { multi_select: '7' }],
  ['no choice of several is sent as an empty text', field('MULTI_SELECT', ''), { multi_select: '' }],
  ['a range starts empty, whatever its default', field('DATERANGE', '2026-01-01'), { daterange: '' }],
  ['an unknown kind travels like a text', field('COLOUR', 'red'), { colour: 'red' }],
])('a new search form is sent with the defaults of its fields: %s', (_, searchField, expectedValues) => {
  expect(matterFilterQuery(3, 'updated_at', true, initialSearchForm([searchField]))).toEqual({
    filter_id: 3,
    orderBy: 'updated_at',
    orderDesc: true,
    ...expectedValues,
  })
})

test('the query keeps the order of its fields, and a range is a text in it', () => {
  const form = initialSearchForm([field('SELECT'), field('DATERANGE'), field('NUMBER'), field('MULTI_SELECT')], '禾岸')
  Object.assign(form, {
    select: '1',
    daterange: { start: '2026-01-01', end: '' },
    number: { start: '5', end: '9' },
    multi_select: ['5', '2'],
  })
  expect(queryText(form)).toBe(
    '{"filter_id":3,"orderBy":"updated_at","orderDesc":true,"keyword":"禾岸","select":"1",' +
      String.raw`"daterange":"{\"start\":\"2026-01-01\",\"end\":\"\"}","number":"{\"start\":\"5\",\"end\":\"9\"}","multi_select":"5,2"}`,
  )
})

test('an emptied form has neither the keyword nor the defaults', () => {
  expect(queryText(emptySearchForm([field('SELECT', 1), field('MULTI_SELECT', '2,5')]))).toBe(
    '{"filter_id":3,"orderBy":"updated_at","orderDesc":true,"multi_select":""}',
  )
})

test.each([
  ['what the view seeks by itself', {}, false],
  ['less than that', { select: '', multi_select: [] }, false],
  ['another choice', { select: '2' }, true],
  ['a word', { keyword: '禾岸' }, true],
  ['a range', { number: { start: '5', end: '' } }, true],
])('a search counts as one only if it asks for more than its view: %s', (_, changedValues, expected) => {
  const filterView = view(3, { searchFields: [field('SELECT', 1), field('MULTI_SELECT', '2,5'), field('NUMBER')] })
  const form = { ...initialSearchForm(filterView.searchFields), ...changedValues }
  expect(hasSearchValues(matterFilterQuery(3, 'updated_at', true, form), filterView)).toBe(expected)
})

test.each([
  ['5', '5', true],
  ['10', '9', true],
  ['9', '10', false],
  ['-3', '-1.5', false],
  ['5', '', false],
  ['', '5', false],
])('from "%s" to "%s" is backward: %s', (start, end, backward) => expect(isBackwardRange({ start, end })).toBe(backward))
