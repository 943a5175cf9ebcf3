import { expect, test } from 'vitest'
import { ExpiringCache } from './memory.ts'

test('what takes much room is remembered as far as there is room, the latest always', () => {
  const memory = new ExpiringCache<Uint8Array>(60_000, 10_000)
  const keep = (at: number, size: number) => memory.set(new Uint8Array(size), at)
  for (let at = 0; at < 50; at++) keep(at, 700)
  const kept = Array.from({ length: 50 }, (_, at) => memory.get(at)).filter(Boolean)
  expect(kept.length).toBeLessThanOrEqual(10)
  expect(memory.get(49)).toBeDefined()
  expect(memory.get(45)).toBeDefined()
})
