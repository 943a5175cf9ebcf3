import { expect, test } from 'vitest'
import { contractDue, projectDue } from './dueDate'

const today = '2026-12-22'

test.each([
  ['2026-12-22', '0天后到期', true, '已过期0天', true],
  ['2026-12-23', '1天后到期', true, '1天后到期', true],
  ['2026-12-21', '已过期1天', true, '已过期1天', true],
  ['2027-01-20', '29天后到期', true, '29天后到期', true],
  ['2027-01-21', '30天后到期', false, '30天后到期', false],
  ['2026-11-22', '已过期30天', true, '已过期30天', false],
  ['2026-11-21', '已过期31天', false, '已过期31天', false],
])('on 22 December, the end %s shows how many days are left', (end, project, projectNear, contract, contractNear) => {
  expect(projectDue(end, today)).toEqual({ text: `${end}（${project}）`, isNear: projectNear })
  expect(contractDue(end, today)).toEqual({ text: `${end}（${contract}）`, isNear: contractNear })
})

test.each([undefined, null, '', '长期'])('an end that is no day shows as not set: %s', (end) => {
  expect(projectDue(end, today)).toEqual({ text: '未设置', isNear: false })
})

test('an end with a time is read in the firm’s time zone', () => {
  expect(projectDue('2026-12-23 18:00:00', today).text).toBe('2026-12-23 18:00:00（2天后到期）')
})
