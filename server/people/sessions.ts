import { createHash, randomBytes } from 'node:crypto'
import { afterCommit, defineTable, queryRows } from '../storage/db.ts'
import { type User, users } from './accounts.ts'
import { closeConnections } from './notices.ts'

interface Session {
  id: number
  user_id: number
  /** The token's digest: who reads the database cannot sign in with it. */
  token: string
  /** When it was last used, to the day. */
  used_at: number
}
const sessions = defineTable<Session>('sessions', { user_id: 'integer', token: 'text', used_at: 'integer' }, [
  'unique token',
  'user_id',
  'used_at',
])

const DAY = 86_400_000
/** A session ends after this time without use. */
const LONGEST = 30 * DAY

export const digest = (token: string) => createHash('sha256').update(token).digest('hex')
export const newToken = () => randomBytes(24).toString('hex')

/** Ends sessions together with their live channels. */
function end(ended: Pick<Session, 'id'>[]) {
  for (const { id } of ended) {
    sessions.remove({ id })
    afterCommit(() => closeConnections(id))
  }
}

export function startSession(user: User): string {
  end(queryRows<Session>('SELECT id FROM sessions WHERE used_at < ?', [Date.now() - LONGEST]))
  const token = newToken()
  sessions.insert({ user_id: user.id, token: digest(token), used_at: Date.now() })
  return token
}

/** The session that a token opens. */
export function sessionOf(token: string): Session | undefined {
  const session = token ? sessions.find({ token: digest(token) }) : undefined
  if (!session) return undefined
  // Sessions without `used_at` count from today.
  const unused = session.used_at ? Date.now() - session.used_at : DAY
  if (unused > LONGEST) return void end([session])
  // Updated once a day, so that most requests write nothing.
  if (unused >= DAY) sessions.update(session.id, { used_at: Date.now() })
  return session
}
export function sessionUser(token: string): User | undefined {
  const session = sessionOf(token)
  return session && users.get(session.user_id)
}

/** Gives the session another token; the former one is worth nothing from now on. */
export function renewSession(token: string): string | undefined {
  const session = sessionOf(token)
  if (!session) return undefined
  const next = newToken()
  sessions.update(session.id, { token: digest(next) })
  return next
}

export const endSession = (token: string) => end(sessions.all({ token: digest(token) }))
/** Ends a user's sessions, for example after a new password. `except` is the session that goes on. */
export const endSessionsOf = (user: User, except?: number) => end(sessions.all({ user_id: user.id }).filter(({ id }) => id !== except))
