import { expect, test } from 'vitest'
import type { ApprovalStatus } from './caseGates'
import { rowActions } from './rowActions'

const everything = { delete: true, lock: true }

test.each<[ApprovalStatus, own: string, all: string, locked: string, withoutRights: string]>([
  [0, 'submit delete', 'delete', 'delete', ''],
  [1, 'withdraw', 'withdraw delete', 'withdraw delete', 'withdraw'],
  [2, '', 'lock delete', 'unlock delete', ''],
  [-1, 'delete', 'delete', 'delete', ''],
])('a request in state %i', (status, own, all, locked, withoutRights) => {
  const offered = [
    rowActions({ status }, false, everything),
    rowActions({ status }, true, everything),
    rowActions({ status, is_lock: 1 }, true, everything),
    rowActions({ status }, true, { delete: false }),
  ]
  expect(offered.map((it) => it.join(' '))).toEqual([own, all, locked, withoutRights])
})
