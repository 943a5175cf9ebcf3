import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { findDetentionCentres, openDetentionCentres } from './detentionCentres.ts'

const data = mkdtempSync(join(tmpdir(), 'morvane-centres-'))
vi.mock('../demo/isDemo.ts', () => ({ isDemo: false }))
afterAll(() => rmSync(data, { recursive: true, force: true }))

const centre = { name: '城北看守所', detail_address: '', contact_info: '0571-1', province_name: '浙江省', city_name: '杭州市' }

test.each([
  ['of the firm', [centre], [centre], ''],
  ['with a misspelt field', [centre, { ...centre, city_name: undefined, city: '杭州市' }], [], 'entry 2 needs a text as "city_name"'],
  ['that is no list', centre, [], 'must hold a list'],
  ['that is no JSON', undefined, [], 'JSON'],
])('a directory of detention centres %s is shown, or the operator is told what is wrong', (_, content, centres, message) => {
  const print = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  writeFileSync(join(data, 'detention-centres.json'), JSON.stringify(content) ?? '[{')
  openDetentionCentres(data)
  expect([findDetentionCentres('杭州'), print.mock.calls.join()]).toEqual([centres, expect.stringContaining(message)])
  print.mockRestore()
})
