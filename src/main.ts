import { createApp } from 'vue'
import App from './App.vue'
import { loadMatterPermissions } from './api'
import AppIcon from './components/AppIcon.vue'
import { navigateTo, pressBack, readAddress } from './container'
import { startNavigation, topPage } from './container/stack'
import { onAppShow, onLaunch } from './launch'
import { leaveApp, onBackKey, onForeground } from './phone/app'
import { home, routes } from './routes'
import { clientPortal, isClientOnly, isSignedIn } from './session'
import { returnToCurrentSpace } from './session/organisation'
import { forgetLastRun } from './store/sessionData'
import './theme.css'

const app = createApp(App)
app.component('AppIcon', AppIcon)

forgetLastRun()
returnToCurrentSpace()

const { query } = readAddress(location.hash)
void startNavigation({
  routes,
  home: () => (isClientOnly() ? clientPortal : home),
  allow: loadMatterPermissions,
  leave: leaveApp,
  share: async ({ title, path, imageUrl = '' }) => (await import('./phone/apps/share')).onShareApp(title, path, imageUrl),
}).then(async () => {
  const { path } = topPage.value!
  // A signed-out user starts on the login guide. It opens before `mount`, so that the workbench below is not shown first.
  if (path === home && !isSignedIn()) await navigateTo('packageOther/login-guide/index')
  app.mount('#app')
  onBackKey(pressBack)
  // The first requests wait until the page is drawn: signing them takes a while.
  requestAnimationFrame(() =>
    setTimeout(() => {
      void onLaunch({ path, query, scene: query.scene })
      onAppShow()
      onForeground(onAppShow)
    }),
  )
})
