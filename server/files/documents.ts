import { inflateRawSync } from 'node:zlib'
import { formatOf, pieceOf, type StoredFile } from './files.ts'

/** Limit for the unpacked text of a document, enough for a thousand pages. */
const LARGEST = 20 * 1024 * 1024
/** Longer texts are cut. The app sends the text back in its next request, so requests may be as long. */
export const LONGEST_DOCUMENT = 400_000

/** One entry of a zip archive, found through the directory at its end. The pictures beside it are not read. */
function unzipped(file: StoredFile, wanted: string): Buffer | undefined {
  // The end of the directory, with the longest possible comment behind it, lies within the last 0x10020 bytes.
  const beyond = Math.max(0, file.size - 0x10020)
  const tail = pieceOf(file, beyond, 0x10020)
  const end = tail.lastIndexOf(Buffer.from([0x50, 0x4b, 5, 6]))
  if (end < 0) return undefined
  const start = tail.readUInt32LE(end + 16)
  const directory = pieceOf(file, start, Math.min(beyond + end - start, LARGEST))
  let at = 0
  for (let entry = tail.readUInt16LE(end + 10); entry > 0; entry--) {
    const [nameLength, extra, comment] = [28, 30, 32].map((offset) => directory.readUInt16LE(at + offset)) as [number, number, number]
    if (directory.toString('utf8', at + 46, at + 46 + nameLength) === wanted) {
      const local = directory.readUInt32LE(at + 42)
      const head = pieceOf(file, local, 30)
      const packed = pieceOf(
        file,
        local + 30 + head.readUInt16LE(26) + head.readUInt16LE(28),
        Math.min(directory.readUInt32LE(at + 20), LARGEST),
      )
      return directory.readUInt16LE(at + 10) === 0 ? packed : inflateRawSync(packed, { maxOutputLength: LARGEST })
    }
    at += 46 + nameLength + extra + comment
  }
  return undefined
}

/** Older Windows programs write Chinese text in the national encoding. */
function plainText(bytes: Buffer): string {
  // `stream` leaves out a character that is cut in two at the end.
  const decoded = (encoding: string, fatal: boolean) => new TextDecoder(encoding, { fatal }).decode(bytes, { stream: true })
  try {
    return decoded('utf-8', true)
  } catch {
    return decoded('gb18030', false)
  }
}

const breaks = [
  ['</w:p>', '\n'],
  ['<w:br/>', '\n'],
  ['<w:tab/>', '\t'],
] as const
const entities: Record<string, string> = { '&lt;': '<', '&gt;': '>', '&amp;': '&', '&quot;': '"', '&apos;': "'" }

/** The text between the tags. */
function withoutMarkup(markup: string): string {
  let text = ''
  let at = 0
  while (text.length < LONGEST_DOCUMENT) {
    const tag = markup.indexOf('<', at)
    const end = markup.indexOf('>', tag)
    if (tag < 0 || end < 0) break
    text += markup.slice(at, tag)
    for (const [sign, meant] of breaks) if (markup.startsWith(sign, tag)) text += meant
    at = end + 1
  }
  return text.slice(0, LONGEST_DOCUMENT).replace(/&\w+;/g, (entity) => entities[entity] ?? entity)
}

/** The text of a document; undefined for formats that only other programs can read. */
export function textOf(file: StoredFile): string | undefined {
  if (['txt', 'md', 'csv'].includes(formatOf(file))) return plainText(pieceOf(file, 0, 4 * LONGEST_DOCUMENT)).slice(0, LONGEST_DOCUMENT)
  if (formatOf(file) !== 'docx') return undefined
  try {
    const document = unzipped(file, 'word/document.xml')
    return document && withoutMarkup(document.toString('utf8')).trim()
  } catch {
    return undefined
  }
}
