import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'libsql'
import { afterAll } from 'vitest'
import { md5 } from '../src/utils/digest'
import { createRequester } from './requester'
import { startServer } from './serverProcess'

// Each test file has a server and a firm of its own, so that journeys do not disturb each other.
const dataFolder = mkdtempSync(join(tmpdir(), 'morvane-'))
const server = await startServer(dataFolder)
afterAll(async () => {
  await server.kill()
  rmSync(dataFolder, { recursive: true, force: true })
})

/** The address of the built app with a fresh demonstration firm. */
export const APP_URL = server.address

/** Tells the server what to do with the next request of a path. */
export const setNextAnswer = (path: string, next: { do: 'refuse' | 'fail' | 'delay' | 'end' | 'renew'; msg?: string; ms?: number }) =>
  fetch(`${APP_URL}test/next`, { method: 'POST', body: JSON.stringify({ path, ...next }) })

/** Asks the server like the app does, on behalf of one of the demonstration's people. */
export async function requestAs(user: string) {
  const ask = createRequester((path, options) => fetch(new URL(path, APP_URL), options))
  const { token } = (await ask('post', 'user/login', { email: `${user}@example.com`, password: md5('morvane123') })).data
  return async (verb: string, path: string, data?: Record<string, string>) => (await ask(verb, path, data, { token })).data
}

/** Rows of the server's database; lists and records in them are parsed. */
export function storedRows(table: string, column: string, id: string | number) {
  const database = new Database(join(dataFolder, 'morvane.db'), { readonly: true })
  const rows = database.prepare(`SELECT * FROM ${table} WHERE ${column} = ? ORDER BY id`).all([id]) as Record<string, unknown>[]
  database.close()
  return rows.map((row) =>
    Object.fromEntries(Object.entries(row).map(([key, value]) => [key, /^[[{]/.test(String(value)) ? JSON.parse(String(value)) : value])),
  )
}
