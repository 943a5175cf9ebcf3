import { createServer } from 'node:http'
import { serveStatic } from '@hono/node-server/serve-static'
import { startServer } from './start.ts'

/** The names of assets change with their content. */
const cachingOf = (path: string) =>
  /assets/.test(path) ? 'public, max-age=31536000, immutable' : /html$/.test(path) ? 'no-cache' : 'public, max-age=86400'

const http = createServer()
startServer(
  http,
  serveStatic({
    root: 'dist/app',
    precompressed: true,
    onFound(path, context) {
      context.header('cache-control', cachingOf(path))
      // Apple asks for JSON, but the name of its file has no ending that says so.
      if (path.endsWith('apple-app-site-association')) context.header('content-type', 'application/json')
    },
  }),
)
http.listen(Number(process.env.PORT || 5173), 'localhost')
