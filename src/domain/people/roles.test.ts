import { expect, test } from 'vitest'
import { rolesAfter } from './roles'

test.each<[held: string, tapped: number, left: string | undefined, stored?: string]>([
  ['3', 2, '3,2'],
  ['3,2', 3, '2'],
  ['3', 3, undefined],
  ['', 4, '4'],
  ['3', 4, '3,2,4', '3,2'],
  ['3,2', 2, '3,4', '3,4'],
])('who holds "%s" has after a tap on %s: %s', (held, tapped, left, stored) => expect(rolesAfter(held, tapped, stored)).toBe(left))
