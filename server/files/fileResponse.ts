import { createReadStream, statSync } from 'node:fs'
import { encodingOf } from './documents.ts'
import { files, formatOf, pathOf } from './files.ts'

const contentTypes: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  bmp: 'image/bmp',
  webp: 'image/webp',
  pdf: 'application/pdf',
  txt: 'text/plain',
  md: 'text/plain',
  csv: 'text/plain',
}

/** Reads the file only as fast as it is sent: large videos for several users at once would not fit into memory. */
function streamFile(path: string, part: { start: number; end: number } | undefined) {
  const parts = (async function* () {
    yield* createReadStream(path, part)
  })()
  const pull = async (stream: ReadableStreamDefaultController) => {
    const { done, value } = await parts.next()
    if (done) stream.close()
    else stream.enqueue(value)
  }
  return new ReadableStream({ pull, cancel: () => void parts.return() }, { highWaterMark: 0 })
}

/** The part of a file that a request asks for; undefined for the whole file. */
function readRange(range: string, size: number) {
  const [, start = '', end] = /^bytes=(\d+)-(\d*)$/.exec(range) ?? []
  const part = { start: Number(start), end: Math.min(Number(end || size), size - 1) }
  return start && part.start <= part.end ? part : undefined
}

/** A stored file as an answer. Scripts inside it cannot run under the server's address. */
export function fileResponse(path: string, download?: string, range = ''): Response {
  const file = files.find({ save_path: path })
  const stats = file && statSync(pathOf(file), { throwIfNoEntry: false })
  if (!stats) return new Response('文件不存在', { status: 404 })
  const type = contentTypes[formatOf(file)]
  // An apostrophe ends a part of the header: with one in the name, browsers would drop the whole name.
  const name = encodeURIComponent(`${file.file_name}.${file.ext}`).replaceAll("'", '%27')
  const part = readRange(range, stats.size)
  return new Response(streamFile(pathOf(file), part), {
    status: part ? 206 : 200,
    headers: {
      'accept-ranges': 'bytes',
      ...(part && { 'content-range': `bytes ${part.start}-${part.end}/${stats.size}` }),
      'content-length': String(part ? part.end - part.start + 1 : stats.size),
      'content-type': type === 'text/plain' ? `${type}; charset=${encodingOf(file)}` : (type ?? 'application/octet-stream'),
      'content-disposition': `${type && download === undefined ? 'inline' : 'attachment'}; filename*=UTF-8''${name}`,
      // The browser's own PDF viewer does not work in a sandbox.
      ...(formatOf(file) !== 'pdf' && { 'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox" }),
      'x-content-type-options': 'nosniff',
      'cache-control': 'private, max-age=3600',
    },
  })
}
