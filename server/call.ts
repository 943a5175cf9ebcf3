import type { Endpoint, Group, SaveEndpoint } from '../src/api/table.ts'
import type { Org } from './organisation/orgs.ts'
import type { Rights } from './organisation/rights.ts'
import type { User } from './people/accounts.ts'

/** One checked request with its user, space and data. */
export interface Call {
  /** The values in the query or the form. */
  data: Record<string, string>
  /** The id in the path; empty where there is none. */
  id: string
  user: User
  /** The id of the session. */
  session: number
  /** The space in which the user works. */
  org: Org
  rights: Rights
  /** Whether the firm's clients may make this request too. */
  admitsClients?: boolean
  /** The address under which the app reached the server, ending in "/". */
  site: string
}

/** An answer with a message for the user. */
export class MessageAnswer {
  constructor(
    readonly msg: string,
    readonly data: unknown = null,
  ) {}
}
export const withMessage = (msg: string, data?: unknown) => new MessageAnswer(msg, data)

/** Work that takes long, such as reading a scan: it begins after the request's transaction, and its result is the answer's data. */
export class DeferredAnswer {
  constructor(readonly work: () => Promise<unknown>) {}
}

/** The envelope's data, at once and never as a promise: a request is one transaction. */
// biome-ignore lint/suspicious/noConfusingVoidType: some handlers answer nothing
type Answer = (object & { then?: never }) | string | number | boolean | null | undefined | void
export type Handler = (call: Call) => Answer
export type GuestCall = Omit<Call, 'user' | 'session' | 'org' | 'rights' | 'admitsClients'>
export interface PublicHandler {
  open: (call: GuestCall) => Answer
  users?: Handler | ClientHandler
}
/** For requests that need no session. With a token, `users` answers instead. */
export const forEveryone = (handler: (call: GuestCall) => Answer, users?: PublicHandler['users']): PublicHandler => ({
  open: handler,
  users,
})

export interface ClientHandler {
  clients: Handler
}
/** For requests that the organisation's clients may make too; all others are its staff's. */
export const forClients = (handler: Handler): ClientHandler => ({ clients: handler })

export type AnyHandler = Handler | PublicHandler | ClientHandler

type Handlers<G extends Group> = {
  [F in keyof G]?: G[F] extends SaveEndpoint ? { create?: AnyHandler; update?: AnyHandler } : AnyHandler
}

export interface Route {
  endpoint: Endpoint
  handler: AnyHandler
}

/** Connects endpoints with their handlers. An endpoint left out is answered by another table, or no page uses it. */
export function defineRoutes<G extends Group>(group: G, handlers: Handlers<G>): Route[] {
  return Object.entries(handlers).flatMap(([name, handler]) => {
    const row = group[name]!
    if ('verb' in row) return [{ endpoint: row, handler: handler as AnyHandler }]
    const { create, update } = handler as { create?: AnyHandler; update?: AnyHandler }
    return [...(create ? [{ endpoint: row.create, handler: create }] : []), ...(update ? [{ endpoint: row.update, handler: update }] : [])]
  })
}

/** A group whose requests are all open to the organisation's clients. */
export const allForClients = (routes: Route[]): Route[] =>
  routes.map(({ endpoint, handler }) => ({ endpoint, handler: typeof handler === 'function' ? forClients(handler) : handler }))
