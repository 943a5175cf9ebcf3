const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }
export const escapeHtml = (text: unknown) => String(text ?? '').replace(/[&<>"']/g, (sign) => entities[sign]!)

const style = `
  :root { --blue: #0a6cff; --ink: #303443; --quiet: #636980; --line: #eceef4 }
  body { max-width: 720px; margin: 0 auto; padding: 16px; background: #f7f8fa; color: var(--ink);
    font: 15px/1.7 -apple-system, BlinkMacSystemFont, "PingFang SC", "Noto Sans CJK SC", system-ui, sans-serif; word-break: break-word }
  a { color: #0a5fe0 }
  h1 { margin: 8px 0; font-size: 20px }
  h2 { margin: 20px 0 4px; font-size: 16px }
  p { margin: 6px 0 }
  .card { margin: 12px 0; padding: 12px 16px; border-radius: 8px; background: #fff }
  .card:empty { display: none }
  .quiet { color: var(--quiet); font-size: 13px }
  .row { display: flex; justify-content: space-between; gap: 12px; padding: 8px 0; font-variant-numeric: tabular-nums }
  .row + .row { border-top: 1px solid var(--line) }
  .sum { flex: none; text-align: right; white-space: nowrap }
  .sum > p { margin: 0 }
  .row > .quiet { flex: none; max-width: 60% }
  .row > .quiet + span { text-align: right }
  .button { display: block; width: 100%; box-sizing: border-box; margin-top: 12px; padding: 12px; border: 0; border-radius: 8px; background: var(--blue);
    color: #fff; font: inherit; text-align: center; text-decoration: none }
  img { display: block; max-width: 100% }
  pre { margin: 0; font: inherit; white-space: pre-wrap }
`

/**
 * A page of the firm's web site; the body is markup in which every outside text has been escaped.
 * Without `minimum-scale` a document that is wider than the screen would make the whole page smaller.
 */
export const page = (title: string, body: string, script = '') => `<!doctype html>
<html lang="zh-CN"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1, minimum-scale=1">
<title>${escapeHtml(title)}</title><style>${style}</style></head><body>${body}${script && `<script>${script}</script>`}</body></html>`

export const simplePage = (title: string, text: string) =>
  page(title, `<h1>${escapeHtml(title)}</h1><p class="card">${escapeHtml(text)}</p>`)
