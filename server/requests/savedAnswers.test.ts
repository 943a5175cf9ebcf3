import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { md5 } from '../../src/utils/digest.ts'
import { createRequester } from '../../tests/requester.ts'

const folder = mkdtempSync(join(tmpdir(), 'morvane-restart-'))
afterAll(() => {
  vi.useRealTimers()
  rmSync(folder, { recursive: true, force: true })
})

/** Starts the server anew from the files in `folder`, as after a restart. */
async function startServer() {
  vi.resetModules()
  const { openServer } = await import('../index.ts')
  const server = openServer(folder)
  return createRequester((path, options) => server.request(path, options))
}

test('a request whose answer was lost in a restart is answered again hours later, and done once', async () => {
  const askBefore = await startServer()
  const signIn = (email: string) =>
    askBefore('post', 'user/login', { email, password: md5('morvane123') }, { headers: { 'x-nembro-open-nonce': 'sign-in' } })
  const { token } = (await signIn('chenli@example.com')).data
  expect(await signIn('nobody@example.com')).toMatchObject({ code: 1, data: null })
  const saveFolder = (ask: typeof askBefore, name = '证据') =>
    ask('post', 'folder', { name, linktype: '10' }, { token, headers: { 'x-nembro-open-nonce': 'lost' } })
  const answer = await saveFolder(askBefore)
  expect(answer.code).toBe(0)
  const askAfter = await startServer()
  vi.useFakeTimers({ now: Date.now() + 3 * 3_600_000, toFake: ['Date'] })
  expect(await saveFolder(askAfter)).toEqual(answer)
  expect(await saveFolder(askAfter, '更正')).toMatchObject({ code: 1, data: answer.data })
})
