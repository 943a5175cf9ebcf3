import { expect, test } from 'vitest'
import { dayPoster, timeLabel } from './poster'

test.each([
  ['09:30', '上午 09:30'],
  ['12:00', '中午 12:00'],
  ['12:30', '下午 12:30'],
  ['00:00', ''],
])('an item at %s is marked "%s"', (time, label) => expect(timeLabel(time)).toBe(label))

test('a poster grows with its sixth item and cuts long titles', () => {
  const entry = (title: string) => ({ title, hstatus: 1 as const, start_hi: '00:00' })
  const of = (count: number) =>
    dayPoster(
      '12月23日',
      ['', ''],
      Array.from({ length: count }, () => entry('一二三四五六七八九十一二三四五六')),
    )
  expect([of(5).height, of(6).height]).toEqual([2040, 2160])
  expect(of(1).texts.at(-1)!.text).toBe('一二三四五六七八九十一二三四五...')
})
