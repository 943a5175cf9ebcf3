import { type Context, Hono } from 'hono'
import { calendar } from '../../src/api/groups/calendar.ts'
import { case1 } from '../../src/api/groups/case1.ts'
import { clcontact } from '../../src/api/groups/clcontact.ts'
import { client } from '../../src/api/groups/client.ts'
import { finance } from '../../src/api/groups/finance.ts'
import { privyc } from '../../src/api/groups/privyc.ts'
import { project } from '../../src/api/groups/project.ts'
import { receivables } from '../../src/api/groups/receivables.ts'
import { record } from '../../src/api/groups/record.ts'
import { stage } from '../../src/api/groups/stage.ts'
import type { Endpoint } from '../../src/api/table.ts'
import type { AnyHandler } from '../call.ts'
import { routes } from '../groups/index.ts'
import { accessOf, scopes } from '../people/accessTokens.ts'
import { checkTextLengths, readRecord } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { runInTransaction } from '../storage/db.ts'
import { limitBody, readValues } from './bodies.ts'
import { toEnvelope } from './envelope.ts'
import { siteOf, tokenOf } from './headers.ts'
import { answerError, callHandler, json, refuseSize } from './requests.ts'
import { limitConcurrency, waitForTurn } from './turns.ts'

/** The requests of the app that programs may make too, by the scope that their token needs. Fixed paths come before those with an id. */
const openEndpoints: Record<string, Endpoint[]> = {
  'case:read': [case1.list, case1.detail, case1.getProcess, privyc.list, stage.list],
  'case:write': [case1.save.update, stage.save.create, stage.save.update],
  'calendar:read': [calendar.list, calendar.search, record.list, record.getDetail],
  'calendar:write': [record.save.create, record.save.update],
  'client:read': [client.list, client.create, client.detail, clcontact.list],
  'client:write': [client.save.create, clcontact.save.create],
  'project:read': [project.list, project.create, project.detail],
  'project:write': [project.save.create],
  'finance:read': [receivables.list, receivables.getReceiverecord, finance.financeSummary],
}

const MAX_BODY_SIZE = 100_000

/** The values of a request. Unlike the app, programs often send JSON, even as a form. */
async function readInput(context: Context): Promise<Record<string, string>> {
  const body = context.req.method === 'GET' ? '' : await context.req.text()
  return body.trimStart().startsWith('{') ? readRecord(body) : readValues(context)
}

/** The access that the request's token gives. */
const needAccess = (context: Context) => accessOf(tokenOf(context)) ?? refuse('访问令牌无效或已过期，请重新领取')

async function answerProgram(context: Context, scope: string, handler: AnyHandler) {
  const data = checkTextLengths(await readInput(context))
  await waitForTurn(needAccess(context).user_id)
  // The token may have been withdrawn meanwhile.
  const access = needAccess(context)
  if (!access.scopes.includes(scope)) refuse(`访问令牌没有“${scopes[scope]}”的权限`)
  const call = { data, id: context.req.param('id') ?? '', site: siteOf(context) }
  const session = { id: 0, user_id: access.user_id }
  const answer = runInTransaction(() => toEnvelope(callHandler(context, handler, call, session)))
  return json(context, answer)
}

/** The open API: a personal access token acts with the rights of its user. */
export function openApi(): Hono {
  const app = new Hono()
  app.onError(answerError)
  const limitSize = limitBody(MAX_BODY_SIZE, refuseSize)
  // Nothing of a guest's body is kept, and an account has no more requests under way than with the app.
  app.use((context, next) => limitConcurrency(needAccess(context).user_id, () => limitSize(context, next)))
  for (const [scope, endpoints] of Object.entries(openEndpoints))
    for (const { verb, path } of endpoints) {
      const { handler } = routes.find(({ endpoint }) => endpoint.verb === verb && endpoint.path === path)!
      app.on(verb.toUpperCase(), `/${path}`, (context) => answerProgram(context, scope, handler))
    }
  return app
}
