// `npm test`: the checks, the unit tests, then the journeys in a real browser against the built app.
import './install.mjs'
import './build.mjs'
import { spawnSync } from 'node:child_process'
import { installBrowser } from './browser.mjs'

installBrowser()

const steps = [
  ['Style', 'biome', 'check', '--error-on-warnings'],
  ['Types', 'vue-tsc', '--noEmit'],
  ['Unit tests', 'vitest', 'run'],
  ['Journeys', 'vitest', 'run', '--config', 'tests/vitest.config.ts'],
]

for (const [title, command, ...args] of steps) {
  console.log(`\n${title}`)
  const { status } = spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  if (status !== 0) {
    console.error(`${title}: failed`)
    process.exit(1)
  }
}
