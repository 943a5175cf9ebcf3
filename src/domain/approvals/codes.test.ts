import { expect, test } from 'vitest'
import { withNumericCodes } from './codes'

test('status codes that arrive as texts become numbers, and other fields stay as they are', () => {
  const record = { status: '1', result: '-1', is_lock: 0, title: '12', linktype: '', code: '7' }
  expect(withNumericCodes(record)).toEqual({ ...record, status: 1, result: -1 })
})
