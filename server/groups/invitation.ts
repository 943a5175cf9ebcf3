import { invitation } from '../../src/api/groups/invitation.ts'
import { answers } from '../call.ts'
import { invite, inviteAgain, listInvitations, withdraw } from '../organisation/invitations.ts'

export default answers(invitation, { list: listInvitations, save: invite, update: inviteAgain, del: withdraw })
