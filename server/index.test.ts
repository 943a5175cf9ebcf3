import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { openServer } from './index.ts'
import { closeDatabase, openDatabase } from './storage/db.ts'
import { saveSetting } from './storage/secrets.ts'

const folder = mkdtempSync(join(tmpdir(), 'morvane-firm-'))
afterEach(() => {
  closeDatabase()
  rmSync(folder, { recursive: true, force: true })
})

test('a firm’s own data do not open with the demonstration, which would show everybody their codes', () => {
  openDatabase(folder)
  saveSetting('demo', 'off')
  closeDatabase()
  const end = vi.spyOn(process, 'exit').mockImplementation(() => {
    throw new Error('ended')
  })
  const print = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  expect(() => openServer(folder)).toThrow('ended')
  expect(print.mock.calls.join()).toContain('DEMO=off')
  end.mockRestore()
  print.mockRestore()
})
