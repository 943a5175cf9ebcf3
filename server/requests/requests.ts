import { type Context, Hono } from 'hono'
import { REPEATED } from '../../src/api/answers/envelope.ts'
import { groups } from '../../src/api/groups/index.ts'
import { canonicalText, signature } from '../../src/api/sending/signature.ts'
import type { Endpoint } from '../../src/api/table.ts'
import { askForPieces } from '../assistant/chat.ts'
import { Pieces, sendPieces } from '../assistant/pieces.ts'
import { type AnyHandler, type Guest, Refusal, type Route, refuse, Told } from '../call.ts'
import { LONGEST_DOCUMENT } from '../files/documents.ts'
import { routes } from '../groups/index.ts'
import { rightsIn, spaceOf } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { digest, endSession, renewSession, sessionOf } from '../people/sessions.ts'
import { checkedTexts, isRecord } from '../readers.ts'
import { transaction } from '../storage/db.ts'
import { Memory } from '../storage/memory.ts'
import { formerAnswer, keepAnswer } from './answered.ts'
import { upTo } from './bodies.ts'
import { takeOrder } from './orders.ts'

const CLOCK = 15 * 60_000

const keyOf = ({ verb, path }: Endpoint) => `${verb} ${path}`

export function checkSignature(context: Context, path: string, values: Record<string, string>) {
  const header = (name: string) => context.req.header(`x-nembro-open-${name}`) ?? ''
  const timestamp = header('timestamp')
  if (!(Math.abs(Date.now() - Number(timestamp)) <= CLOCK)) refuse('请求已过期，请检查手机时间')
  if (header('signature') !== signature(path, timestamp, canonicalText(values))) refuse('签名错误')
}

const nonceOf = (context: Context) => context.req.header('x-nembro-open-nonce') ?? ''

/** The nonces of the requests that were answered, for as long as their stamps are valid. */
const used = new Memory<true>(2 * CLOCK)

/** Refuses a nonce that was used before. A refused request does not use up its nonce and may be sent again. */
export function countOnce<T>(context: Context, answer: () => T): T {
  const nonce = nonceOf(context)
  if (!nonce || used.get(nonce)) refuse(REPEATED)
  const result = answer()
  used.set(true, nonce)
  return result
}

/** The id of the current space, which the app sends as JSON in a cookie. */
function namedSpace(context: Context): number | undefined {
  const value = /(?:^|;\s*)oa_storage_user_org_id=([^;]*)/.exec(context.req.header('cookie') ?? '')?.[1]
  try {
    return value ? Number(JSON.parse(decodeURIComponent(value))) : undefined
  } catch {
    return undefined
  }
}

/** Empty for guests: they send "Bearer ", and the blank at the end is lost on the way. */
export const tokenOf = (context: Context) => context.req.header('authorization')?.replace(/^Bearer ?/, '') ?? ''

export function siteOf(context: Context): string {
  const { protocol, host } = new URL(context.req.url)
  return `${context.req.header('x-forwarded-proto') ?? protocol.replace(':', '')}://${host}/`
}

/** Limit for the fields of a request: a guest could send a million, and reading and sorting them takes seconds. */
const MOST_FIELDS = 1000

async function valuesOf(context: Context): Promise<Record<string, string>> {
  if (context.req.method === 'GET') return Object.fromEntries(new URL(context.req.url).searchParams)
  if (context.req.header('content-type')?.startsWith('multipart/')) return {}
  const form = await context.req.text()
  if (form.split('&', MOST_FIELDS + 1).length > MOST_FIELDS) refuse(`一次最多提交${MOST_FIELDS}项内容`)
  // `URLSearchParams` replaces each "+" by itself, which takes seconds for millions.
  return Object.fromEntries(new URLSearchParams(form.split('+').join(' ')))
}

const MEGABYTE = 1024 * 1024
/** Requests that may contain the text of a whole document. */
const documentPaths = new Set(['aiChat/formData/2.0', 'aiChat/2.0', 'aiChat/3.0'])
const tooLarge = (context: Context) => context.json({ code: 1, msg: '提交的内容过大', data: null })

/** Code 2 opens the login guide, with either message. */
function ended(context: Context) {
  return context.json({ code: 2, msg: tokenOf(context) ? '登录已失效，请重新登录' : '请先登录', data: null })
}

/** Requests without a signature: the chat platform's own part of the app sends only the session's token. */
const unsigned = new Set(['user/bindWx'])

/** Rounds of the event loop between two turns. The server accepts a single new connection in each, and reads it in a later one. */
const ROUNDS = 20
async function acceptOthers() {
  for (let round = 0; round < ROUNDS; round++) await new Promise((resolve) => setImmediate(resolve))
}

let turn: Promise<unknown> = Promise.resolve()
/** The latest turn of each account or guest. */
const asked = new Map<string | number, Promise<unknown>>()
/** Requests run in turn. Each account has one place in the queue: its next request joins after the former had its turn. */
export async function nextTurn(who: string | number) {
  const own = Promise.resolve(asked.get(who)).then(() => {
    turn = turn.then(acceptOthers)
    return turn
  })
  asked.set(who, own)
  await own
  if (asked.get(who) === own) asked.delete(who)
}

