import { createHash } from 'node:crypto'
import { expect, it } from 'vitest'
import { handleNewData } from './normalise'
import { canonicalText, signature } from './signature'

it.each([
  ['no data', {}, '[]'],
  ['keys in their order, values as texts', { b: 1, a: 0.5, 10: true, 9: null }, '{"10":"true","9":"","a":"0.5","b":"1"}'],
  ['lists', { ids: [3, null, 'x'], rows: [{ name: '张三' }] }, '{"ids":"3,,x","rows":"[{\\"name\\":\\"张三\\"}]"}'],
  ['escapes', { a: '“一”\t"\\/\u2028\u0001' }, '{"a":"“一”\\t\\"\\\\/\u2028\\u0001"}'],
])('signs %s', (_, data, text) => expect(canonicalText(handleNewData(data))).toBe(text))

it('signs what the server reads from the request', () => {
  const values = handleNewData({ remark: ' 甲 & 乙=100% +\n二 ', sdata: '{"type":[1]}', half: '好\ud83d', none: undefined })
  const received = Object.fromEntries(new URLSearchParams(new URLSearchParams(values).toString()))
  expect(canonicalText(received)).toBe(canonicalText(values))
})

it('is a Base64 text over the three digests', () => {
  const digest = (kind: string, text: string) => createHash(kind).update(text).digest('hex')
  const joined = digest('md5', 'lawcases/list') + digest('md5', '1700000000000') + digest('sha256', '{"name":"张三"}')
  expect(signature('lawcases/list', '1700000000000', '{"name":"张三"}')).toBe(Buffer.from(digest('sha256', joined)).toString('base64'))
})

it.each([
  ['blanks at the ends', '\u3000\ufeff 张三 \n', '张三'],
  ['a pictograph, not the blank behind it', ' 😀 a', ' a'],
  ['joined pictographs', '家👨‍👩‍👧人', '家人'],
  ['keycaps, not digits', '1️⃣2#⃣*️⃣3', '23'],
  ['numerals, circled digits and arrows', '第Ⅱ审①→②', '第审'],
  ['a sign drawn as a picture', '㊗️喜', '喜'],
  ['no degrees, marks or rare characters', '25℃※𠮷㊗', '25℃※𠮷㊗'],
])('normalising removes %s', (_, remark, expected) => {
  const data = { remark, code: remark }
  expect(handleNewData(data)).toEqual({ remark: expected, code: remark.trim() })
  expect(data.remark).toBe(expected)
})
