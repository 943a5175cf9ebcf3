// @vitest-environment happy-dom
import { beforeEach, describe, expect, it } from 'vitest'
import { feedback } from '@/container/feedback'
import { useCalculator } from './description'

const description = {
  fields: { type: 'days', amount: '', day: '7', startTime: '', endTime: '' },
  keeps: ['type' as const],
  result: '',
}
type InterestFields = typeof description.fields
const isByDays = ({ type }: InterestFields) => type === 'days'

function interest() {
  return useCalculator({
    ...description,
    rows: [
      { type: 'choice', field: 'type', label: '计算类型', options: [], restarts: true },
      { field: 'amount', label: '金额', emptyMessage: '请输入金额' },
      { field: 'day', label: '天数', emptyMessage: '请输入天数', isVisible: isByDays },
      { type: 'period', start: 'startTime', end: 'endTime', isVisible: (fields: InterestFields) => !isByDays(fields) },
    ],
    check: ({ amount }) => (Number(amount) > 100 ? '金额太大' : undefined),
    calculate: ({ amount, day }) => `${Number(amount) * Number(day)}元`,
  })
}

describe('useCalculator', () => {
  beforeEach(() => {
    feedback.toast.text = ''
  })

  it.each([
    [{ day: '' }, '请输入金额'],
    [{ amount: '0', day: '' }, '请输入天数'],
    [{ amount: '1.2.3' }, '金额必须是数字'],
    [{ amount: '101' }, '金额太大'],
    [{ amount: '1', type: 'dates', day: '' }, '请选择开始时间'],
    [{ amount: '1', type: 'dates', startTime: '2024-01-01' }, '请选择结束时间'],
  ])('refuses %o with the first message that fits and keeps the former result', (fields, message) => {
    const calculator = interest()
    calculator.result = '5元'
    Object.assign(calculator.fields, fields)
    expect(calculator.calculate()).toBe(false)
    expect(feedback.toast).toMatchObject({ text: message, mask: true })
    expect(calculator.result).toBe('5元')
  })

  it('clears all fields but those in `keeps` after a choice with `restarts`', () => {
    const calculator = interest()
    calculator.fields.amount = '3'
    expect(calculator.calculate()).toBe(true)
    expect(calculator.result).toBe('21元')

    const [choice] = calculator.rows()
    if (choice?.type === 'choice') calculator.choose(choice, 'dates')
    expect(calculator.fields).toEqual({ ...description.fields, type: 'dates' })
    expect(calculator.result).toBe('')
  })
})
