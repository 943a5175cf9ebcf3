import { createHash } from 'node:crypto'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono, type MiddlewareHandler } from 'hono'
import { compress } from 'hono/compress'
import app from '../../package.json' with { type: 'json' }
import { formatOf, type StoredFile } from '../files/files.ts'
import { escapeHtml } from './page.ts'
import script from './viewer.js?raw'

const style = `
  #document { width: calc((100% + 32px) * var(--zoom, 1)); margin: 12px -16px; overflow: hidden; contain: paint; touch-action: pan-x pan-y }
  #document > p { margin: 0 16px }
  /* Nobody signs a document before it is there, nor taps on what it then moves away. */
  #document[aria-busy=true] ~ form { visibility: hidden }
  .sheet { margin-bottom: 2%; background: #fff }
  .sheet > canvas, #document > img { display: block; width: 100% }
  .paper { width: max-content; transform-origin: 0 0; font: 10pt serif; word-break: normal }
`

const { 'pdfjs-dist': pdfjs, 'docx-preview': docxPreview, jszip } = app.dependencies
/** The versions are part of the address, so that phones may keep the files for long; the app's own too, as it changes some of them. */
const folder = `viewer/${app.version}-${pdfjs}-${docxPreview}-${jszip}/`

/** Shows a document as it would be printed, or `text` if the browser cannot do that. */
export const printedDocument = (file: StoredFile, address: string, site: string, text = '') =>
  `<style>${style}</style>
  <div id="document" aria-busy="true" data-format="${formatOf(file)}" data-size="${file.size}" data-address="${address}" data-libraries="${escapeHtml(site + folder)}">
  <p class="card">正在打开...</p><pre class="card" hidden>${escapeHtml(text)}</pre></div><script>${script}</script>`

/** A document can neither run scripts in the page that shows it nor load anything from outside. */
export const documentPolicy = [
  "default-src 'self' data: blob:",
  `script-src 'self' 'sha256-${createHash('sha256').update(script).digest('base64')}'`,
  "style-src 'unsafe-inline'",
].join('; ')

/** Phones before iOS 16.4 cannot read `static {}`, which stands in each script of `pdfjs-dist`: it becomes a static field. */
const replaceStaticBlock: MiddlewareHandler = async (context, next) => {
  await next()
  if (!context.req.path.endsWith('.mjs')) return
  const script = await context.res.text()
  context.res = new Response(script.replace(/static\{(.+?)\}(?=static |constructor\()/s, 'static _=(()=>{$1})();'), context.res)
  context.header('content-length', undefined)
}

/** The libraries that draw documents, straight from their packages. */
export const viewerFiles = () =>
  new Hono().get(
    '/viewer/:versions/:library{pdfjs-dist|docx-preview|jszip}/*',
    compress(),
    replaceStaticBlock,
    serveStatic({
      root: 'node_modules',
      rewriteRequestPath: (path) => path.split('/').slice(3).join('/'),
      onFound: (_, context) => context.header('cache-control', 'public, max-age=31536000, immutable'),
    }),
  )
