import { expect, test } from 'vitest'
import { readAddress } from '@/container/address'
import { invitationAddress } from './invitations'

test('the address of an invitation keeps its names readable and complete', () => {
  const invitation = { name: '陆青', organize: '100% A&B #1=?团队', token: 'ab12', inviterid: 4, org_id: 9 }
  const address = invitationAddress(invitation)
  expect(address).toContain('name=陆青&organize=100%25')
  expect(readAddress(address).query).toEqual({ ...invitation, inviterid: '4', org_id: '9' })
})
