import { accessTo } from '../files/access.ts'
import { textOfDocument } from '../files/documents.ts'
import { files, formatOf, type StoredFile } from '../files/files.ts'
import type { User } from '../people/accounts.ts'
import { escapeHtml, page, simplePage } from './page.ts'
import { printedDocument } from './viewer.ts'

const pictures = ['jpg', 'jpeg', 'png', 'gif', 'bmp', 'webp']

/** A document as far as it can be shown. */
export function fileMarkup(file: StoredFile, site: string): string {
  const name = `${file.file_name}.${file.ext}`
  const address = escapeHtml(`${site}oss/${file.save_path}`)
  const format = formatOf(file)
  const text = textOfDocument(file)
  const content =
    format === 'pdf' || pictures.includes(format) || (format === 'docx' && text !== undefined)
      ? printedDocument(file, address, site, text)
      : text !== undefined
        ? `<pre class="card">${escapeHtml(text) || '（空白文档）'}</pre>`
        : '<p class="card">此类文件无法在线预览，请下载后打开。</p>'
  return `<h1>${escapeHtml(name)}</h1><p><a href="${address}?download" target="_top">下载文件</a></p>${content}`
}

/** Shows a document in the browser. */
export function officePage(user: User, id: string, site: string): string {
  const file = files.get(id)
  if (!file || !accessTo(file, user)) return simplePage('文件不存在', '文件已被删除，或您无权查看。')
  return page(`${file.file_name}.${file.ext}`, fileMarkup(file, site))
}
