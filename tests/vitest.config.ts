import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'

// Journeys in a real browser; `servers.ts` starts what they visit.
export default defineConfig({
  test: {
    include: ['tests/*.test.ts'],
    globalSetup: ['tests/servers.ts'],
    testTimeout: 120_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 20_000 } },
    maxWorkers: Math.min(4, availableParallelism()),
  },
})