/** Digests of a user's writing request. It has the same nonce when it comes again, also with corrected data. */
export function writingRequest(context: Context, user: number | undefined, data: Record<string, string>) {
  const { method, path } = context.req
  const nonce = nonceOf(context)
  if (!nonce || method === 'GET') return undefined
  return { name: digest(JSON.stringify([nonce, user, namedSpace(context), method, path])), content: digest(canonicalText(data)) }
}

const PIECE = 50
const isLong = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > PIECE
/** A long list, also one inside a record, is written piece by piece: one text of a megabyte takes several times as long. */
function written(data: unknown): Buffer {
  const pieces: Buffer[] = []
  if (isLong(data)) {
    for (let at = 0; at < data.length; at += PIECE) {
      const rows = JSON.stringify(data.slice(at, at + PIECE)).slice(1, -1)
      pieces.push(Buffer.from(`${at ? ',' : '['}${rows}`))
    }
    return Buffer.concat([...pieces, Buffer.from(']')])
  }
  if (!isRecord(data) || !Object.values(data).some(isLong)) return Buffer.from(JSON.stringify(data))
  for (const [name, value] of Object.entries(data))
    if (value !== undefined) pieces.push(Buffer.from(`${pieces.length ? ',' : '{'}${JSON.stringify(name)}:`), written(value))
  return Buffer.concat([...pieces, Buffer.from('}')])
}
function envelope(result: unknown) {
  const { msg, data } = result instanceof Told ? result : { msg: '', data: result ?? null }
  return Buffer.concat([Buffer.from(`{"code":0,"msg":${JSON.stringify(msg)},"data":`), written(data), Buffer.from('}')])
}
const json = (context: Context, text: Uint8Array<ArrayBuffer>) => context.body(text, 200, { 'content-type': 'application/json' })

function handle(context: Context, handler: AnyHandler, guest: Guest, session: ReturnType<typeof sessionOf>): unknown {
  if ('open' in handler) return handler.open(guest)
  const user = users.get(session!.user_id)!
  const org = spaceOf(user, namedSpace(context))
  const call = { ...guest, user, session: session!.id, org, rights: rightsIn(user, org), forClients: 'clients' in handler }
  if ('clients' in handler) return handler.clients(call)
  return call.rights.role === 'client' ? refuse('抱歉，无权限查看') : handler(call)
}

/** Checks a request like the firm's server does, runs it as one transaction and wraps what it answers. */
async function answer(context: Context, given: AnyHandler | undefined, id: string) {
  const path = new URL(context.req.url).pathname.replace(/^\/api\//, '')
  const data = await valuesOf(context)
  if (!unsigned.has(path)) checkSignature(context, path, data)
  checkedTexts(data, documentPaths.has(path) ? LONGEST_DOCUMENT : undefined)
  // An account has one place, whatever its session. So have all guests together: they could name any number of accounts.
  await nextTurn(sessionOf(tokenOf(context))?.user_id ?? '')

  const order = takeOrder(path)
  if (order?.do === 'delay') await new Promise((resolve) => setTimeout(resolve, order.ms ?? 1000))
  if (order?.do === 'refuse') refuse(order.msg ?? '操作失败')
  if (order?.do === 'fail') return context.json({ msg: order.msg ?? '' }, 500)
  let token = tokenOf(context)
  const handler = (token && given && 'open' in given && given.users) || given
  if (order?.do === 'end') endSession(token)
  if (order?.do === 'renew') {
    token = renewSession(token) ?? ''
    if (token) context.header('authorization', `Bearer ${token}`)
  }

  const guest: Guest = { data, id, site: siteOf(context) }
  const session = sessionOf(token)
  if (!session && !(handler && 'open' in handler)) return ended(context)
  if (!handler) refuse('功能建设中')

  // The user has stopped the question while it waited for its turn.
  if (handler === askForPieces && context.req.raw.signal.aborted) return context.body(null)
  // No `await` below: two requests with one nonce must not interleave.
  const request = writingRequest(context, session?.user_id, data)
  const former = request && formerAnswer(request)
  if (former?.isSame) return json(context, former.answer)
  // A guest is not told the first answer: it may hold somebody's new session.
  if (former) refuse(REPEATED, session ? JSON.parse(former.answer.toString()).data : null)
  const run = () =>
    transaction(() => {
      const result = handle(context, handler, guest, session)
      if (result instanceof Pieces) return result
      const text = envelope(result)
      if (request) keepAnswer(request, text, Boolean(session))
      return text
    })
  const result = unsigned.has(path) ? run() : countOnce(context, run)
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

/** Requests of one account at the same time, with all its phones. Thousands of long ones would fill the memory. */
const MOST_AT_ONCE = 100
const underWay = new Map<number, number>()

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
      async (context, next) => {
        const user = sessionOf(tokenOf(context))?.user_id
        if (!user) return fromGuest(context, next)
        const others = underWay.get(user) ?? 0
        if (others >= MOST_AT_ONCE) refuse('操作过于频繁，请稍后再试')
        underWay.set(user, others + 1)
        try {
          return await fromUser(context, next)
        } finally {
          underWay.set(user, underWay.get(user)! - 1)
        }
      },
      (context) => answer(context, handler, context.req.param('id') ?? ''),
    )
  }
  return app
}
