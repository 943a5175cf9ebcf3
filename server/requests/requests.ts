import { type Context, Hono } from 'hono'
import { REPEATED } from '../../src/api/answers/envelope.ts'
import { groups } from '../../src/api/groups/index.ts'
import type { Endpoint } from '../../src/api/table.ts'
import { askForPieces } from '../assistant/chat.ts'
import { Pieces, sendPieces } from '../assistant/pieces.ts'
import { type AnyHandler, DeferredAnswer, type GuestCall, type Route } from '../call.ts'
import { LONGEST_DOCUMENT } from '../files/documents.ts'
import { routes } from '../groups/index.ts'
import { rightsIn, spaceOf } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { sessionOf } from '../people/sessions.ts'
import { checkTextLengths } from '../readers.ts'
import { Refusal, refuse } from '../refusal.ts'
import { runInTransaction } from '../storage/db.ts'
import { countOnce, formerAnswer, keepAnswer, writingRequest } from './answered.ts'
import { upTo, valuesOf } from './bodies.ts'
import { envelope } from './envelope.ts'
import { checkSignature, namedSpace, siteOf, tokenOf } from './headers.ts'
import { obey } from './orders.ts'
import { besideOthers, nextTurn } from './turns.ts'

const keyOf = ({ verb, path }: Endpoint) => `${verb} ${path}`

const MEGABYTE = 1024 * 1024
/** Requests that may contain the text of a whole document. */
const documentPaths = new Set(['aiChat/formData/2.0', 'aiChat/2.0', 'aiChat/3.0'])
const tooLarge = (context: Context) => context.json({ code: 1, msg: '提交的内容过大', data: null })

/** Code 2 opens the login guide, with either message. */
const ended = (context: Context) => context.json({ code: 2, msg: tokenOf(context) ? '登录已失效，请重新登录' : '请先登录', data: null })

/** Requests without a signature: the chat platform's own part of the app sends only the session's token. */
const unsigned = new Set(['user/bindWx'])

const json = (context: Context, text: Uint8Array<ArrayBuffer>) => context.body(text, 200, { 'content-type': 'application/json' })

function handle(context: Context, handler: AnyHandler, guest: GuestCall, session: ReturnType<typeof sessionOf>): unknown {
  if ('open' in handler) return handler.open(guest)
  const user = users.get(session!.user_id)!
  const org = spaceOf(user, namedSpace(context))
  const call = { ...guest, user, session: session!.id, org, rights: rightsIn(user, org), admitsClients: 'clients' in handler }
  if ('clients' in handler) return handler.clients(call)
  return call.rights.role === 'client' ? refuse('抱歉，无权限查看') : handler(call)
}

/** Checks a request like the firm's server does, runs it as one transaction and wraps what it answers. */
async function answer(context: Context, given: AnyHandler | undefined, id: string) {
  const path = new URL(context.req.url).pathname.replace(/^\/api\//, '')
  const data = await valuesOf(context)
  if (!unsigned.has(path)) checkSignature(context, path, data)
  checkTextLengths(data, documentPaths.has(path) ? LONGEST_DOCUMENT : undefined)
  // An account has one place, whatever its session. So have all guests together: they could name any number of accounts.
  await nextTurn(sessionOf(tokenOf(context))?.user_id ?? '')

  const token = await obey(context, path)
  if (token instanceof Response) return token

  const handler = (token && given && 'open' in given && given.users) || given
  const guest: GuestCall = { data, id, site: siteOf(context) }
  const session = sessionOf(token)
  if (!session && !(handler && 'open' in handler)) return ended(context)
  if (!handler) refuse('功能建设中')

  // The user has stopped the question while it waited for its turn.
  if (handler === askForPieces && context.req.raw.signal.aborted) return context.body(null)
  // No `await` before the transaction: two requests with one nonce must not interleave.
  const request = writingRequest(context, session?.user_id, data)
  const former = request && formerAnswer(request)
  if (former?.isSame) return json(context, former.answer)
  // A guest is not told the first answer: it may hold somebody's new session.
  if (former) refuse(REPEATED, session ? JSON.parse(former.answer.toString()).data : null)
  const run = () =>
    runInTransaction(() => {
      const result = handle(context, handler, guest, session)
      if (result instanceof Pieces || result instanceof DeferredAnswer) return result
      const text = envelope(result)
      if (request) keepAnswer(request, text, Boolean(session))
      return text
    })
  const result = unsigned.has(path) ? run() : countOnce(context, run)
  if (result instanceof DeferredAnswer) return json(context, envelope(await result.work()))
  return result instanceof Pieces ? sendPieces(context, result) : json(context, result)
}

/** Every row of the endpoint tables, each verb and path once; fixed paths come before those with an id. */
function allRoutes(): (Endpoint & { handler?: AnyHandler })[] {
  const handlers = new Map(routes.map(({ endpoint, handler }: Route) => [keyOf(endpoint), handler]))
  const rows = Object.values(groups).flatMap((group) =>
    Object.values(group).flatMap((row) => ('verb' in row ? [row as Endpoint] : [row.create as Endpoint, row.update as Endpoint])),
  )
  const each = new Map(rows.map((endpoint) => [keyOf(endpoint), endpoint]))
  return [...each.values()]
    .sort((a, b) => Number(a.path.includes(':id')) - Number(b.path.includes(':id')))
    .map((endpoint) => ({ ...endpoint, handler: handlers.get(keyOf(endpoint)) }))
}

/** The only answer that is sent in pieces. It is in no endpoint table. */
const streamed = { verb: 'post', path: 'aiChat/3.0', handler: askForPieces }

/** A refusal is an answer; anything else is this server's own fault. */
export function answerError(error: Error, context: Context) {
  if (error instanceof Refusal) return context.json({ code: error.code, msg: error.message, data: error.data })
  console.error(context.req.method, context.req.path, error)
  return context.json({ msg: '服务器出现异常，请稍后再试' }, 500)
}

export function requests(): Hono {
  const app = new Hono()
  app.onError(answerError)
  app.get('/getTime', (context) => context.json({ code: 0, msg: '', data: Date.now() }))
  // Guests send short forms only. Many long ones that never end would fill the memory.
  const fromGuest = upTo(20_000, ended)
  for (const { verb, path, handler } of [...allRoutes(), streamed]) {
    const fromUser = upTo(documentPaths.has(path) ? 4 * MEGABYTE : MEGABYTE, tooLarge)
    app.on(
      verb.toUpperCase(),
      `/${path}`,
      (context, next) => {
        const user = sessionOf(tokenOf(context))?.user_id
        return user ? besideOthers(user, () => fromUser(context, next)) : fromGuest(context, next)
      },
      (context) => answer(context, handler, context.req.param('id') ?? ''),
    )
  }
  return app
}
