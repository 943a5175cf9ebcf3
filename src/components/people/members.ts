/** A colleague, as the lists of members tell. */
export interface Member {
  uid: number
  real_name: string
  img_path?: string
  /** Runs the organisation. */
  isAdmin?: boolean | 0 | 1
}
