import { expect, test } from 'vitest'
import { firmTime } from '../time/clock'
import { todoSections } from './todos'

const row = (htime = '', endtime = '') => ({ htime, endtime })

test('to-dos are sorted into planned, unplanned and expired ones', () => {
  const { planned, unplanned, expired } = todoSections(
    [
      row('2025-03-08 09:00', '2025-03-12 18:00'),
      row('2025-03-09 20:00', '2025-03-09 23:00'),
      row('2025-03-10 00:00'),
      row('2026-01-05 10:00'),
      row(),
      row('2025-03-09 21:00'),
    ],
    firmTime('2025-03-10 15:00'),
  )
  expect(planned.map((it) => [it.date_text, it.weekTxt, it.kr_start, it.htime])).toEqual([
    ['03月10日', '今天', '', '2025-03-10 00:00'],
    ['03月12日', '星期三', '2025-03-08 09:00', '2025-03-12 18:00'],
    ['2026年01月05日', '星期一', '', '2026-01-05 10:00'],
  ])
  expect(unplanned).toEqual([row()])
  expect(expired.map(({ htime }) => htime)).toEqual(['2025-03-09 21:00', '2025-03-09 20:00'])
})
