import { expect, test } from 'vitest'
import { rolesAfter } from './roles'

test.each([
  ['3', 2, '3,2'],
  ['3,2', 3, '2'],
  ['3', 3, undefined],
  ['', 4, '4'],
])('who holds "%s" has after a tap on %s: %s', (held, tapped, left) => expect(rolesAfter(held, tapped)).toBe(left))
