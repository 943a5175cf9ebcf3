import type { Server as HttpServer } from 'node:http'
import { resolve } from 'node:path'
import { getRequestListener } from '@hono/node-server'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { Server } from 'socket.io'
import type { Plugin, PreviewServer, ViteDevServer } from 'vite'
import { seedDatabase } from './demo/index.ts'
import { isDemo } from './demo/isDemo.ts'
import { demoAccounts } from './demo/people.ts'
import { startDueTasks } from './dueTasks.ts'
import { openFiles } from './files/files.ts'
import { pictureUploads } from './files/uploads.ts'
import { refreshAllSearches } from './matters/forms/matterForms.ts'
import { fillMoneyColumn } from './matters/log/log.ts'
import { fillPayeeColumn } from './money/receivables.ts'
import { serveBuiltFiles } from './pages/builtFiles.ts'
import { simplePage } from './pages/page.ts'
import { siteRoutes } from './pages/site.ts'
import { openChannel } from './people/notices.ts'
import { openDetentionCentres } from './places/detentionCentres.ts'
import { drainBody } from './requests/bodies.ts'
import { openApi } from './requests/openApi.ts'
import { requestRoutes } from './requests/requests.ts'
import { loadStoredAnswers } from './requests/savedAnswers.ts'
import { closeDatabase, openDatabase, queryRow, run, runInTransaction } from './storage/db.ts'
import { readSetting, saveSetting } from './storage/secrets.ts'

/** The origin of the app on a phone. */
const phoneOrigin = /^(capacitor|https?):\/\/localhost$/
const allowPhones = cors({
  origin: (origin) => (phoneOrigin.test(origin) ? origin : null),
  credentials: true,
  exposeHeaders: ['authorization'],
})

/** Changes of stored data by later versions. `user_version` counts those that a database has had: each runs once. */
const upgrades = [fillPayeeColumn, refreshAllSearches, fillMoneyColumn, refreshAllSearches]
function upgradeData() {
  runInTransaction(() => {
    const { user_version } = queryRow<{ user_version: number }>('PRAGMA user_version')!
    // Nothing is written at a usual start: the server also starts on a full disk.
    if (user_version === upgrades.length) return
    for (const change of upgrades.slice(user_version)) change()
    run(`PRAGMA user_version = ${upgrades.length}`)
  })
}

/** The demonstration shows everybody its codes, and everybody knows its passwords: it never shares a folder with a firm's own data. */
function separateDemoData(data: string) {
  const kind = isDemo ? 'on' : 'off'
  const storedKind = readSetting('demo')
  if (!storedKind) saveSetting('demo', kind)
  else if (storedKind !== kind) {
    const advice = isDemo ? "a firm's own data: start with DEMO=off" : 'the demonstration: start without DEMO=off'
    console.error(`${resolve(data)} holds ${advice}, or set another DATA folder.`)
    process.exit(1)
  }
}

export function openServer(data: string) {
  openDatabase(data)
  separateDemoData(data)
  openFiles(data)
  openDetentionCentres(data)
  loadStoredAnswers()
  upgradeData()
  if (isDemo) seedDatabase()
  const app = new Hono()
    .use(drainBody, allowPhones)
    .route('/api', pictureUploads())
    .route('/api', requestRoutes())
    .route('/open-api/v1', openApi())
    .route('/', siteRoutes())
  return app.notFound((context) =>
    /^\/(open-)?api\//.test(context.req.path)
      ? context.json({ msg: '请求的地址不存在' }, 404)
      : context.html(simplePage('页面不存在', '请检查地址是否完整。'), 404),
  )
}

/** The error alone names neither the folder nor a remedy. */
function openOrAdvise(data: string) {
  try {
    return openServer(data)
  } catch (error) {
    console.error(error)
    console.error(
      `Morvane cannot open ${resolve(data)}. The folder must belong to the user who starts Morvane, and its disk needs room. If the database is damaged, put the last backup in its place.`,
    )
    process.exit(1)
  }
}

const serverPaths =
  /^\/(api|oss|viewer|test|demo|calendar)\/|^\/(files|online-office|wap|serve|privacy|outbox|activate|account-deletion|view-report|aiDoc|open-api|sign|institutions)\b/

function startMessage(address: string) {
  const people = demoAccounts.map(({ email, about }) => `  ${email.padEnd(28)}${about}`)
  return [
    '',
    `Morvane is ready: ${address}`,
    '',
    ...(isDemo
      ? ['Demonstration accounts, all with the password morvane123:', ...people, '', `Codes sent by SMS and e-mail: ${address}outbox`, '']
      : []),
  ].join('\n')
}

/** Connections of the live channel. Each is kept for 45 seconds after its phone has gone. */
const MAX_CONNECTIONS = 10_000

function attachServer(server: ViteDevServer | PreviewServer) {
  // The unit tests load this file too, without a server to attach to.
  if (!server.httpServer) return
  const listener = getRequestListener(openOrAdvise(process.env.DATA ?? 'data').fetch, { overrideGlobalObjects: false })
  server.middlewares.use((request, response, next) => (serverPaths.test(request.url ?? '') ? void listener(request, response) : next()))
  startDueTasks()
  process.on('exit', closeDatabase)
  // Ctrl+C alone would end the process without its `exit` handlers, and `systemctl stop` would count as a failure.
  for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => process.exit())
  const http = server.httpServer as HttpServer
  // An hour for each request: over a slow line a large upload takes longer than the usual five minutes.
  http.requestTimeout = 3_600_000
  // The app only listens on this channel. Both limits keep guests from filling the memory, with unfinished messages or with connections.
  const channel: Server = new Server(http, {
    cors: { origin: phoneOrigin },
    serveClient: false,
    maxHttpBufferSize: 1000,
    allowRequest: (_, decide) => decide(null, channel.engine.clientsCount < MAX_CONNECTIONS),
  })
  openChannel(channel)
  http.once('listening', () => {
    // `resolvedUrls` is set shortly after this event.
    setTimeout(() => {
      const address = server.resolvedUrls?.local[0]
      if (address && server.config.logLevel !== 'error') console.log(startMessage(address))
    })
  })
}

/** The firm's server, inside the one that serves the app: one process, one port. */
export const backend = (): Plugin => ({
  name: 'backend',
  configureServer: attachServer,
  configurePreviewServer(server) {
    server.middlewares.use(serveBuiltFiles(resolve(server.config.root, server.config.build.outDir)))
    attachServer(server)
  },
})
