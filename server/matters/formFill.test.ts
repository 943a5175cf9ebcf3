import { expect, test } from 'vitest'
import { fillForm } from './formFill.ts'

const processes = [
  { id: 'first', name: '一审' },
  { id: 'second', name: '二审' },
]
const schema = processes.map(({ id, name }) => ({
  name: `getCaseProcessInfo_${id}`,
  fields: [{ key: 'la_time', type: 'string', description: `${name}-立案日期，格式YYYY-MM-DD HH:MM:SS` }],
}))
const found = [{ la_time: '2026-03-05' }]

test.each([
  ['（2026）浙01民终88号\n立案日期：2026年3月5日', 2, { getCaseProcessInfo_second: found, _process_detection: { process_id: 'second' } }],
  ['立案日期：2026-03-05', 2, {}],
  ['立案日期：2026-03-05', 1, { getCaseProcessInfo_first: found }],
  ['立案日期：2026年3月5日下午2时30分', 1, { getCaseProcessInfo_first: [{ la_time: '2026-03-05 14:30:00' }] }],
])('tells only of the procedure that the document belongs to: %s, of %i', (text, offered, answer) => {
  expect(fillForm(text, schema, processes.slice(0, offered), [])).toMatchObject(answer)
  expect(Object.keys(fillForm(text, schema, processes.slice(0, offered), []))).toHaveLength(Object.keys(answer).length)
})

test.each([
  ['286,000.50元', 286000.5],
  ['0.07万元', 700],
  ['1.2亿元', 120_000_000],
])('reads the amount %s', (amount, c_amount) => {
  const basics = [{ name: 'getCaseBasicInfo', fields: [{ key: 'c_amount', type: 'number', description: '标的额' }] }]
  expect(fillForm(`标的额：${amount}`, basics, [], [])).toEqual({ getCaseBasicInfo: [{ c_amount }] })
})
