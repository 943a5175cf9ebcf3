import { inflateRawSync } from 'node:zlib'
import { contentOf, type StoredFile } from './files.ts'

const LARGEST = 20 * 1024 * 1024

/** One entry of a zip archive, found through the directory at its end. */
function unzipped(archive: Buffer, wanted: string): Buffer | undefined {
  const end = archive.lastIndexOf(Buffer.from([0x50, 0x4b, 5, 6]))
  if (end < 0) return undefined
  let at = archive.readUInt32LE(end + 16)
  for (let entry = archive.readUInt16LE(end + 10); entry > 0; entry--) {
    const [nameLength, extra, comment] = [28, 30, 32].map((offset) => archive.readUInt16LE(at + offset)) as [number, number, number]
    if (archive.toString('utf8', at + 46, at + 46 + nameLength) === wanted) {
      const local = archive.readUInt32LE(at + 42)
      const start = local + 30 + archive.readUInt16LE(local + 26) + archive.readUInt16LE(local + 28)
      const packed = archive.subarray(start, start + archive.readUInt32LE(at + 20))
      return archive.readUInt16LE(at + 10) === 0 ? packed : inflateRawSync(packed, { maxOutputLength: LARGEST })
    }
    at += 46 + nameLength + extra + comment
  }
  return undefined
}

/** Older Windows programs write Chinese text in the national encoding. */
function plainText(bytes: Buffer): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('gb18030').decode(bytes)
  }
}

const entities: Record<string, string> = { lt: '<', gt: '>', amp: '&', quot: '"', apos: "'" }

/** The words of a document; nothing for kinds that only other programs can read. */
export function textOf(file: StoredFile): string | undefined {
  if (['txt', 'md', 'csv'].includes(file.ext)) return plainText(contentOf(file))
  if (file.ext !== 'docx') return undefined
  try {
    return unzipped(contentOf(file), 'word/document.xml')
      ?.toString('utf8')
      .replace(/<w:tab\/>/g, '\t')
      .replace(/<\/w:p>|<w:br\/>/g, '\n')
      .replace(/<[^>]+>/g, '')
      .replace(/&(\w+);/g, (entity, name: string) => entities[name] ?? entity)
      .trim()
  } catch {
    return undefined
  }
}
