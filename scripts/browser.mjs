// The journeys need Chromium and a Chinese font; where we may, we install them.
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

// The shell alone, without the browser's own windows, runs the journeys in half the time.
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** The system's Chromium; `CHROMIUM` names another one. Without a path Playwright starts the browser that it has installed itself. */
export function chromiumPath() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  const folders = (process.env.PATH ?? '').split(delimiter)
  return [
    ...names.flatMap((name) => folders.map((folder) => join(folder, name))),
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    // Every Windows has Edge.
    'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
  ].find((path) => existsSync(path))
}

export function installBrowser() {
  if (chromiumPath()) return
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const run = (command) => spawnSync(command, { stdio: 'inherit', shell: true, env }).status === 0
  // Only Debian has this package, and only root may install it.
  if (process.getuid?.() === 0 && run('apt-get update -qq && apt-get install -y -qq chromium-headless-shell fonts-noto-cjk')) return
  if (run('playwright-core install chromium-headless-shell')) return
  console.error('Please install Chrome or Chromium (and a Chinese font such as fonts-noto-cjk), or name a browser in CHROMIUM.')
  process.exit(1)
}
