import { expect, test } from 'vitest'
import { coversDay, dateLabel, plannedLabel, timeText } from './times'

test('times that the server sends are shown as texts and labels', () => {
  const start = Date.parse('2025-03-05T09:30+08:00') / 1000
  expect([timeText(start), timeText(0), dateLabel(timeText(start)), dateLabel('')]).toEqual(['2025-03-05 09:30', '', '3月5日 星期三', ''])
  expect(plannedLabel('2025-03-07')).toBe('03月07日星期五')
})

test.each([
  ['2025-03-04', '2025-03-06', '03 no, 04 yes, 05 yes, 06 yes, 07 no'],
  ['2025-03-04', '2025-03-04', '03 no, 04 yes, 05 no, 06 no, 07 no'],
  ['2025-03-05', '', '03 no, 04 no, 05 yes, 06 no, 07 no'],
])('an item from %s to "%s" covers each of these days and no others', (start_ymd, end_ymd, expected) => {
  const days = ['03', '04', '05', '06', '07']
  expect(days.map((day) => `${day} ${coversDay({ start_ymd, end_ymd }, `2025-03-${day}`) ? 'yes' : 'no'}`).join(', ')).toBe(expected)
})
