import { invitation } from '../../src/api/groups/invitation.ts'
import { defineRoutes } from '../call.ts'
import { createInvitation, listInvitations, resendInvitation, withdrawInvitation } from '../organisation/invitations.ts'

export default defineRoutes(invitation, {
  list: listInvitations,
  save: createInvitation,
  update: resendInvitation,
  del: withdrawInvitation,
})
