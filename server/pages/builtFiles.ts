import { existsSync, readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'

const contentTypes = { js: 'text/javascript', css: 'text/css' }

/** Sends the scripts and styles of the built app, each compressed only once. Their names change with their content. */
export function serveBuiltFiles(folder: string) {
  const compressedFiles = new Map<string, Buffer>()
  return ({ method, url = '', headers }: IncomingMessage, response: ServerResponse, next: () => void) => {
    const [, name, type] = /^\/assets\/([\w-]+\.(js|css))$/.exec(url) ?? []
    const path = join(folder, 'assets', name ?? '')
    if (!name || method !== 'GET' || !String(headers['accept-encoding']).includes('gzip') || !existsSync(path)) return next()
    const content = compressedFiles.get(path) ?? gzipSync(readFileSync(path))
    compressedFiles.set(path, content)
    response.writeHead(200, {
      'content-type': contentTypes[type as keyof typeof contentTypes],
      'content-encoding': 'gzip',
      'content-length': content.length,
      'cache-control': 'public, max-age=31536000, immutable',
      vary: 'accept-encoding',
    })
    response.end(content)
  }
}
