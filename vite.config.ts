import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import app from './package.json' with { type: 'json' }
import { backend } from './server/index.ts'

/** The kit's icon font stands inside its style sheet and would hold up the first drawing: it becomes a file of its own. */
const iconFont = (): Plugin => ({
  name: 'icon-font',
  apply: 'build',
  enforce: 'pre',
  transform(code, id) {
    const font = /vant\/es\/icon\/index\.css/.test(id) && /url\(data:font\/woff2;[^,]*base64,([^)"']+)\)[^;}]*/.exec(code)
    if (!font) return
    const file = this.emitFile({ type: 'asset', name: 'icons.woff2', source: Buffer.from(font[1]!, 'base64') })
    return code.replace(font[0], `url(__VITE_ASSET__${file}__) format("woff2")`)
  },
})

/** The first page comes along with the app instead of after it. */
const firstPage = (): Plugin => ({
  name: 'first-page',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(_html, { bundle = {} }) {
      const page = Object.values(bundle).find(
        (file) => file.type === 'chunk' && file.facadeModuleId?.endsWith('/src/pages/working/index.vue'),
      )
      return page ? [{ tag: 'link', attrs: { rel: 'modulepreload', crossorigin: true, href: `./${page.fileName}` }, injectTo: 'head' }] : []
    },
  },
})

export default defineConfig({
  plugins: [vue(), iconFont(), firstPage(), backend()],
  base: './',
  define: { __APP_VERSION__: JSON.stringify(app.version) },
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  build: { target: ['chrome97', 'safari15.4'] },
  // The firm's server says itself which other addresses may ask it.
  server: { port: Number(process.env.PORT) || 5173, cors: false },
  preview: { port: Number(process.env.PORT) || 5173, cors: false },
  test: { include: ['src/**/*.test.ts', 'server/**/*.test.ts'] },
})
