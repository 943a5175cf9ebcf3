// Vite's development server with the firm's server inside: one process, one port.
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import { createServer, runnerImport } from 'vite'

/** The firm's server, in front of Vite's: what it does not know is a file of the app. */
const backend = {
  name: 'backend',
  async configureServer({ config, httpServer, middlewares }) {
    const { module, dependencies } = await runnerImport('/server/start.ts', { resolve: { alias: config.resolve.alias } })
    // Vite starts anew when one of these files changes.
    config.configFileDependencies.push(...dependencies)
    httpServer.removeAllListeners('request')
    module.startServer(httpServer, async (context, next) => {
      await next()
      if (context.res.status !== 404) return
      middlewares(context.env.incoming, context.env.outgoing)
      context.res = RESPONSE_ALREADY_SENT
    })
  },
}

const server = await createServer({ plugins: [backend], appType: 'mpa' })
await server.listen()
