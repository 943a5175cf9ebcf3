/** The signed-in user's profile. */
export interface User {
  id: number
  org_id: number
  real_name: string
  /** A path on the server or a full address. */
  img_path?: string
  mobile?: string
  email?: string
  bind_mobile?: boolean
  /** 1: the e-mail address is activated. */
  active?: number
  bind_wxapp?: boolean
  bind_wxgz?: boolean
  bind_wxmini?: boolean
  wx_openid?: string
  /** The names of the user's organisations, as they last changed them. */
  firm_name?: string
  team_name?: string
  team_member_id?: number
  firm_member_id?: number
}

export interface Session {
  login: boolean
  token: string
  user: User
}

/** 1 personal, 2 team, 3 firm. */
export type SpaceType = 1 | 2 | 3

/** The space in which the user works now. */
export interface CurrentSpace {
  id: number
  type: SpaceType
  pid: number
  name: string
}

/** One space that the user may work in, with the parts of the organisation below it. */
export interface Space {
  id: number
  type: SpaceType
  name: string
  iscurrent?: boolean | 0 | 1
  options?: { id: number; pid: number; name: string; iscurrent?: boolean | 0 | 1 }[]
}

export type PermissionKind = 'page' | 'action'
/** What the user may see and do. */
export type PermissionLists = Record<PermissionKind, { front_name: string }[]>

/** The time of a save in milliseconds; empty until there was one. */
export type UpdateTime = number | ''

/** A case, project or client to choose from. */
export interface MatterChoice {
  id: number
  title: string
}

/** Values that one page passes to another; both know the fields. */
export type PageValues = Record<string, unknown>
