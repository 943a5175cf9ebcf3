import { expect, test } from 'vitest'
import { phoneEvent } from './phoneEvent'
import { minutesBetween, spentMinutes, spentText } from './timeSpent'

const item = { title: '会见', content: '带上委托书', htime: '2025-03-05 10:00', endtime: '', remind_time: '' }
const at = (time: string) => Date.parse(`2025-03-05T${time}+08:00`)

test('an item is copied to the phone’s calendar with its matter, its length and its reminder', () => {
  expect(phoneEvent(item, '')).toEqual({
    title: '会见',
    subtitle: '',
    description: '带上委托书',
    dtstart: at('10:00'),
    dtend: at('12:00'),
    inAdvance: 0,
  })
  expect(phoneEvent({ ...item, endtime: '2025-03-05 10:30', remind_time: '2025-03-05 09:30:00' }, '关联案件：甲诉乙')).toMatchObject({
    subtitle: '关联案件：甲诉乙',
    description: '[关联案件：甲诉乙]带上委托书',
    dtend: at('10:30'),
    inAdvance: 30,
  })
  expect(phoneEvent({ ...item, remind_time: '2025-03-05 11:00' }, '').inAdvance).toBe(0)
})

test('time spent is told in minutes or hours', () => {
  const minutes = minutesBetween('2025-03-05 09:00', '2025-03-05 10:30')
  expect([spentText(minutes, 'minute', 2), spentText(minutes, 'hour', 2), spentText(50, 'hour', 1)]).toEqual(['90', '1.50', '0.8'])
  expect(spentText(0, 'hour', 1)).toBe('0')
  expect([spentMinutes('1.5', 'hour'), spentMinutes('40', 'minute'), spentMinutes('', 'hour')]).toEqual([90, 40, 0])
  expect(spentMinutes('一小时', 'hour')).toBeNaN()
  expect(minutesBetween('2025-03-05 10:30', '2025-03-05 09:00')).toBe(0)
})
