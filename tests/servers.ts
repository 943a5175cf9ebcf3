import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'
import { startServer } from './serverProcess'

declare module 'vitest' {
  export interface ProvidedContext {
    /** Test pages on the app's own frame, straight from the sources. */
    stage: string
  }
}

export default async function start({ provide }: TestProject) {
  const data = mkdtempSync(join(tmpdir(), 'morvane-'))
  const sources = await startServer(data, 'scripts/start.mjs', '--live')
  provide('stage', `${sources.address}tests/stage/index.html`)
  return async () => {
    await sources.kill()
    rmSync(data, { recursive: true, force: true })
  }
}
