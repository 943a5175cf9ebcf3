import { statfsSync } from 'node:fs'
import { stat, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { refuse } from '../refusal.ts'

/** A file received with a form, at a temporary path. */
export interface IncomingFile {
  name: string
  size: number
  path: string
}
export interface UploadForm {
  texts: Record<string, string>
  file?: IncomingFile
}

const INCOMPLETE_UPLOAD = '上传的内容不完整，请重试'
export const DISK_FULL = '服务器存储空间不足，暂时无法上传文件，请联系管理员'
/** Bytes of the disk that uploads leave free for the database. */
const RESERVE = 1024 ** 3
export function isDiskFull(folder: string): boolean {
  const { bavail, bsize } = statfsSync(folder)
  return bavail * bsize < RESERVE
}

/** All names and texts of a form together, in bytes. */
const MAX_TEXT_BYTES = 100_000

/** Reads a form from one boundary to the next. Only the last bytes, which may begin a boundary, are held back. */
class FormReader {
  // The first boundary has no line break before it: this one makes all look alike.
  private buffer: Buffer = Buffer.from('\r\n')
  private remainingTextBytes = MAX_TEXT_BYTES
  constructor(private readonly parts: AsyncIterator<Uint8Array>) {}

  private async readMore() {
    const { done, value } = await this.parts.next()
    if (done) refuse(INCOMPLETE_UPLOAD)
    this.buffer = Buffer.concat([this.buffer, value])
  }

  async *bytesUntil(mark: string) {
    for (;;) {
      const at = this.buffer.indexOf(mark)
      const end = at < 0 ? Math.max(0, this.buffer.length - mark.length + 1) : at
      const bytes = this.buffer.subarray(0, end)
      this.buffer = this.buffer.subarray(at < 0 ? end : at + mark.length)
      if (bytes.length) yield bytes
      if (at >= 0) return
      await this.readMore()
    }
  }

  async textUntil(mark: string): Promise<string> {
    const chunks: Buffer[] = []
    for await (const part of this.bytesUntil(mark)) {
      this.remainingTextBytes -= part.length
      if (this.remainingTextBytes < 0) refuse('提交的内容过大')
      chunks.push(part)
    }
    return Buffer.concat(chunks).toString()
  }

  async isLast(): Promise<boolean> {
    while (this.buffer.length < 2) await this.readMore()
    return this.buffer.toString('latin1', 0, 2) === '--'
  }
}

/** Browsers percent-encode quotation marks and line breaks in names, but nothing else. */
const readParameter = (parameter: string, header: string) =>
  new RegExp(`;\\s*${parameter}="([^"]*)"`, 'i').exec(header)?.[1]?.replace(/%(?:22|0A|0D)/gi, decodeURIComponent)

async function readForm(parts: AsyncIterator<Uint8Array>, boundary: string, field: string, path: string): Promise<UploadForm> {
  const form = new FormReader(parts)
  const mark = `\r\n--${boundary}`
  const texts: UploadForm['texts'] = {}
  let file: IncomingFile | undefined
  await form.textUntil(mark)
  while (!(await form.isLast())) {
    const header = await form.textUntil('\r\n\r\n')
    const [key = '', name] = [readParameter('name', header), readParameter('filename', header)]
    if (name === undefined) texts[key] = await form.textUntil(mark)
    else if (key === field && !file) {
      // Like a commit, the bytes are on the disk before the upload is confirmed: the power may fail.
      await writeFile(path, form.bytesUntil(mark), { flush: true })
      file = { name, path, size: (await stat(path)).size }
    } else for await (const _other of form.bytesUntil(mark));
  }
  return { texts, file }
}

/** Reads a form while it arrives: its texts, and the file in `field`, which is written to `path`. */
export async function receiveForm(
  { headers, body }: Request,
  field: string,
  path: string,
  maxSize: number,
  tooLargeMessage: string,
): Promise<UploadForm> {
  if (Number(headers.get('content-length')) > maxSize) refuse(tooLargeMessage)
  const [, quotedBoundary, plainBoundary] =
    /^multipart\/form-data;.*boundary=(?:"([^"]+)"|([^;\s]+))/i.exec(headers.get('content-type') ?? '') ?? []
  const boundary = quotedBoundary ?? plainBoundary
  if (!body || !boundary) refuse('没有收到文件')
  const parts = (async function* () {
    let size = 0
    let refusal = ''
    try {
      for await (const part of body as unknown as AsyncIterable<Uint8Array>) {
        size += part.length
        if (size > maxSize) refusal = tooLargeMessage
        // Checked for every part: other uploads fill the disk at the same time.
        else if (isDiskFull(dirname(path))) refusal = DISK_FULL
        if (!refusal) yield part
      }
    } catch {
      refuse(INCOMPLETE_UPLOAD)
    }
    if (refusal) refuse(refusal)
  })()
  try {
    return await readForm(parts, boundary, field, path)
  } finally {
    // The rest is read too: an answer before the end of the body would break the connection.
    while (!(await parts.next()).done);
  }
}
