// An app of test pages on the real container: nothing of Morvane but its frame.
import { type Component, createApp } from 'vue'
import App from '../../src/App.vue'
import AppIcon from '../../src/components/AppIcon.vue'
import * as container from '../../src/container'
import { mountedPages, startNavigation } from '../../src/container/stack'
import '../../src/theme.css'

const log: string[] = []
Object.assign(window, { log, container, alive: mountedPages, left: 0 })

const pages = import.meta.glob<{ default: Component }>('./*.vue')
const page = (name: string) => pages[`./${name}.vue`]!
const tab = (text: string) => ({ text, icon: 'tab-me' })

const app = createApp(App)
app.component('AppIcon', AppIcon)
await startNavigation({
  home: () => 'home',
  leave: () => log.push('left'),
  share: ({ title }) => log.push(`shared ${title}`),
  allow: ({ link_id }) => new Promise((resolve) => setTimeout(resolve, 100, link_id === 'mine')),
  routes: {
    home: { title: '首页', tab: tab('首页'), load: page('Probe') },
    list: { title: '列表', tab: tab('列表'), load: page('Probe'), pullDown: true },
    probe: { title: '探针', load: page('Probe') },
    slow: { title: '慢页', load: () => new Promise((resolve) => setTimeout(() => resolve(page('Probe')()), 300)) },
    lone: { title: '首屏', load: page('Probe'), isRoot: true },
    popup: { title: '弹层', load: page('WithPopup') },
    sheets: { title: '选择', load: page('Sheets'), ownBar: true, pullDown: true },
    rows: { title: '表单', load: page('Rows') },
    files: { title: '文件', load: page('Files') },
    web: { title: '网页', load: () => import('../../src/packageOther/webview/index.vue') },
    'packageOther/open-web/index': { title: '网页', load: () => import('../../src/packageOther/open-web/index.vue') },
  },
})
app.mount('#app')
