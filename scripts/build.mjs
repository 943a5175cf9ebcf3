// Builds the app and the server into `dist/`, unless nothing has changed since the last build.
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'

const stamp = 'dist/server/inputs'

/** A digest of everything that goes into a build: sources, packages and settings. */
function digestInputs() {
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'))
  const digest = createHash('sha256').update(JSON.stringify(settings.sort()))
  const files = readdirSync('.').filter((name) => /^(\.env|index|package|vite)/.test(name))
  for (const entry of ['public', 'scripts', 'server', 'src'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, withFileTypes: true }),
  ))
    if (entry.isFile()) files.push(join(entry.parentPath, entry.name))
  for (const file of files.sort()) digest.update(file).update(readFileSync(file))
  return digest.digest('hex')
}

const inputs = digestInputs()
if (!existsSync(stamp) || readFileSync(stamp, 'utf8') !== inputs) {
  execFileSync(process.execPath, ['node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn'], { stdio: 'inherit' })
  // Browsers get the assets compressed. A build for phones has no use for that.
  for (const name of readdirSync('dist/app/assets'))
    writeFileSync(`dist/app/assets/${name}.gz`, gzipSync(readFileSync(`dist/app/assets/${name}`)))
  writeFileSync(stamp, inputs)
}
