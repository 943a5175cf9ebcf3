// `npm run bench`: how fast the app is, beside a bare Vue page measured in the same run. A report, not a test.
import './install.mjs'
import './build.mjs'
import { createHash } from 'node:crypto'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { gzipSync } from 'node:zlib'
import { chromiumPath, installBrowser } from './browser.mjs'

installBrowser()
const { build, preview, runnerImport } = await import('vite')
const { chromium } = await import('playwright-core')
const { default: Database } = await import('libsql')

const work = mkdtempSync(join(tmpdir(), 'morvane-bench-'))
const data = join(work, 'data')
process.env.DEMO_CASES = '50000'

const bare = join(work, 'bare')
const root = fileURLToPath(new URL('..', import.meta.url))
const stage = join(work, 'stage')
const quiet = { logLevel: 'error' }

async function serveBuilt(outDir) {
  const server = await preview({ ...quiet, configFile: false, root, build: { outDir }, preview: { port: 0 } })
  return { server, address: server.resolvedUrls.local[0] }
}

writeFileSync(join(work, 'index.html'), '<!doctype html><div id="app"></div><script type="module" src="./main.js"></script>')
writeFileSync(join(work, 'main.js'), "import { createApp, h } from 'vue'\ncreateApp({ render: () => h('p', 'Morvane') }).mount('#app')\n")
await build({
  ...quiet,
  configFile: false,
  root: work,
  resolve: { alias: { vue: join(root, 'node_modules/vue/dist/vue.runtime.esm-bundler.js') } },
  define: { __VUE_OPTIONS_API__: 'false', __VUE_PROD_DEVTOOLS__: 'false', __VUE_PROD_HYDRATION_MISMATCH_DETAILS__: 'false' },
  build: { outDir: bare },
})
await build({ ...quiet, build: { outDir: stage, emptyOutDir: true, rollupOptions: { input: join(root, 'tests/stage/index.html') } } })

const importSource = async (path) => (await runnerImport(path, { configFile: false, root })).module
const { startServer } = await importSource('/tests/serverProcess.ts')
const app = await startServer(data)
const bareSite = await serveBuilt(bare)
const stageSite = await serveBuilt(stage)

const browser = await chromium.launch({ executablePath: chromiumPath(), args: ['--enable-precise-memory-info', '--js-flags=--expose-gc'] })
const phone = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, locale: 'zh-CN' }
const median = (numbers) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]

async function slowDown(page, slowness) {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
  return devtools
}

/** How long it takes until anything is on the screen or, with a selector, until that element is. */
async function measureFirstPaint(address, selector, slowness) {
  const moment = selector ? 'drawn' : 'first-contentful-paint'
  const context = await browser.newContext(phone)
  const page = await context.newPage()
  await slowDown(page, slowness)
  await page.addInitScript((selector) => {
    // A frame in which the element stands is drawn before the next task.
    const look = () => (document.querySelector(selector) ? setTimeout(() => performance.mark('drawn')) : requestAnimationFrame(look))
    if (selector) look()
  }, selector)
  await page.goto(address)
  await page.waitForFunction((moment) => performance.getEntriesByName(moment).length, moment)
  const time = await page.evaluate((moment) => performance.getEntriesByName(moment)[0].startTime, moment)
  await context.close()
  return time
}

/** The app and the bare page by turns. What else the machine does slows both, so the ratio of each turn counts, not that of their medians. */
async function compareWithBarePage(ours, bare, slowness = 1) {
  const times = []
  const ratios = []
  for (let turn = 0; turn < 51; turn++) {
    const time = await measureFirstPaint(app.address, ours, slowness)
    times.push(time)
    ratios.push(time / (await measureFirstPaint(bareSite.address, bare, slowness)))
  }
  return { time: median(times), ratio: median(ratios) }
}

async function firstLoad(address) {
  const context = await browser.newContext(phone)
  const page = await context.newPage()
  const sizes = []
  page.on('response', async (response) => {
    if (/\.(js|css)$/.test(new URL(response.url()).pathname)) sizes.push(gzipSync(await response.body()).length)
  })
  await page.goto(address, { waitUntil: 'networkidle' })
  await context.close()
  return sizes.reduce((sum, size) => sum + size, 0) / 1024
}

async function measureOnStage(measure, slowness = 1) {
  const context = await browser.newContext(phone)
  const page = await context.newPage()
  await page.goto(`${stageSite.address}tests/stage/index.html`)
  await page.locator('.typed').waitFor()
  const result = await measure(page, await slowDown(page, slowness))
  await context.close()
  return result
}

const openPage = (slowness) =>
  measureOnStage(async (page) => {
    const times = []
    for (let n = 0; n < 5; n++) {
      times.push(
        await page.evaluate(async (n) => {
          const start = performance.now()
          await window.container.navigateTo('probe', { n, rows: 30 })
          await window.container.waitForDrawing()
          return performance.now() - start
        }, n),
      )
    }
    return median(times)
  }, slowness)

const longestFrame = () =>
  measureOnStage((page) =>
    page.evaluate(async () => {
      await window.container.navigateTo('probe', { rows: 1000 })
      await new Promise((resolve) => setTimeout(resolve, 500))
      let longest = 0
      let last = performance.now()
      for (let top = 0; top < 60000; top += 400) {
        window.container.scrollTo(top)
        const now = await new Promise(requestAnimationFrame)
        if (top) longest = Math.max(longest, now - last)
        last = now
      }
      return longest
    }),
  )

