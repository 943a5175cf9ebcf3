import { createHash, randomBytes } from 'node:crypto'
import { afterCommit, defineTable, queryRows } from '../storage/db.ts'
import { type User, users } from './accounts.ts'
import { closeConnections } from './notices.ts'
import { phones } from './phones.ts'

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
const MAX_IDLE_TIME = 30 * DAY

export const digest = (token: string) => createHash('sha256').update(token).digest('hex')
export const newToken = () => randomBytes(24).toString('hex')

/** Ends sessions together with their live channels. */
function endSessions(endedSessions: Pick<Session, 'id'>[]) {
  for (const { id } of endedSessions) {
    sessions.remove({ id })
    phones.remove({ session: id })
    afterCommit(() => closeConnections(id))
  }
}

export function startSession(user: User): string {
  endSessions(queryRows<Session>('SELECT id FROM sessions WHERE used_at < ?', [Date.now() - MAX_IDLE_TIME]))
  const token = newToken()
  sessions.insert({ user_id: user.id, token: digest(token), used_at: Date.now() })
  return token
}

/** The session that a token opens. */
export function sessionOf(token: string): Session | undefined {
  const session = token ? sessions.find({ token: digest(token) }) : undefined
  if (!session) return undefined
  // Sessions without `used_at` count from today.
  const idleTime = session.used_at ? Date.now() - session.used_at : DAY
  // The next sign-in deletes it. While the server's clock is wrong nobody can sign in, and all sessions go on afterwards.
  if (idleTime > MAX_IDLE_TIME) return undefined
  try {
    // Updated once a day, so that most requests write nothing.
    if (idleTime >= DAY) sessions.update(session.id, { used_at: Date.now() })
  } catch {
    // On a full disk people go on reading.
  }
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
  const nextToken = newToken()
  sessions.update(session.id, { token: digest(nextToken) })
  return nextToken
}

export const endSession = (token: string) => endSessions(sessions.all({ token: digest(token) }))
/** Ends a user's sessions, for example after a new password. `exceptId` is the session that goes on. */
export const endSessionsOf = (user: User, exceptId?: number) =>
  endSessions(sessions.all({ user_id: user.id }).filter(({ id }) => id !== exceptId))
