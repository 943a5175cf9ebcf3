// Installs what package-lock.json names, unless that is what is there already.
import { execFileSync } from 'node:child_process'
import { statSync } from 'node:fs'

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Morvane needs Node 20.19 or newer; this is ${process.version}.`)
  process.exit(1)
}

const modifiedAt = (path) => statSync(new URL(path, import.meta.url), { throwIfNoEntry: false })?.mtimeMs ?? 0

// With NODE_ENV=production npm leaves out the packages for tests.
const lacksTools = process.env.NODE_ENV !== 'production' && !modifiedAt('../node_modules/vitest')
// npm writes the second file when it has installed everything.
if (lacksTools || modifiedAt('../package-lock.json') > modifiedAt('../node_modules/.package-lock.json'))
  execFileSync('npm', ['ci', '--no-audit', '--no-fund'], {
    cwd: new URL('..', import.meta.url),
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
