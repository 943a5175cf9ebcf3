/// <reference types="vitest/config" />
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import Components from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin } from 'vite'
import app from './package.json' with { type: 'json' }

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

/** Loads the style sheet before the script: then the logo in `index.html` is drawn before the script runs, which takes long on a slow phone. */
const styleFirst = (): Plugin => ({
  name: 'style-first',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (html) => html.replace(/(<script type="module"[^>]*><\/script>)(\s*)(<link rel="stylesheet"[^>]*>)/, '$3$2$1'),
  },
})

export default defineConfig({
  plugins: [
    vue({ features: { optionsAPI: false } }),
    Components({ dirs: [], dts: false, resolvers: [VantResolver()] }),
    iconFont(),
    styleFirst(),
  ],
  // The dev server cannot see in the sources which controls the pages use, and would reload for each new one.
  optimizeDeps: { include: ['vant/es', 'vant/es/*/style/index'] },
  base: './',
  define: { __APP_VERSION__: JSON.stringify(app.version) },
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  // The server is built first: that removes `dist/server/inputs`, by which `npm start` would take a half-built app for a complete one.
  builder: {
    async buildApp({ build, environments }) {
      await build(environments.ssr!)
      await build(environments.client!)
    },
  },
  environments: {
    ssr: {
      build: {
        outDir: 'dist/server',
        target: 'node20',
        copyPublicDir: false,
        license: false,
        // `scans.ts` starts the thread, which lies beside it.
        rolldownOptions: { input: ['server/main.ts', 'server/files/scanThread.mjs'], output: { entryFileNames: '[name].mjs' } },
      },
    },
  },
  build: {
    outDir: 'dist/app',
    target: ['chrome92', 'safari15.4'],
    // On a phone the files lie beside the app: a list of what each page needs would only make the first one longer.
    modulePreload: false,
    // The packages inside the app may only be passed on with their licences.
    license: { fileName: 'licenses.md' },
    // The two pages on which the app starts are meant to stay in its first file. On a slow machine a report on the build would hide the address.
    rolldownOptions: { checks: { ineffectiveDynamicImport: false, bundlerTimings: false } },
  },
  // The firm's server says itself which other addresses may ask it.
  server: {
    port: Number(process.env.PORT || 5173),
    // On another port a second server would write into the same database.
    strictPort: true,
    allowedHosts: [process.env.HOST || 'localhost'],
    cors: false,
    // Nobody fetches the database, or anything else that lies beside the app.
    fs: { allow: ['index.html', 'src', 'tests/stage', 'public', 'node_modules'] },
  },
  // The controls of the kit bring their style sheets along, which only Vite can read.
  test: {
    include: ['src/**/*.test.ts', 'server/**/*.test.ts'],
    server: { deps: { inline: ['vant'] } },
    // A server with the example firm takes seconds to start on a busy machine.
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
})
