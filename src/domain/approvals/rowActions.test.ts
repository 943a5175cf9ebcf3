import { expect, test } from 'vitest'
import type { ApprovalStatus } from './caseGates'
import { rowActions } from './rowActions'

const allRights = { delete: true, lock: true }

test.each<[ApprovalStatus, inOwnList: string, inFullList: string, whenLocked: string, withoutRights: string]>([
  [0, 'submit delete', 'delete', 'delete', ''],
  [1, 'withdraw', 'withdraw delete', 'withdraw delete', 'withdraw'],
  [2, '', 'lock delete', 'unlock delete', ''],
  [-1, 'delete', 'delete', 'delete', ''],
])('a request with status %i offers the actions that list and rights allow', (status, inOwnList, inFullList, whenLocked, withoutRights) => {
  const actions = [
    rowActions({ status }, false, allRights),
    rowActions({ status }, true, allRights),
    rowActions({ status, is_lock: 1 }, true, allRights),
    rowActions({ status }, true, { delete: false }),
  ]
  expect(actions.map((it) => it.join(' '))).toEqual([inOwnList, inFullList, whenLocked, withoutRights])
})
