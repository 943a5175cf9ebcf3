import { expect, test } from 'vitest'
import type { MatterType } from '../matters/matters'
import { findMissingFiling } from './missingFiling'

const caseMissing = '暂无法操作，原因：该记录对应的案件尚未成功立案，请先进行立案操作~'
const caseWaiting = '暂无法操作，原因：该记录对应的案件正在立案审核过程中~'
const projectMissing = '暂无法操作，原因：该记录对应的项目尚未成功立项，请先进行立项操作~'
const projectWaiting = '暂无法操作，原因：该记录对应的项目正在立项审核过程中~'

test.each<[MatterType, number | undefined, string | undefined, string | undefined]>([
  [1, undefined, caseMissing, '去立案'],
  [1, 0, caseWaiting, '去查看'],
  [1, 1, caseWaiting, '去查看'],
  [1, -1, caseWaiting, '去查看'],
  [1, 2, undefined, undefined],
  [2, undefined, projectMissing, '去立项'],
  [2, 1, projectWaiting, '去查看'],
  [2, 2, undefined, undefined],
  [3, undefined, undefined, undefined],
])('the filing of a case or project blocks its money until it has passed: type %d, status %s', (linktype, status, text, confirm) => {
  const missing = findMissingFiling({ linktype, ...(status !== undefined && { firmcase_info: { code: 'F1', status } }) })
  expect([missing?.text, missing?.confirm]).toEqual([text, confirm])
  expect(missing?.request).toBe(confirm === '去查看' ? 'F1' : undefined)
})
