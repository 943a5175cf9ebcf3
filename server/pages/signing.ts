import { signatureWith, signersOf } from '../approvals/signing.ts'
import { fileMarkup } from './office.ts'
import { escapeHtml, page, simplePage } from './page.ts'

/** The page for signing a file. The key in its address is enough: signers need no account. */
export function signingPage(key: string, site: string): string {
  const signing = signatureWith(key)
  if (!signing) return simplePage('无法签署', '签署链接无效，或文件已被撤回。请联系发送链接的律师。')
  const { signature, file } = signing
  const signers = signersOf(file.id)
    .map(
      ({ name, status_text }) =>
        `<div class="row"><span>${escapeHtml(name)}</span><span class="quiet">${escapeHtml(status_text)}</span></div>`,
    )
    .join('')
  const button =
    signature.status === 'SIGNING'
      ? `<form method="post" action="${escapeHtml(`${site}sign/${key}`)}"><button class="button">以“${escapeHtml(signature.name)}”的名义签署</button></form>`
      : `<p class="card">“${escapeHtml(signature.name)}”已于${escapeHtml(signature.signed_at)}签署。</p>`
  return page(`签署 ${file.file_name}`, `${fileMarkup(file, site)}<h2>签约方</h2><div class="card">${signers}</div>${button}`)
}
