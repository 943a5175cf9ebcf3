/** A present or former member of a team. */
export interface TeamMember {
  id: number
  /** 0 for a former member. */
  uid: number
  real_name: string
  img_path?: string
  isAdmin: number
  /** 1 normal, 2 advanced. */
  type: number
  email?: string
  mobile?: string
}

export function memberLevel({ isAdmin, uid, type }: TeamMember) {
  if (isAdmin === 1) return '管理员'
  if (!uid) return '停用'
  return { 1: '普通', 2: '高级' }[type] ?? ''
}
