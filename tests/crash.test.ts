import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { md5 } from '../src/utils/digest.ts'
import { createRequester } from './requester.ts'
import { startServer } from './serverProcess.ts'

const folder = mkdtempSync(join(tmpdir(), 'morvane-crash-'))
let server: Awaited<ReturnType<typeof startServer>>
afterEach(async () => {
  await server.kill()
  rmSync(folder, { recursive: true, force: true })
})

test('a killed server keeps all writes that it has confirmed, and does none of them twice', async () => {
  server = await startServer(folder)
  const ask = createRequester((path, options) => fetch(new URL(path, server.address), options))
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
  await Promise.all([server.kill(), ...writes])
  expect(answeredNames.length).toBeLessThan(400)

  server = await startServer(folder)
  await write(answeredNames[0]!)
  const folders: { name: string }[] = (await ask('get', 'folder', { linktype: '10' }, session)).data
  const storedNames = folders.map(({ name }) => name)
  expect(storedNames).toEqual(expect.arrayContaining(answeredNames))
  expect(storedNames.filter((name) => name === answeredNames[0])).toHaveLength(1)
})
