import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'
import { row, rows, table } from '../db.ts'
import { whole } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { rightsOf } from './rights.ts'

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
  /** The current space; always one to which the user belongs. */
  org_id: number
  /** Null if the user has only ever signed in by code. */
  password: string | null
  reg_from: string
  created_at: string
}
export const users = table<User>(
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

export interface Org {
  id: number
  /** 1 personal, 2 team, 3 firm. */
  type: 1 | 2 | 3
  /** The organisation above a department; 0 for none. */
  pid: number
  name: string
  img_path: string
  /** The most members that it may have; null for the usual number. */
  places: number | null
  /** The number of members that its founder expects. */
  userRequire: string
  created_at: string
}
export const orgs = table<Org>(
  'orgs',
  { type: 'integer', pid: 'integer', name: 'text', img_path: 'text', places: 'integer', userRequire: 'text', created_at: 'text' },
  ['pid'],
)

export interface Member {
  id: number
  org_id: number
  user_id: number
  /** One or several roles, joined by commas. For a department the role in the organisation above it counts, not this one. */
  role: string
  /** The title in the firm. */
  job: string
  created_at: string
}
export const members = table<Member>('members', { org_id: 'integer', user_id: 'integer', role: 'text', job: 'text', created_at: 'text' }, [
  'unique org_id, user_id',
  'user_id',
])

/** A user who has left an organisation. The name stays on old records, but nothing there is open to the user. */
interface FormerMember {
  id: number
  org_id: number
  user_id: number
  left_at: string
}
export const formerMembers = table<FormerMember>('former_members', { org_id: 'integer', user_id: 'integer', left_at: 'text' }, [
  'unique org_id, user_id',
  'user_id',
])
export const hasLeft = (user: User, org: Org) => Boolean(formerMembers.find({ org_id: headOf(org).id, user_id: user.id }))

const clock = new Intl.DateTimeFormat('sv-SE', { timeZone: 'Asia/Shanghai', dateStyle: 'short', timeStyle: 'medium' })
/** "YYYY-MM-DD HH:mm:ss", in the firm's own zone. */
export const now = (at = new Date()) => clock.format(at)

/** The app sends passwords as digests; they rest here salted and hashed. */
export function hashed(password: string): string {
  const salt = randomBytes(16).toString('hex')
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`
}
export function isPassword(password: string, stored: string | null): boolean {
  const [salt = '', hash = ''] = stored?.split(':') ?? []
  return Boolean(hash) && timingSafeEqual(scryptSync(password, salt, 32), Buffer.from(hash, 'hex'))
}

/** The user's role in a space. A department shares the roles of the organisation above it. */
export function roleIn(user: User, org: Org): string | undefined {
  const place = members.find({ org_id: org.pid || org.id, user_id: user.id }) ?? members.find({ org_id: org.id, user_id: user.id })
  return place?.role
}
/** Whether the user works there; clients do not. */
export function isStaff(user: User, org: Org): boolean {
  const role = roleIn(user, org)
  return Boolean(role) && role !== 'client'
}
export const rightsIn = (user: User, org: Org) => rightsOf(roleIn(user, org))

/** The space that a request names, if the user belongs to it, else the current one. */
export function spaceOf(user: User, wanted: number | undefined): Org {
  const named = wanted ? orgs.get(wanted) : undefined
  return named && roleIn(user, named) ? named : orgs.get(user.org_id)!
}

/** The organisation itself, or the one of which it is a department. */
export const headOf = (org: Org): Org => (org.pid ? orgs.get(org.pid)! : org)

/** The ids of an organisation and its departments, or of a department alone. */
export const partsOf = ({ id }: Org): number[] =>
  rows<{ id: number }>('SELECT id FROM orgs WHERE id = ? OR pid = ?', [id, id]).map((part) => part.id)
/** The organisation with all its departments, also if `org` is one of these. */
export const wholeOrg = (org: Org): number[] => partsOf(headOf(org))

/** Everybody who works in the organisation, each once; its clients do not. */
export function colleagues(org: Org): (User & { role: string; place_id: number })[] {
  const ids = wholeOrg(org)
  const places = rows<{ user_id: number; role: string; place_id: number }>(
    `SELECT user_id, role, min(id) AS place_id FROM members WHERE org_id IN (${ids.map(() => '?').join()}) AND role <> 'client' GROUP BY user_id ORDER BY place_id`,
    ids,
  )
  return places.map(({ user_id, role, place_id }) => ({ ...users.get(user_id)!, role, place_id }))
}

/** The number of people who work in an organisation, or in a single department. */
export const sizeOf = (org: Org) =>
  org.pid ? members.all({ org_id: org.id }).filter(({ role }) => role !== 'client').length : colleagues(org).length

/** The id of a colleague from a form. `former`, the present value, is accepted even if this colleague has left. */
export function personNamed(org: Org, text: string | undefined, former = 0): number {
  const uid = whole(text)
  return !uid || uid === former || colleagues(org).some(({ id }) => id === uid) ? uid : refuse('该成员不属于本组织')
}

/** The people that a form offers: all colleagues or those in `known`, and the people chosen already. */
export function offeredPeople(org: Org, chosen: number[] = [], known = colleagues(org)) {
  const others = chosen.filter((id) => !known.some((it) => it.id === id)).flatMap((id) => users.get(id) ?? [])
  return [...known, ...others].map(({ id, real_name }) => ({ id, uid: id, real_name, status: 1 }))
}

/** The profile as the app keeps it. */
export function profile(user: User) {
  const { password: _password, wxapp_openid, wx_openid, apple_openid: _apple, created_at: _created, ...open } = user
  const memberOf = (type: 2 | 3) =>
    row<{ id: number }>('SELECT m.id FROM members m JOIN orgs o ON o.id = m.org_id WHERE m.user_id = ? AND o.type = ? LIMIT 1', [
      user.id,
      type,
    ])?.id
  return {
    ...open,
    bind_mobile: Boolean(user.bind_mobile),
    bind_wxapp: Boolean(wxapp_openid),
    bind_wxgz: Boolean(user.bind_wxgz),
    bind_wxmini: Boolean(wx_openid),
    team_member_id: memberOf(2) ?? 0,
    firm_member_id: memberOf(3) ?? 0,
  }
}

/** The user's spaces with their departments. Only `present`, the space of the phone that asks, is current. */
export function spaceList(user: User, present = user.org_id) {
  const own = rows<Org>(
    'SELECT o.* FROM orgs o JOIN members m ON m.org_id = o.id WHERE m.user_id = ? AND o.pid = 0 ORDER BY o.type, o.id',
    [user.id],
  )
  return own.map(({ id, type, name }) => {
    const options = orgs.all({ pid: id }).map((part) => ({ id: part.id, pid: id, name: part.name, iscurrent: part.id === present }))
    return { id, type, name, iscurrent: id === present, ...(options.length && { options }) }
  })
}

/** Makes one of the user's spaces current. */
export function enterSpace(user: User, id: number): User {
  const org = orgs.get(id)
  if (!org || !roleIn(user, org)) refuse('您不属于该组织')
  users.update(user.id, { org_id: id })
  return users.get(user.id)!
}

/** A new account with its personal space. */
export function createUser(record: Partial<User> & { real_name: string }): User {
  const user = users.insert({ active: 0, bind_mobile: 0, bind_wxgz: 0, wxnotify: 0, created_at: now(), ...record })
  const space = orgs.insert({ type: 1, pid: 0, name: '个人空间', created_at: now() })
  members.insert({ org_id: space.id, user_id: user.id, role: 'owner', created_at: now() })
  users.update(user.id, { org_id: space.id })
  return users.get(user.id)!
}
