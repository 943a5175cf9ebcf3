import type { Server as HttpServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { resolve } from 'node:path'
import { getRequestListener } from '@hono/node-server'
import { Hono, type MiddlewareHandler } from 'hono'
import { Server } from 'socket.io'
import { isDemo } from './demo/isDemo.ts'
import { demoAccounts } from './demo/people.ts'
import { startDueTasks } from './dueTasks.ts'
import { openServer, phoneOrigin } from './index.ts'
import { openChannel } from './people/notices.ts'
import { closeDatabase } from './storage/db.ts'

/** The error alone names neither the folder nor a remedy. */
function openOrAdvise(data: string) {
  try {
    return openServer(data)
  } catch (error) {
    console.error(error)
    console.error(
      `Morvane cannot open ${resolve(data)}. The folder must belong to the user who starts Morvane, and its disk needs room. If the database is damaged, replace the whole folder with the last backup.`,
    )
    process.exit(1)
  }
}

/** A web site can lead its own name to this machine, and its scripts would then read what the server shows without signing in. */
const refuseForeignHosts: MiddlewareHandler = async (context, next) => {
  const { hostname } = new URL(context.req.url)
  // Of addresses in numbers only this machine's own count: another one could be a stranger's, and links in letters would lead there.
  if (hostname === process.env.HOST || /(^|\.)localhost$|^\[::1\]$|^127\.[\d.]+$/.test(hostname)) return next()
  return context.text(`Morvane answers as ${hostname} only if it is started with HOST=${hostname}.`, 403)
}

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

/** Starts the firm's server on `http`; `sendApp` sends the files of the app. */
export function startServer(http: HttpServer, sendApp: MiddlewareHandler) {
  const app = new Hono()
    .use(refuseForeignHosts)
    .get('*', sendApp)
    .route('/', openOrAdvise(process.env.DATA ?? 'data'))
  http.on('request', getRequestListener(app.fetch, { overrideGlobalObjects: false }))
  const stopDueTasks = startDueTasks()
  process.on('exit', closeDatabase)
  // Ctrl+C alone would end the process without its `exit` handlers, and `systemctl stop` would count as a failure.
  const signals = ['SIGINT', 'SIGTERM']
  const endProcess = () => process.exit()
  for (const signal of signals) process.once(signal, endProcess)
  // `npm run dev` closes `http` when a file of the server has changed: the former code must not go on beside the new.
  http.once('close', () => {
    stopDueTasks()
    closeDatabase()
    process.off('exit', closeDatabase)
    for (const signal of signals) process.off(signal, endProcess)
  })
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
  http.once('listening', () => console.log(startMessage(`http://localhost:${(http.address() as AddressInfo).port}/`)))
}
