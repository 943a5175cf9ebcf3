import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createServer } from 'vite'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  export interface ProvidedContext {
    /** Test pages on the app's own frame, straight from the sources. */
    stage: string
  }
}

export default async function start({ provide }: TestProject) {
  const data = mkdtempSync(join(tmpdir(), 'morvane-'))
  process.env.DATA = data
  const sources = await createServer({ logLevel: 'error', cacheDir: join(data, 'cache'), server: { port: 0 } })
  await sources.listen()
  provide('stage', `${sources.resolvedUrls!.local[0]}tests/stage/index.html`)
  return async () => {
    await sources.close()
    rmSync(data, { recursive: true, force: true })
  }
}
