import { expect, test } from 'vitest'
import { toggleRole } from './roles'

test.each<[visibleRoles: string, roleId: number, expected: string | undefined, storedRoles?: string]>([
  ['3', 2, '3,2'],
  ['3,2', 3, '2'],
  ['3', 3, undefined],
  ['', 4, '4'],
  ['3', 4, '3,2,4', '3,2'],
  ['3,2', 2, '3,4', '3,4'],
])('a member with the roles "%s" has after a tap on %s: %s', (visibleRoles, roleId, expected, storedRoles) =>
  expect(toggleRole(visibleRoles, roleId, storedRoles)).toBe(expected),
)
