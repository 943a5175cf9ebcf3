import { expect, test } from 'vitest'
import { withNumericCodes } from './codes'

test('codes that arrive as texts count by their value; all else stays as it is', () => {
  const record = { status: '1', result: '-1', is_lock: 0, title: '12', linktype: '', code: '7' }
  expect(withNumericCodes(record)).toEqual({ ...record, status: 1, result: -1 })
})
