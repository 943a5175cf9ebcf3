import { resolve } from 'node:path'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { seedDatabase } from './demo/index.ts'
import { isDemo } from './demo/isDemo.ts'
import { openFiles } from './files/files.ts'
import { pictureUploads } from './files/uploads.ts'
import { refreshAllSearches } from './matters/forms/matterForms.ts'
import { fillMoneyColumn } from './matters/log/log.ts'
import { fillOrgColumn, fillPayeeColumn } from './money/receivables.ts'
import { simplePage } from './pages/page.ts'
import { siteRoutes } from './pages/site.ts'
import { removeFirmLetters } from './people/letters.ts'
import { openDetentionCentres } from './places/detentionCentres.ts'
import { drainBody } from './requests/bodies.ts'
import { openApi } from './requests/openApi.ts'
import { requestRoutes } from './requests/requests.ts'
import { loadStoredAnswers } from './requests/savedAnswers.ts'
import { openDatabase, queryRow, run, runInTransaction } from './storage/db.ts'
import { readSetting, saveSetting } from './storage/secrets.ts'

/** The origin of the app on a phone. */
export const phoneOrigin = /^(capacitor|https?):\/\/localhost$/
const allowPhones = cors({
  origin: (origin) => (phoneOrigin.test(origin) ? origin : null),
  credentials: true,
  exposeHeaders: ['authorization'],
})

/** Changes of stored data by later versions. `user_version` counts those that a database has had: each runs once. */
const upgrades = [fillPayeeColumn, refreshAllSearches, fillMoneyColumn, refreshAllSearches, fillOrgColumn, removeFirmLetters]
function upgradeData() {
  runInTransaction(() => {
    const { user_version } = queryRow<{ user_version: number }>('PRAGMA user_version')!
    // Nothing is written at a usual start: the server also starts on a full disk.
    if (user_version === upgrades.length) return
    for (const change of upgrades.slice(user_version)) change()
    run(`PRAGMA user_version = ${upgrades.length}`)
  })
}

/** The demonstration shows everybody its codes, and everybody knows its passwords: it never shares a folder with a firm's own data. */
function separateDemoData(data: string) {
  const kind = isDemo ? 'on' : 'off'
  const storedKind = readSetting('demo')
  if (!storedKind) saveSetting('demo', kind)
  else if (storedKind !== kind) {
    const advice = isDemo ? "a firm's own data: start with DEMO=off" : 'the demonstration: start without DEMO=off'
    console.error(`${resolve(data)} holds ${advice}, or set another DATA folder.`)
    process.exit(1)
  }
}

export function openServer(data: string) {
  openDatabase(data)
  separateDemoData(data)
  openFiles(data)
  openDetentionCentres(data)
  loadStoredAnswers()
  upgradeData()
  if (isDemo) seedDatabase()
  return new Hono()
    .use(drainBody, allowPhones)
    .route('/api', pictureUploads())
    .route('/api', requestRoutes())
    .route('/open-api/v1', openApi())
    .route('/', siteRoutes())
    .all('*', (context) =>
      /^\/(open-)?api\//.test(context.req.path)
        ? context.json({ msg: '请求的地址不存在' }, 404)
        : context.html(simplePage('页面不存在', '请检查地址是否完整。'), 404),
    )
}
