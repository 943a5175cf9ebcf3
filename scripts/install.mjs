// Installs what package-lock.json names, unless that is what is there already.
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Morvane needs Node 20.19 or newer; this is ${process.version}.`)
  process.exit(1)
}

const mark = new URL('../node_modules/.morvane', import.meta.url)
const wanted = createHash('sha256')
  .update(readFileSync(new URL('../package-lock.json', import.meta.url)))
  .digest('hex')

function installed() {
  try {
    return readFileSync(mark, 'utf8') === wanted
  } catch {
    return false
  }
}

if (!installed()) {
  execFileSync('npm', ['ci', '--no-audit', '--no-fund'], {
    cwd: new URL('..', import.meta.url),
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  writeFileSync(mark, wanted)
}
