import { agreement } from '../../src/data/agreement.ts'
import { escapeHtml, page } from './page.ts'

export const agreementPage = () =>
  page(
    '服务协议',
    `<h1>Morvane服务协议</h1><div class="card">${agreement
      .map(({ heading, clauses }) => {
        const texts = clauses.map(({ text, strong }) => `<p>${strong ? `<b><u>${escapeHtml(text)}</u></b>` : escapeHtml(text)}</p>`)
        return `<h2>${escapeHtml(heading)}</h2>${texts.join('')}`
      })
      .join('')}</div>`,
  )
