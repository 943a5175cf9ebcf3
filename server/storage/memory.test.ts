import { expect, test } from 'vitest'
import { ExpiringCache } from './memory.ts'

test('a cache above its size limit drops old entries and keeps the latest', () => {
  const cache = new ExpiringCache<Uint8Array>(60_000, 10_000)
  const addEntry = (at: number, size: number) => cache.set(new Uint8Array(size), at)
  for (let at = 0; at < 50; at++) addEntry(at, 700)
  const remainingEntries = Array.from({ length: 50 }, (_, at) => cache.get(at)).filter(Boolean)
  expect(remainingEntries.length).toBeLessThanOrEqual(10)
  expect(cache.get(49)).toBeDefined()
  expect(cache.get(45)).toBeDefined()
})
