import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll } from 'vitest'
import { md5 } from '../src/utils/digest.ts'
import { asker } from '../tests/asker.ts'
import { closeDatabase } from './db.ts'
import { openServer } from './index.ts'

/** The server with a fresh demonstration firm, for the tests of one file. */
export function useServer() {
  const folder = mkdtempSync(join(tmpdir(), 'morvane-server-'))
  let opened: ReturnType<typeof openServer>
  beforeAll(() => {
    opened = openServer(folder)
  })
  afterAll(() => {
    closeDatabase()
    rmSync(folder, { recursive: true, force: true })
  })

  const server = { request: (path: string, options?: RequestInit) => opened.request(path, options) }
  const ask = asker(server.request)
  const signIn = async (name: string): Promise<string> =>
    (await ask('post', 'user/login', { email: `${name}@example.com`, password: md5('morvane123') })).data.token
  /** The latest code sent to a number or an address. */
  async function codeFor(target: string) {
    const sent: { target: string; code: string }[] = await (await server.request('/demo/outbox')).json()
    return sent.find((it) => it.target === target)!.code
  }
  return { server, ask, signIn, codeFor }
}
