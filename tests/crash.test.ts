import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { md5 } from '../src/utils/digest.ts'
import { createRequester } from './requester.ts'

const folder = mkdtempSync(join(tmpdir(), 'morvane-crash-'))
let server: ChildProcess | undefined
afterEach(() => {
  server?.kill('SIGKILL')
  rmSync(folder, { recursive: true, force: true })
})

/** The server in a process of its own, on any free port. */
async function start() {
  // Not the command line: it refuses to start beside another preview of this project.
  const start = `import { preview } from 'vite'; await preview({ preview: { port: 0 } })`
  server = spawn(process.execPath, ['--input-type=module', '--eval', start], { env: { ...process.env, DATA: folder } })
  let output = ''
  for await (const text of server.stdout!) {
    output += text
    const address = /ready: (http:\S+)\//.exec(output)?.[1]
    if (address) return createRequester((path, options) => fetch(address + path, options))
  }
  throw new Error(output)
}

test('a killed server keeps all writes that it has confirmed, and does none of them twice', async () => {
  let ask = await start()
  const { data } = await ask('post', 'user/login', { email: 'chenli@example.com', password: md5('morvane123') })
  const session = { token: data.token }
  const answeredNames: string[] = []
  const write = async (name: string) => {
    const headers = { 'x-nembro-open-nonce': encodeURIComponent(name) }
    const { code } = await ask('post', 'folder', { name, linktype: '10', parent: '' }, { ...session, headers })
    if (code === 0) answeredNames.push(name)
  }
  const writes = Array.from({ length: 400 }, (_, n) => write(`文件夹 ${n}`).catch(() => undefined))
  while (answeredNames.length < 50) await new Promise(setImmediate)
  const serverExit = once(server!, 'exit')
  server!.kill('SIGKILL')
  await Promise.all([serverExit, ...writes])
  expect(answeredNames.length).toBeLessThan(400)

  ask = await start()
  await write(answeredNames[0]!)
  const folders: { name: string }[] = (await ask('get', 'folder', { linktype: '10' }, session)).data
  const storedNames = folders.map(({ name }) => name)
  expect(storedNames).toEqual(expect.arrayContaining(answeredNames))
  expect(storedNames.filter((name) => name === answeredNames[0])).toHaveLength(1)
})
