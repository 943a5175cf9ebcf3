import { afterEach, describe, expect, it, vi } from 'vitest'
import { compareFormData, dealObjectValue, debounce, deepClone, filterFormData, hink_fn, isEmpty, throttle, tools_verify } from '.'
import { compareVersions } from './versions'

afterEach(() => void vi.useRealTimers())

it('compares versions by their numbers', () => {
  const oldestFirst = ['1.9.0', '1.10.0', '2.0', '2.0.1', '10.0']
  expect([...oldestFirst].reverse().sort(compareVersions)).toEqual(oldestFirst)
  expect(compareVersions('2.3', '2.3.0')).toBe(0)
})

it.each([
  [true, [undefined, null, '', 'undefined', 'null', [], {}]],
  [false, [0, '0', false, ' ', [0], { a: undefined }, new Date(0)]],
])('isEmpty is %s', (empty, values) => {
  for (const value of values) expect(isEmpty(value), JSON.stringify(value)).toBe(empty)
})

describe('forms', () => {
  it('clones lists and records, and shares the rest', () => {
    const day = new Date()
    const form = { rows: [{ name: '张三', none: null }], pattern: /x/, day }
    const copy = deepClone(form)
    expect(copy).toEqual(form)
    copy.rows[0]!.name = '李四'
    expect(form.rows[0]!.name).toBe('张三')
    expect(copy.day).toBe(day)
  })

  it.each([
    [true, { a: 1, b: [null, { c: '' }] }, { b: [null, { c: '' }], a: 1 }],
    [false, { a: 1 }, { a: '1' }],
    [false, { a: null }, { a: {} }],
    [false, { a: undefined }, { b: 1 }],
    [false, { a: [1] }, { a: [1, 2] }],
  ])('compareFormData is %s for %j and %j', (same, a, b) => {
    expect(compareFormData(a, b)).toBe(same)
    expect(compareFormData(b, a)).toBe(same)
  })

  it('removes empty values from filters', () => {
    const filters = { a: '', b: null, c: undefined, d: 0, e: false, f: [], g: { h: '' } }
    expect(dealObjectValue(filters)).toEqual({ d: 0, e: false, f: [], g: {} })
    expect(dealObjectValue('')).toEqual({})
  })

  it('fills only the fields that a form has', () => {
    const form = { name: '旧', amount: 5, urgent: true, mark: 'x' }
    expect(filterFormData({ name: null, amount: 0, urgent: false, id: 7 }, form)).toBe(form)
    expect(form).toEqual({ name: '', amount: 0, urgent: '', mark: 'x' })
  })
})

it('shows a custom field when any of its tags is chosen', () => {
  expect(hink_fn([], { tag: '劳动' })).toBe(true)
  expect(hink_fn(['劳动'], { tag: '' })).toBe(true)
  expect(hink_fn(['劳动'], { tag: '涉外,劳动' })).toBe(true)
  expect(hink_fn(['劳动'], { tag: '劳动争议' })).toBe(false)
})

it.each([
  ['phone', ['13800138000', '19912345678'], ['10800138000', '1380013800', '138001380000', '+8613800138000']],
  ['email', ['a@b.cn', 'wang.lei-2@mail.law-firm.com'], ['a@b', 'a@b.c', '.a@b.cn', 'a b@c.cn', '王@b.cn', 'a@b.cn ']],
] as const)('knows a well-formed %s', (kind, good, bad) => {
  expect(good.filter((text) => !tools_verify.checkStr(text, kind))).toEqual([])
  expect(bad.filter((text) => tools_verify.checkStr(text, kind))).toEqual([])
})

it('debounce waits for the last call, throttle takes the first', () => {
  vi.useFakeTimers()
  const last = vi.fn()
  const first = vi.fn()
  const search = debounce(last)
  const save = throttle(first)
  for (const text of ['张', '张三']) {
    search(text)
    save(text)
    vi.advanceTimersByTime(1499)
  }
  expect(last).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  save('李四')
  expect(last.mock.calls).toEqual([['张三']])
  expect(first.mock.calls).toEqual([['张'], ['李四']])
})
