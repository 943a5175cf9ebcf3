import { gzipSync } from 'node:zlib'
import { type Context, Hono } from 'hono'
import { REPEATED_REQUEST } from '../../src/api/answers/envelope.ts'
import { groups } from '../../src/api/groups/index.ts'
import type { Endpoint } from '../../src/api/table.ts'
import { answerInPieces } from '../assistant/chat.ts'
import { Pieces, sendPieces } from '../assistant/pieces.ts'
import { type AnyHandler, DeferredAnswer, type GuestCall, type Route } from '../call.ts'
import { MAX_DOCUMENT_LENGTH } from '../files/documents.ts'
import { routes } from '../groups/index.ts'
import { rightsIn, spaceOf } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { wechatAccountOf } from '../people/providers.ts'
import { sessionOf } from '../people/sessions.ts'
import { checkTextLengths } from '../readers.ts'
import { Refusal, refuse } from '../refusal.ts'
import { runInTransaction } from '../storage/db.ts'
import { limitBody, readValues } from './bodies.ts'
import { toEnvelope } from './envelope.ts'
import { checkSignature, requestedSpaceId, siteOf, tokenOf } from './headers.ts'
import { applyTestOrder } from './orders.ts'
import { acceptNonceOnce, previousAnswer, requestDigests, saveAnswer } from './savedAnswers.ts'
import { GUESTS, limitConcurrency, waitForTurn } from './turns.ts'

const keyOf = ({ verb, path }: Endpoint) => `${verb} ${path}`

const MEGABYTE = 1024 * 1024
/** Requests that may contain the text of a whole document. */
const documentPaths = new Set(['aiChat/formData/2.0', 'aiChat/2.0', 'aiChat/3.0'])
export const refuseSize = (context: Context) => context.json({ code: 1, msg: '提交的内容过大', data: null })

/** Code 2 opens the login guide, with either message. */
const refuseSession = (context: Context) =>
  context.json({ code: 2, msg: tokenOf(context) ? '登录已失效，请重新登录' : '请先登录', data: null })

/** Requests without a signature: the chat platform's own part of the app sends only the session's token. */
const unsignedPaths = new Set(['user/bindWx'])

/** Lists become several times smaller: over a slow line they take that much less time. */
export function json(context: Context, text: Uint8Array<ArrayBuffer>): Response {
  const headers = { 'content-type': 'application/json' }
  if (text.length < 1000 || !context.req.header('accept-encoding')?.includes('gzip')) return context.body(text, 200, headers)
  // The lowest level takes a fraction of the time, for almost the same size.
  return context.body(gzipSync(text, { level: 1 }), 200, { ...headers, 'content-encoding': 'gzip' })
}

export function callHandler(
  context: Context,
  handler: AnyHandler,
  guest: GuestCall,
  session: { id: number; user_id: number } | undefined,
): unknown {
  if ('open' in handler) return handler.open(guest)
  const user = users.get(session!.user_id)!
  const org = spaceOf(user, requestedSpaceId(context))
  const call = { ...guest, user, session: session!.id, org, rights: rightsIn(user, org), admitsClients: 'clients' in handler }
  if ('clients' in handler) return handler.clients(call)
  return call.rights.role === 'client' ? refuse('抱歉，无权限查看') : handler(call)
}

