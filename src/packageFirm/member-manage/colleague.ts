import type { Member } from '@/components/people/members'

/** A member as whoever manages them sees them. */
export interface Colleague extends Member {
  /** The membership, by which changes name it. */
  member_id: number
  mobile?: string
  /** The ids of the roles, joined by commas. */
  role: string
  member_role_text?: string
  member_org_text?: string
}