const stackedPages = () =>
  measureOnStage(async (page, devtools) => {
    const readUsedMemory = async () => {
      await devtools.send('HeapProfiler.collectGarbage')
      return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1024 / 1024
    }
    await page.evaluate(() => window.container.navigateTo('probe', { rows: 30 }))
    await page.evaluate(() => window.container.navigateBack())
    const before = await readUsedMemory()
    for (let n = 0; n < 10; n++) await page.evaluate((n) => window.container.navigateTo('probe', { n, rows: 30 }), n)
    const full = await readUsedMemory()
    for (let n = 0; n < 10; n++) await page.evaluate(() => window.container.navigateBack())
    await page.waitForTimeout(500)
    return { each: (full - before) / 10, left: (await readUsedMemory()) - before }
  })

const month = new Date().toISOString().slice(0, 7)
const caseFilter = (more) => ({ sdata: JSON.stringify({ filter_id: '3', ...more }) })
/** Requests that search many records, sent by a user who sees the whole firm. */
const serverRequests = {
  'own counts': ['analytics/personal'],
  'case figures': ['analytics/v3/case/top'],
  money: ['analytics/workbench/financeSummary', { type: '2' }],
  'receivables that are open': ['receivables', { receivable_status: '1,2' }],
  'receivables, the latest receipt first': ['receivables', { orderBy: 'recent_date' }],
  'what came in for some matters': ['receiverecord', { record_status: '2', link_keyword: '科技' }],
  'income and expenses': ['fundflow', {}],
  hearings: ['analytics/workbench/caseSummary', { type: '2' }],
  preservations: ['property', { isTeam: '1', pageSize: '1000' }],
  'a month of the firm': ['calendar', { start_time: `${month}-01`, end_time: `${month}-28`, is_team: 'true' }],
  'own cases': ['lawcases/list', caseFilter({ filter_id: '1' })],
  'cases with a word and filters': ['lawcases/list', caseFilter({ keyword: '科技', type: '1', g_status: '1' })],
  'cases by a field': ['lawcases/list', caseFilter({ anyou: '离婚' })],
  'the last cases of all': ['lawcases/list', { ...caseFilter(), page: '2500' }],
  'similar names': ['lawcasesRepeat', { keyword: '科技' }],
  filings: ['firmcase', { sdata: '{"keyword":"科技"}' }],
  'requests that wait': ['firmapply', { firm_approval: '1', status: '1' }],
  'the log of all cases': ['team/log', { linktype: '1' }],
}

/** The three slowest requests, by turns with one search through the names of all cases. The fastest runs count: other work only adds time. */
async function slowestRequests() {
  const database = new Database(join(data, 'morvane.db'), { readonly: true })
  // The cache of the server: with another size, a search takes up to half as long, depending on the machine.
  database.exec('PRAGMA cache_size = -65536')
  const search = database.prepare("SELECT count(*) FROM cases WHERE case_name LIKE '%科技%'")
  const { createRequester } = await importSource('/tests/requester.ts')
  let duration
  const ask = createRequester(async (path, options) => {
    const start = performance.now()
    const response = await fetch(new URL(path, app.address), options)
    duration = performance.now() - start
    return response
  })
  const login = { email: 'chenli@example.com', password: createHash('md5').update('morvane123').digest('hex') }
  const { token } = (await ask('post', 'user/login', login)).data
  const results = []
  for (const [what, [path, data]] of Object.entries(serverRequests)) {
    const times = []
    // Measured anew for each request: the processor may be slower by now.
    const searchTimes = []
    for (let run = 0; run < 15; run++) {
      const { code, msg } = await ask('get', path, data, { token })
      times.push(duration)
      if (code) throw new Error(`${path}: ${msg}`)
      const start = performance.now()
      search.all([])
      searchTimes.push(performance.now() - start)
    }
    const time = Math.min(...times)
    results.push({ what, time, ratio: time / Math.min(...searchTimes) })
  }
  database.close()
  return results.sort((a, b) => b.ratio - a.ratio).slice(0, 3)
}

const rows = []
const report = (what, result, goal, met) => rows.push({ what, result, goal, met: met ? 'yes' : 'NO' })

const kilobytes = await firstLoad(app.address)
report('first load, scripts and styles (gzip)', `${kilobytes.toFixed(0)} KB`, '130 KB', kilobytes <= 130)

/** A first start opens the login page. */
const login = '.page:not(.page-enter-active) input[placeholder="请输入邮箱"]'
for (const [what, goal, { time, ratio }] of [
  ['something of ours on screen', 1.5, await compareWithBarePage()],
  ['the first page itself', 3, await compareWithBarePage(login, 'p')],
  ['the same, processor slowed 6 times', 3, await compareWithBarePage(login, 'p', 6)],
]) {
  report(what, `${time.toFixed(0)} ms, ${ratio.toFixed(2)} × bare page`, `${goal} × bare page`, ratio <= goal)
}

const open = await openPage(1)
const slow = await openPage(6)
report('opening a page with 30 rows', `${open.toFixed(0)} ms`, '100 ms', open <= 100)
report('the same, processor slowed 6 times', `${slow.toFixed(0)} ms`, '500 ms', slow <= 500)

const frame = await longestFrame()
report('longest frame, scrolling 1,000 rows', `${frame.toFixed(0)} ms`, '50 ms', frame <= 50)

const { each, left } = await stackedPages()
report(
  'one of ten stacked pages',
  `${each.toFixed(2)} MB, ${left.toFixed(2)} MB left after going back`,
  '1 MB, freed',
  each <= 1 && left < 1,
)

for (const { what, time, ratio } of await slowestRequests())
  report(
    `slow over 50,000 stored matters: ${what}`,
    `${time.toFixed(0)} ms, ${ratio.toFixed(2)} × one search`,
    '3 × one search',
    ratio <= 3,
  )

console.table(rows)
await browser.close()
await Promise.all([app.kill(), bareSite.server.close(), stageSite.server.close()])
rmSync(work, { recursive: true, force: true })
process.exit()
