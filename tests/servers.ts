import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createServer, preview } from 'vite'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  export interface ProvidedContext {
    /** The built app with the firm's server. */
    app: string
    /** Test pages on the app's own frame, straight from the sources. */
    stage: string
  }
}

const folder = () => mkdtempSync(join(tmpdir(), 'morvane-'))

export default async function start({ provide }: TestProject) {
  const data = [folder(), folder()]
  const quiet = { logLevel: 'error' } as const

  process.env.DATA = data[0]
  const built = await preview({ ...quiet, preview: { port: 0, strictPort: false } })
  process.env.DATA = data[1]
  const sources = await createServer({ ...quiet, cacheDir: join(data[1]!, 'cache'), server: { port: 0 } })
  await sources.listen()

  provide('app', built.resolvedUrls!.local[0]!)
  provide('stage', `${sources.resolvedUrls!.local[0]}tests/stage/index.html`)
  return async () => {
    await Promise.all([built.close(), sources.close()])
    for (const path of data) rmSync(path, { recursive: true, force: true })
  }
}
