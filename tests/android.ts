import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { BrowserContext } from 'playwright-core'
import config from '../capacitor.config'
import { APP_URL } from './app'

/** What plugins answer, by "Plugin.method". A thrown error refuses the call. */
export type PluginAnswers = Record<string, (options: Record<string, string>) => unknown>

const capacitor = 'node_modules/@capacitor/android/capacitor/src/main'

const methodsIn = (source: string) =>
  [...source.matchAll(/@PluginMethod(\(returnType = PluginMethod.RETURN_NONE\))?[\s\S]*?\b(?:void|fun) (\w+)/g)].map(
    ([, hasNoAnswer, name]) => ({ name, rtype: hasNoAnswer ? undefined : 'promise' }),
  )

/** The plugins of the Android app with their methods, from the annotations that Capacitor reads too. */
function pluginHeaders() {
  const inheritedMethods = methodsIn(readFileSync(`${capacitor}/java/com/getcapacitor/Plugin.java`, 'utf8'))
  const names = config.android.includePlugins.filter((name) => name !== '@capacitor/core')
  const folders = [`${capacitor}/java/com/getcapacitor/plugin`, ...names.map((name) => `node_modules/${name}/android/src/main`)]
  const files = folders.flatMap((folder) => readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((file) => join(folder, file)))
  return files.flatMap((file) => {
    const source = /\.(java|kt)$/.test(file) ? readFileSync(file, 'utf8') : ''
    const [, name, className] = /@CapacitorPlugin(?:\(\s*name = "(\w+)"|[\s\S]*?\bclass (\w+))/.exec(source) ?? []
    return name || className ? [{ name: name ?? className, methods: [...inheritedMethods, ...methodsIn(source)] }] : []
  })
}

/** Runs in the page before the app. `callPlugin` leads to the answers. */
const shellScript = `
  window.Capacitor = { Plugins: {} }
  window.WEBVIEW_SERVER_URL = 'https://localhost'
  const listeners = {}
  const answer = (result) => androidBridge.onmessage({ data: JSON.stringify(result) })
  window.notifyListeners = (event, data) => answer({ callbackId: listeners[event], success: true, data })
  window.androidBridge = {
    async postMessage(message) {
      const { callbackId, pluginId, methodName, options } = JSON.parse(message)
      if (methodName === 'addListener') listeners[pluginId + '.' + options.eventName] = callbackId
      else answer({ callbackId, ...(await callPlugin(pluginId + '.' + methodName, options)) })
    },
  }
  ${readFileSync(`${capacitor}/assets/native-bridge.js`, 'utf8')}
  Capacitor.PluginHeaders = ${JSON.stringify(pluginHeaders())}`

async function sendRequest({ url, method, headers, data: body }: Record<string, string>) {
  const answer = await fetch(url!, { method, headers: headers as never, body })
  return { status: answer.status, headers: Object.fromEntries(answer.headers), data: await answer.text() }
}

/** Puts the app's Android shell, with Capacitor's own bridge, around the pages of a browser context at "https://localhost/". */
export async function installAndroidShell(context: BrowserContext, answers: PluginAnswers) {
  const allAnswers: PluginAnswers = { 'CapacitorHttp.request': sendRequest, ...answers }
  await context.exposeFunction('callPlugin', async (name: string, options: Record<string, string>) => {
    const answer = allAnswers[name]
    // Becomes an error of the page, by which the test fails.
    if (!answer) throw new Error(`The test has no answer for "${name}".`)
    try {
      return { success: true, data: await answer(options) }
    } catch (error) {
      return { success: false, error: { message: (error as Error).message } }
    }
  })
  // Chromium asks before a page reaches a server of this machine. Older versions neither ask nor know the permission.
  await context.grantPermissions(['local-network-access'], { origin: 'https://localhost' }).catch(() => undefined)
  await context.addInitScript(`if (location.origin === 'https://localhost') { ${shellScript} }`)
  await context.route('https://localhost/**', (route) => {
    const { pathname } = new URL(route.request().url())
    const path = join('dist/app', pathname === '/' ? 'index.html' : pathname)
    if (!path.endsWith('.js')) return route.fulfill({ path })
    // As if VITE_SERVER had named the server when the app was built.
    const body = readFileSync(path, 'utf8').replace('globalThis.location?.href', JSON.stringify(APP_URL))
    return route.fulfill({ body, contentType: 'text/javascript' })
  })
}
