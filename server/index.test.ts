import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'

test.each([
  ['a firm’s own data do not open with the demonstration, which would show everybody their codes', 'off', '', 'start with DEMO=off'],
  ['the demonstration does not open as a firm, because everybody knows its passwords', 'on', 'off', 'start without DEMO=off'],
])('%s', async (_, previousKind, DEMO, advice) => {
  vi.resetModules()
  vi.stubEnv('DEMO', DEMO)
  const { openServer } = await import('./index.ts')
  const { closeDatabase, openDatabase } = await import('./storage/db.ts')
  const { saveSetting } = await import('./storage/secrets.ts')
  const folder = mkdtempSync(join(tmpdir(), 'morvane-firm-'))
  openDatabase(folder)
  saveSetting('demo', previousKind)
  closeDatabase()
  const end = vi.spyOn(process, 'exit').mockImplementation(() => {
    throw new Error('ended')
  })
  const print = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  expect(() => openServer(folder)).toThrow('ended')
  expect(print.mock.calls.join()).toContain(advice)
  end.mockRestore()
  print.mockRestore()
  closeDatabase()
  rmSync(folder, { recursive: true, force: true })
})
