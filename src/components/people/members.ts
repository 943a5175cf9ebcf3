/** A colleague in the lists of members. */
export interface Member {
  uid: number
  real_name: string
  img_path?: string
  /** An administrator of the organisation. */
  isAdmin?: boolean | 0 | 1
}
