import { address } from '@/container'
import type { MatterType } from '@/domain/matters/matters'

/** The address that the card of an invitation opens. */
export const invitationAddress = (inviteType: MatterType, inviteToken: string) =>
  `/${address('pages/home/index', { inviteType, inviteToken })}`
