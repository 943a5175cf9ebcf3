import { statfsSync } from 'node:fs'
import { stat, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { refuse } from '../refusal.ts'

/** A file received with a form, at a temporary path. */
export interface Incoming {
  name: string
  size: number
  path: string
}
export interface Form {
  texts: Record<string, string>
  file?: Incoming
}

const BROKEN = '上传的内容不完整，请重试'
export const FULL = '服务器存储空间不足，暂时无法上传文件，请联系管理员'
/** Bytes of the disk that uploads leave free for the database. */
const RESERVE = 1024 ** 3
export function isFull(folder: string): boolean {
  const { bavail, bsize } = statfsSync(folder)
  return bavail * bsize < RESERVE
}

/** All names and texts of a form together, in bytes. */
const LARGEST_TEXTS = 100_000

/** Reads a form from one boundary to the next. Only the last bytes, which may begin a boundary, are held back. */
class Arriving {
  // The first boundary has no line break before it: this one makes all look alike.
  private held: Buffer = Buffer.from('\r\n')
  private room = LARGEST_TEXTS
  constructor(private readonly parts: AsyncIterator<Uint8Array>) {}

  private async more() {
    const { done, value } = await this.parts.next()
    if (done) refuse(BROKEN)
    this.held = Buffer.concat([this.held, value])
  }

  async *until(mark: string) {
    for (;;) {
      const at = this.held.indexOf(mark)
      const end = at < 0 ? Math.max(0, this.held.length - mark.length + 1) : at
      const found = this.held.subarray(0, end)
      this.held = this.held.subarray(at < 0 ? end : at + mark.length)
      if (found.length) yield found
      if (at >= 0) return
      await this.more()
    }
  }

  async textUntil(mark: string): Promise<string> {
    const found: Buffer[] = []
    for await (const part of this.until(mark)) {
      this.room -= part.length
      if (this.room < 0) refuse('提交的内容过大')
      found.push(part)
    }
    return Buffer.concat(found).toString()
  }

  async isLast(): Promise<boolean> {
    while (this.held.length < 2) await this.more()
    return this.held.toString('latin1', 0, 2) === '--'
  }
}

/** Browsers percent-encode quotation marks and line breaks in names, but nothing else. */
const named = (what: string, head: string) =>
  new RegExp(`;\\s*${what}="([^"]*)"`, 'i').exec(head)?.[1]?.replace(/%(?:22|0A|0D)/gi, decodeURIComponent)

async function formIn(parts: AsyncIterator<Uint8Array>, boundary: string, field: string, path: string): Promise<Form> {
  const form = new Arriving(parts)
  const mark = `\r\n--${boundary}`
  const texts: Form['texts'] = {}
  let file: Incoming | undefined
  await form.textUntil(mark)
  while (!(await form.isLast())) {
    const head = await form.textUntil('\r\n\r\n')
    const [key = '', name] = [named('name', head), named('filename', head)]
    if (name === undefined) texts[key] = await form.textUntil(mark)
    else if (key === field && !file) {
      await writeFile(path, form.until(mark))
      file = { name, path, size: (await stat(path)).size }
    } else for await (const _other of form.until(mark));
  }
  return { texts, file }
}

/** Reads a form while it arrives: its texts, and the file in `field`, which is written to `path`. */
export async function receive({ headers, body }: Request, field: string, path: string, largest: number, tooLarge: string): Promise<Form> {
  if (Number(headers.get('content-length')) > largest) refuse(tooLarge)
  const [, quoted, plain] = /^multipart\/form-data;.*boundary=(?:"([^"]+)"|([^;\s]+))/i.exec(headers.get('content-type') ?? '') ?? []
  const boundary = quoted ?? plain
  if (!body || !boundary) refuse('没有收到文件')
  const parts = (async function* () {
    let size = 0
    let refusal = ''
    try {
      for await (const part of body as unknown as AsyncIterable<Uint8Array>) {
        size += part.length
        if (size > largest) refusal = tooLarge
        // Checked for every part: other uploads fill the disk at the same time.
        else if (isFull(dirname(path))) refusal = FULL
        if (!refusal) yield part
      }
    } catch {
      refuse(BROKEN)
    }
    if (refusal) refuse(refusal)
  })()
  try {
    return await formIn(parts, boundary, field, path)
  } finally {
    // The rest is read too: an answer before the end of the body would break the connection.
    while (!(await parts.next()).done);
  }
}
