import { expect, test } from 'vitest'
import { checkTextLengths, readList, readRecord, readRecords } from './readers.ts'

const textOfLength = (length: number) => '长'.repeat(length)
const hundredEntries = (mark: string) => JSON.stringify(Array.from({ length: 100 }, () => ({ name: '甲', mark })))

test.each([
  [{ case_name: textOfLength(200), case_mark: textOfLength(3000), judge_view: textOfLength(20_000) }, undefined],
  [{ case_name: textOfLength(201) }, '名称不能超过200个字'],
  [{ case_mark: textOfLength(3001) }, '单项内容不能超过3000个字'],
  [{ judge_view: textOfLength(20_001) }, '单项内容不能超过20000个字'],
  [{ privyc_data: hundredEntries(textOfLength(3000)) }, undefined],
])('a text that is longer than its field allows is refused (%#)', (values: Record<string, string>, msg) => {
  if (msg) expect(() => checkTextLengths(values)).toThrow(msg)
  else expect(checkTextLengths(values)).toBe(values)
})

test('the limit for the length of a text holds for each entry of a list', () => {
  expect(readRecords(hundredEntries(textOfLength(3000)))).toHaveLength(100)
  expect(() => readRecords(hundredEntries(textOfLength(3001)))).toThrow('单项内容不能超过3000个字')
  expect(() => readRecord(JSON.stringify({ mark: [textOfLength(2000), textOfLength(2000)] }))).toThrow('单项内容不能超过3000个字')
  expect(readList(`1,${textOfLength(200)}`)).toHaveLength(2)
  expect(() => readList(`1,${textOfLength(201)}`)).toThrow('提交的内容过长')
})

test('invalid JSON and too deeply nested JSON are refused with a message', () => {
  const deep = 100_000
  for (const text of ['[{', `[{"name":${'['.repeat(deep)}${']'.repeat(deep)}}]`])
    expect(() => readRecords(text)).toThrow('提交的内容格式有误')
})
