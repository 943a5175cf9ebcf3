import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'
import { defineTable, queryRow } from '../storage/db.ts'

export interface User {
  id: number
  real_name: string
  email: string
  mobile: string
  /** 1: the e-mail address is activated. */
  active: number
  bind_mobile: number
  img_path: string
  sex: number | null
  birthday: string
  per_des: string
  lawfirm: string
  card_years: string
  card_num: string
  wxapp_openid: string
  wx_openid: string
  apple_openid: string
  /** Follows the service's official account. */
  bind_wxgz: number
  wxnotify: number
  /** The space that the user chose last: the next sign-in begins there. Always one to which the user belongs. */
  org_id: number
  /** Null if the user has only ever signed in by code. */
  password: string | null
  reg_from: string
  created_at: string
}
export const users = defineTable<User>(
  'users',
  {
    real_name: 'text',
    email: 'text',
    mobile: 'text',
    active: 'integer',
    bind_mobile: 'integer',
    img_path: 'text',
    sex: 'integer',
    birthday: 'text',
    per_des: 'text',
    lawfirm: 'text',
    card_years: 'text',
    card_num: 'text',
    wxapp_openid: 'text',
    wx_openid: 'text',
    apple_openid: 'text',
    bind_wxgz: 'integer',
    wxnotify: 'integer',
    org_id: 'integer',
    password: 'text',
    reg_from: 'text',
    created_at: 'text',
  },
  ['email', 'mobile'],
)

/** The app sends passwords as digests. */
export const isDigest = (text: string | undefined): text is string => /^[\da-f]{32}$/.test(text ?? '')
/** The digests rest here salted and hashed. */
export function hashPassword(password: string): string {
  const salt = randomBytes(16).toString('hex')
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`
}
export function isPassword(password: string, storedHash: string | null): boolean {
  const [salt = '', hash = ''] = storedHash?.split(':') ?? []
  // Computed without `hash` too: a faster answer would tell that nobody has this account.
  const passwordHash = scryptSync(password, salt, 32)
  return Boolean(hash) && timingSafeEqual(passwordHash, Buffer.from(hash, 'hex'))
}

/** The profile as the app keeps it. */
export function toProfile(user: User) {
  const { password: _password, wxapp_openid, wx_openid, apple_openid: _apple, created_at: _created, ...publicFields } = user
  const memberIdIn = (type: 2 | 3) =>
    queryRow<{ id: number }>('SELECT m.id FROM members m JOIN orgs o ON o.id = m.org_id WHERE m.user_id = ? AND o.type = ? LIMIT 1', [
      user.id,
      type,
    ])?.id
  return {
    ...publicFields,
    bind_mobile: Boolean(user.bind_mobile),
    bind_wxapp: Boolean(wxapp_openid),
    bind_wxgz: Boolean(user.bind_wxgz),
    bind_wxmini: Boolean(wx_openid),
    team_member_id: memberIdIn(2) ?? 0,
    firm_member_id: memberIdIn(3) ?? 0,
  }
}
