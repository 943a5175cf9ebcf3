import { agreement } from '../../src/data/agreement.ts'
import { escaped, page } from './page.ts'

export const agreementPage = () =>
  page(
    '服务协议',
    `<h1>Morvane服务协议</h1><div class="card">${agreement
      .map(({ heading, clauses }) => {
        const texts = clauses.map(({ text, strong }) => `<p>${strong ? `<b><u>${escaped(text)}</u></b>` : escaped(text)}</p>`)
        return `<h2>${escaped(heading)}</h2>${texts.join('')}`
      })
      .join('')}</div>`,
  )
