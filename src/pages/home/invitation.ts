import { address } from '@/container'
import type { MatterType } from '@/domain/matters/matters'

/** What a card opens that invites to work together on a matter. */
export const invitationAddress = (inviteType: MatterType, inviteToken: string) =>
  `/${address('pages/home/index', { inviteType, inviteToken })}`
