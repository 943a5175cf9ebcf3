import { inflateRawSync } from 'node:zlib'
import { formatOf, readBytes, type StoredFile } from './files.ts'

/** Limit for the unpacked text of a document, enough for a thousand pages. */
const MAX_UNPACKED_SIZE = 20 * 1024 * 1024
/** Longer texts are cut. The app sends the text back in its next request, so requests may be as long. */
export const MAX_DOCUMENT_LENGTH = 400_000

/** One entry of a zip archive, found through the directory at its end. The pictures beside it are not read. */
function unzipEntry(file: StoredFile, entryName: string): Buffer | undefined {
  // The end of the directory, with the longest possible comment behind it, lies within the last 0x10020 bytes.
  const tailStart = Math.max(0, file.size - 0x10020)
  const tail = readBytes(file, tailStart, 0x10020)
  const end = tail.lastIndexOf(Buffer.from([0x50, 0x4b, 5, 6]))
  if (end < 0) return undefined
  const start = tail.readUInt32LE(end + 16)
  const directory = readBytes(file, start, Math.min(tailStart + end - start, MAX_UNPACKED_SIZE))
  let at = 0
  for (let entry = tail.readUInt16LE(end + 10); entry > 0; entry--) {
    const [nameLength, extra, comment] = [28, 30, 32].map((offset) => directory.readUInt16LE(at + offset)) as [number, number, number]
    if (directory.toString('utf8', at + 46, at + 46 + nameLength) === entryName) {
      const headerStart = directory.readUInt32LE(at + 42)
      const header = readBytes(file, headerStart, 30)
      const packedBytes = readBytes(
        file,
        headerStart + 30 + header.readUInt16LE(26) + header.readUInt16LE(28),
        Math.min(directory.readUInt32LE(at + 20), MAX_UNPACKED_SIZE),
      )
      return directory.readUInt16LE(at + 10) === 0 ? packedBytes : inflateRawSync(packedBytes, { maxOutputLength: MAX_UNPACKED_SIZE })
    }
    at += 46 + nameLength + extra + comment
  }
  return undefined
}

/** The beginning of a text file, with more bytes than the text that is read of it can have. */
const textBytes = (file: StoredFile) => readBytes(file, 0, 4 * MAX_DOCUMENT_LENGTH)

/** The encoding of a text file. Windows programs often write Chinese in the national encoding, or in UTF-16 with a mark before it. */
export function encodingOf(file: StoredFile): string {
  const bytes = textBytes(file)
  const mark = bytes.toString('hex', 0, 2)
  if (mark === 'fffe') return 'utf-16le'
  if (mark === 'feff') return 'utf-16be'
  try {
    // `stream` allows for a character that is cut in two at the end.
    new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: true })
    return 'utf-8'
  } catch {
    return 'gb18030'
  }
}

const breakTags = [
  ['</w:p>', '\n'],
  ['<w:br/>', '\n'],
  ['<w:tab/>', '\t'],
] as const
const entities: Record<string, string> = { '&lt;': '<', '&gt;': '>', '&amp;': '&', '&quot;': '"', '&apos;': "'" }

/** The text that a reader sees: `<w:t>`, in formulas `<m:t>`. Other tags hold deleted words, the codes of fields, and positions. */
function stripMarkup(markup: string): string {
  let text = ''
  let at = 0
  while (text.length < MAX_DOCUMENT_LENGTH) {
    const tag = markup.indexOf('<', at)
    const end = markup.indexOf('>', tag)
    if (tag < 0 || end < 0) break
    if (markup.startsWith('</w:t>', tag) || markup.startsWith('</m:t>', tag)) text += markup.slice(at, tag)
    for (const [sign, whitespace] of breakTags) if (markup.startsWith(sign, tag)) text += whitespace
    at = end + 1
  }
  return text.slice(0, MAX_DOCUMENT_LENGTH).replace(/&\w+;/g, (entity) => entities[entity] ?? entity)
}

/** The text of a document; undefined for formats that only other programs can read. */
export function textOfDocument(file: StoredFile): string | undefined {
  if (['txt', 'md', 'csv'].includes(formatOf(file)))
    return new TextDecoder(encodingOf(file)).decode(textBytes(file), { stream: true }).slice(0, MAX_DOCUMENT_LENGTH)
  if (formatOf(file) !== 'docx') return undefined
  try {
    const document = unzipEntry(file, 'word/document.xml')
    return document && stripMarkup(document.toString('utf8')).trim()
  } catch {
    return undefined
  }
}
