import { invitation } from '../../src/api/groups/invitation.ts'
import { defineRoutes } from '../call.ts'
import { invite, inviteAgain, listInvitations, withdraw } from '../organisation/invitations.ts'

export default defineRoutes(invitation, { list: listInvitations, save: invite, update: inviteAgain, del: withdraw })
