import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll } from 'vitest'
import { md5 } from '../src/utils/digest.ts'
import { createRequester } from '../tests/requester.ts'
import { openServer } from './index.ts'
import { closeDatabase } from './storage/db.ts'

/** The server with a fresh demonstration firm, for the tests of one file. */
export function useServer() {
  const folder = mkdtempSync(join(tmpdir(), 'morvane-server-'))
  let app: ReturnType<typeof openServer>
  beforeAll(() => {
    app = openServer(folder)
  })
  afterAll(() => {
    closeDatabase()
    rmSync(folder, { recursive: true, force: true })
  })

  const server = { request: (path: string, options?: RequestInit) => app.request(path, options) }
  const ask = createRequester(server.request)
  const signIn = async (name: string): Promise<string> =>
    (await ask('post', 'user/login', { email: `${name}@example.com`, password: md5('morvane123') })).data.token
  /** The latest code sent to a number or an address. */
  async function codeFor(target: string) {
    const sent: { target: string; code: string }[] = await (await server.request('/demo/outbox')).json()
    return sent.find((it) => it.target === target)!.code
  }
  return { server, ask, signIn, codeFor }
}

/** The least CPU time of three runs, in milliseconds. Other processes do not count. */
function cpuTimeOf(work: () => void) {
  const times = [1, 2, 3].map(() => {
    const start = process.cpuUsage()
    work()
    const { user, system } = process.cpuUsage(start)
    return (user + system) / 1000
  })
  return Math.min(...times)
}
/** How many times more CPU time a text takes that is ten times as long. */
export const cpuGrowth = (read: (text: string) => void, begin: string, filler: string) => {
  const [short, long] = [5000, 50_000].map((length) => cpuTimeOf(() => read(begin + filler.repeat(length / filler.length)))) as [
    number,
    number,
  ]
  return long / Math.max(short, 3)
}
/** Signs that are frequent in documents and could make a pattern backtrack. */
export const FILLERS = [
  ' ',
  '\n',
  '\t\u3000',
  '1',
  '1,',
  '(',
  '（2026）',
  '2026年',
  '二〇二六年三月五日',
  '自2026年',
  '人民法院',
  '原告',
  '原告：甲\n',
  '甲',
  '：',
  '，',
  '联系人：甲 ',
  '执1',
]
