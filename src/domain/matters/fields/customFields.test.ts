import { expect, test } from 'vitest'
import { type CustomField, customValues, toEditField, toNewCaseField, visibleCustomFields } from './customFields'
import { appliesTo } from './fields'

const field = (id: number, overrides: Partial<CustomField> = {}): CustomField => ({
  id,
  field_name: `字段${id}`,
  field_type: 'TEXT',
  ...overrides,
})

test('a matter shows the fields without a tag and those with any of its tags', () => {
  const fields = [field(1), field(2, { tag: '诉讼' }), field(3, { tag: '涉外,劳动' }), field(4, { tag: '劳动争议' })]
  const visibleIds = (tags?: string[]) => visibleCustomFields(fields, tags).map(({ id }) => id)
  expect(visibleIds()).toEqual([1, 2, 3, 4])
  expect(visibleIds(['劳动'])).toEqual([1, 3])
})

test('every field has a text, also where the record has none', () => {
  expect(customValues([field(1), field(2), field(3)], { 1: null, 2: 30, other: 'x' })).toEqual({ 1: '', 2: '30', 3: '' })
})

test('the options of a multiple choice come from default_value when editing, else from list', () => {
  const choice = field(1, { field_type: 'MULTI_SELECT', default_value: '甲,乙', list: [{ name: '丙' }] })
  const names = ({ option = [] }: ReturnType<typeof toEditField>) => option.map(({ label }) => label)
  expect(names(toEditField(choice))).toEqual(['甲', '乙'])
  expect(names(toNewCaseField(choice))).toEqual(['丙'])
  expect(names(toEditField({ ...choice, field_type: 'SELECT' }))).toEqual(['丙'])
  expect(toEditField(field(2, { default_value: '甲,乙' })).suggestions).toEqual(['甲', '乙'])
  expect(toEditField(field(2, { default_value: '' })).suggestions).toEqual([])
})

test.each([
  [2, true],
  ['2', true],
  [[1, 2], true],
  ['1,2', true],
  [12, false],
  [[], false],
  [null, false],
])('a field with the type_id %j applies to matters of kind 2: %s', (type_id, expected) => {
  expect(appliesTo(type_id, '2')).toBe(expected)
})
