import { watchEffect } from 'vue'
import { emit, hideTabBar, modal, off, on, type Query, showTabBar } from '@/container'
import { topPage } from '@/container/stack'
import { firmToday } from '@/domain/time/clock'
import { isClientOnly, isSignedIn, openClientPortal } from '@/session'
import { initSocket } from '@/session/live'
import { MessagePush } from '@/session/push'
import { checkVersion, updateApp } from '@/session/version'
import { server_base_url } from '@/settings'
import { commit } from '@/store'
import { cookieStorage } from '@/store/cookies'

export interface LaunchOptions {
  path: string
  query: Query
  scene?: string
}

/** Pages on which `onLaunch` also finishes for a signed-out user. */
const publicPages = new Set([
  'pages/working/index',
  'pages/finance/index',
  'packageOther/card/index',
  'packageOther/tool/index',
  'packageFirm/team-card/info',
  'packageFirm/firm-card/info',
  'packageTool/file/index',
  ...['law', 'suit', 'over', 'judicial', 'notary', 'arbitration', 'house', 'auction', 'injury', 'divide', 'break'].map(
    (kind) => `packageTool/${kind}-fee/index`,
  ),
  'packageTool/day-count/index',
])

/** The answer is not used. */
const getServiceTime = () => void fetch(`${server_base_url}getTime`).catch(() => undefined)

/** False when the server did not answer. */
async function checkForUpdate(): Promise<boolean> {
  const versionCheck = await checkVersion()
  if (!versionCheck) return false
  const { ahead, isForced, msg } = versionCheck
  // However the dialog is closed, the update starts.
  if (ahead > 0 && isForced) void modal({ title: '有新的版本发布', text: msg, confirm: '立即更新', cancel: false }).then(updateApp)
  if (ahead < 0) commit('SET_VERSION_AUDIT_STATUS', true)
  return true
}

/** A new build removes the files of the running one. When a file is missing, the app reloads to use the new build. */
function watchForNewBuild() {
  const runningBuild = document.querySelector('script[type="module"]')?.getAttribute('src') ?? ''
  let isAsking = false
  addEventListener('vite:preloadError', async () => {
    if (isAsking) return
    isAsking = true
    // Files are missing without a connection, too: then `latestBuild` is the running build.
    const latestBuild = await fetch('./', { cache: 'no-store' }).then(
      (answer) => (answer.ok ? answer.text() : runningBuild),
      () => runningBuild,
    )
    if (!latestBuild.includes(runningBuild)) {
      await modal({ title: '更新提示', text: '新版本已准备好，点击确定重新启用', cancel: false })
      location.reload()
    }
    isAsking = false
  })
}

// Clients see no tabs. If an address or a notification opens a tab for a client, the client portal opens instead.
watchEffect(() => (isClientOnly() ? hideTabBar() : showTabBar()))
watchEffect(() => {
  if (topPage.value?.route.tab && isClientOnly()) openClientPortal()
})

let unfinishedLaunch: LaunchOptions | undefined

/** Goes on with a launch that the server did not answer: without it there are no live notices, and push messages open nothing. */
function finishLaunch() {
  if (unfinishedLaunch) void onLaunch(unfinishedLaunch)
}
addEventListener('online', finishLaunch)

export async function onLaunch(options: LaunchOptions) {
  const { path, query, scene = '' } = options
  unfinishedLaunch = undefined
  if (query.reg_from) commit('SET_REG_FROM', query.reg_from)
  if (!(await checkForUpdate())) {
    unfinishedLaunch = options
    return
  }
  cookieStorage.set('client_type', 'app')
  void MessagePush()
  getServiceTime()
  watchForNewBuild()
  const isInvited = query.canEnter === '1' || scene.split('&')[1] === '1'
  if (!isSignedIn() && !isInvited && !publicPages.has(path)) return
  void initSocket()
  if (isClientOnly() && path === 'packageOther/login/index') openClientPortal()
}

/** The day on which the app last came to the foreground. */
let lastDay = firmToday()

/** Runs each time the app comes to the foreground. */
export function onAppShow() {
  finishLaunch()
  getServiceTime()
  const today = firmToday()
  if (today !== lastDay) emit('scheduleChanged')
  lastDay = today
  off('initSocketEvent')
  on('initSocketEvent', () => {
    console.log('监听到页面事件：initSocketEvent')
    void initSocket()
  })
}
