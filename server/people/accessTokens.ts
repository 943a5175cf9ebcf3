import type { Call } from '../call.ts'
import { readInteger, readList } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { defineTable, run } from '../storage/db.ts'
import { now } from '../time.ts'
import { digest, newToken } from './sessions.ts'

/** The scopes that a token can have, with their descriptions. */
export const scopes: Record<string, string> = {
  'case:read': '查询案件',
  'case:write': '更新案件',
  'calendar:read': '查询日程与办案记录',
  'calendar:write': '新建日程与办案记录',
  'client:read': '查询客户与联系人',
  'client:write': '新建客户与联系人',
  'project:read': '查询项目',
  'project:write': '新建项目',
  'finance:read': '查询应收款与收款记录',
}

/** A personal access token for programs outside the app. */
interface AccessToken {
  id: number
  user_id: number
  name: string
  /** The token's digest. The token itself is only in the answer that creates it. */
  token: string
  scopes: string[]
  created_at: string
  expires_at: string
}
export const accessTokens = defineTable<AccessToken>(
  'access_tokens',
  { user_id: 'integer', name: 'text', token: 'text', scopes: 'json', created_at: 'text', expires_at: 'text' },
  ['unique token', 'expires_at'],
)

const DAY = 86_400_000
/** The longest validity of a token. */
const MAX_DAYS = 60

export function createToken({ user, data }: Call) {
  const name = data.name?.trim() || refuse('令牌名称不能为空')
  const selectedScopes = readList(data.scopes)
  if (!selectedScopes.length || !selectedScopes.every((scope) => Object.hasOwn(scopes, scope))) refuse('授权范围有误')
  const days = readInteger(data.expires_days, { from: 1, to: MAX_DAYS, otherwise: MAX_DAYS })
  run(`DELETE FROM ${accessTokens.name} WHERE expires_at < ?`, [now()])
  const plain_token = `mpat_${newToken()}`
  accessTokens.insert({
    user_id: user.id,
    name,
    token: digest(plain_token),
    scopes: selectedScopes,
    created_at: now(),
    expires_at: now(new Date(Date.now() + days * DAY)),
  })
  return { plain_token }
}

/** A token that still counts, with its user and its scopes. */
export function accessOf(token: string): AccessToken | undefined {
  const access = accessTokens.find({ token: digest(token) })
  return access && access.expires_at > now() ? access : undefined
}
