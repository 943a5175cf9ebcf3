import type { Member } from '@/components/people/members'

/** A member with the fields that only the member management needs. */
export interface Colleague extends Member {
  /** The id of the membership, which changes use. */
  member_id: number
  mobile?: string
  /** The ids of the roles, joined by commas. */
  role: string
  member_role_text?: string
  member_org_text?: string
}
