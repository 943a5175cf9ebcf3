export interface OrgInvitation {
  /** Who invites, and where to. */
  name: string
  organize: string
  token: string
  inviterid: number
  org_id: number
}

/** Leaves the app on a card, where names stay readable: only signs that would cut the address are encoded. */
export const joiningAddress = ({ name, organize, token, inviterid, org_id }: OrgInvitation) =>
  `/packageOther/team-agree/index?${Object.entries({ name, organize, token, inviterid, org_id })
    .map(([key, value]) => `${key}=${String(value).replace(/[%&#?=\s]/g, encodeURIComponent)}`)
    .join('&')}`
