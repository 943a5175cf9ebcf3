import { expect, test } from 'vitest'
import { type CustomField, customValues, editField, newCaseField, shownFields } from './customFields'
import { appliesTo } from './fields'

const field = (id: number, more: Partial<CustomField> = {}): CustomField => ({ id, field_name: `字段${id}`, field_type: 'TEXT', ...more })

test('a matter shows the fields without a tag and those with any of its tags', () => {
  const fields = [field(1), field(2, { tag: '诉讼' }), field(3, { tag: '涉外,劳动' }), field(4, { tag: '劳动争议' })]
  const shown = (tags?: string[]) => shownFields(fields, tags).map(({ id }) => id)
  expect(shown()).toEqual([1, 2, 3, 4])
  expect(shown(['劳动'])).toEqual([1, 3])
})

test('every field has a text, also where the record has none', () => {
  expect(customValues([field(1), field(2), field(3)], { 1: null, 2: 30, other: 'x' })).toEqual({ 1: '', 2: '30', 3: '' })
})

test('the edit pages and a new case take the options of a choice from their own places', () => {
  const choice = field(1, { field_type: 'MULTI_SELECT', default_value: '甲,乙', list: [{ name: '丙' }] })
  const names = ({ option = [] }: ReturnType<typeof editField>) => option.map(({ label }) => label)
  expect(names(editField(choice))).toEqual(['甲', '乙'])
  expect(names(newCaseField(choice))).toEqual(['丙'])
  expect(names(editField({ ...choice, field_type: 'SELECT' }))).toEqual(['丙'])
  expect(editField(field(2, { default_value: '甲,乙' })).suggestions).toEqual(['甲', '乙'])
  expect(editField(field(2, { default_value: '' })).suggestions).toEqual([])
})

test.each([
  [2, true],
  ['2', true],
  [[1, 2], true],
  ['1,2', true],
  [12, false],
  [[], false],
  [null, false],
])('a definition for %j applies to the kind 2: %s', (type_id, applies) => {
  expect(appliesTo(type_id, '2')).toBe(applies)
})