/** Checks a request like the firm's server does, runs it as one transaction and wraps what it answers. */
async function answerRequest(context: Context, routeHandler: AnyHandler | undefined, id: string) {
  const path = new URL(context.req.url).pathname.replace(/^\/api\//, '')
  const data = await readValues(context)
  if (!unsignedPaths.has(path)) checkSignature(context, path, data)
  checkTextLengths(data, documentPaths.has(path) ? MAX_DOCUMENT_LENGTH : undefined)
  // An account has one place, whatever its session. So have all guests together: they could name any number of accounts.
  await waitForTurn(sessionOf(tokenOf(context))?.user_id ?? '')

  const token = await applyTestOrder(context, path)
  if (token instanceof Response) return token

  const handler = (token && routeHandler && 'open' in routeHandler && routeHandler.users) || routeHandler
  const guest: GuestCall = { data, id, site: siteOf(context) }
  const session = sessionOf(token)
  if (!session && !(handler && 'open' in handler)) return refuseSession(context)
  if (!handler) refuse('功能建设中')

  // The user has stopped the question while it waited for its turn.
  if (handler === answerInPieces && context.req.raw.signal.aborted) return context.body(null)
  // No `await` before the transaction: two requests with one nonce must not interleave.
  const digests = requestDigests(context, session?.user_id, data)
  const previous = digests && previousAnswer(digests)
  if (previous?.isSame) return json(context, previous.answer)
  // A guest is not told the first answer: it may hold somebody's new session.
  if (previous) refuse(REPEATED_REQUEST, session ? JSON.parse(previous.answer.toString()).data : null)
  const handleOnce = () =>
    runInTransaction(() => {
      const result = callHandler(context, handler, guest, session)
      if (result instanceof Pieces || result instanceof DeferredAnswer) return result
      const text = toEnvelope(result)
      if (digests) saveAnswer(digests, text, Boolean(session))
      return text
    })
  const result = unsignedPaths.has(path) ? handleOnce() : acceptNonceOnce(context, handleOnce)
  if (result instanceof Pieces) return sendPieces(context, result)
  if (!(result instanceof DeferredAnswer)) return json(context, result)
  const text = toEnvelope(await result.work())
  if (digests) saveAnswer(digests, text, false)
  return json(context, text)
}

/** Every row of the endpoint tables, each verb and path once; fixed paths come before those with an id. */
function listRoutes(): (Endpoint & { handler?: AnyHandler })[] {
  const handlers = new Map(routes.map(({ endpoint, handler }: Route) => [keyOf(endpoint), handler]))
  const rows = Object.values(groups).flatMap((group) =>
    Object.values(group).flatMap((row) => ('verb' in row ? [row as Endpoint] : [row.create as Endpoint, row.update as Endpoint])),
  )
  const endpoints = new Map(rows.map((endpoint) => [keyOf(endpoint), endpoint]))
  return [...endpoints.values()]
    .sort((a, b) => Number(a.path.includes(':id')) - Number(b.path.includes(':id')))
    .map((endpoint) => ({ ...endpoint, handler: handlers.get(keyOf(endpoint)) }))
}

/** The only answer that is sent in pieces. It is in no endpoint table. */
const chatRoute = { verb: 'post', path: 'aiChat/3.0', handler: answerInPieces }

/** A refusal is an answer; anything else is this server's own fault. */
export function answerError(error: Error, context: Context) {
  if (error instanceof Refusal) return context.json({ code: error.code, msg: error.message, data: error.data })
  // ECONNRESET: the phone has lost its connection within the request. Such lines would bury the codes that the operator passes on.
  if ((error as NodeJS.ErrnoException).code !== 'ECONNRESET') console.error(context.req.method, context.req.path, error)
  return context.json({ msg: '服务器出现异常，请稍后再试' }, 500)
}

export function requestRoutes(): Hono {
  const app = new Hono()
  app.onError(answerError)
  app.get('/getTime', (context) => context.json({ code: 0, msg: '', data: Date.now() }))
  // Guests send short forms only. Many long ones that never end would fill the memory.
  const limitGuestBody = limitBody(20_000, refuseSession)
  app.post('/wechatAccount', limitGuestBody, async (context) => {
    const { code = '' } = await readValues(context)
    return context.json(await limitConcurrency(GUESTS, () => wechatAccountOf(code)))
  })
  for (const { verb, path, handler } of [...listRoutes(), chatRoute]) {
    const limitUserBody = limitBody(documentPaths.has(path) ? 4 * MEGABYTE : MEGABYTE, refuseSize)
    app.on(
      verb.toUpperCase(),
      `/${path}`,
      (context, next) => {
        const user = sessionOf(tokenOf(context))?.user_id
        return user ? limitConcurrency(user, () => limitUserBody(context, next)) : limitGuestBody(context, next)
      },
      (context) => answerRequest(context, handler, context.req.param('id') ?? ''),
    )
  }
  return app
}
