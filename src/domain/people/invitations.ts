export interface OrgInvitation {
  /** The names of the user who invites and of the organisation. */
  name: string
  organize: string
  token: string
  inviterid: number
  org_id: number
}

/** The address on a shared card. Names stay readable: only characters that would break the query are encoded. */
export const invitationAddress = ({ name, organize, token, inviterid, org_id }: OrgInvitation) =>
  `/packageOther/team-agree/index?${Object.entries({ name, organize, token, inviterid, org_id })
    .map(([key, value]) => `${key}=${String(value).replace(/[%&#?=\s]/g, encodeURIComponent)}`)
    .join('&')}`
