import { Worker } from 'node:worker_threads'
import { refuse } from '../refusal.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { LONGEST_DOCUMENT } from './documents.ts'
import { formatOf, place, type StoredFile } from './files.ts'

const MEGABYTE = 1024 * 1024
const LARGEST = 50 * MEGABYTE
const TOO_LARGE = '文件过大，无法识别，请压缩或拆分后再试'

/** Threads at a time, and the memory for each. */
const THREADS = 2
const MEMORY = 512 * MEGABYTE
/** The exit code of a thread that would need more. */
const FULL = 3
/** Milliseconds for the turn of a file and for its reading. The app waits a minute for both. */
const PATIENCE = 25_000
const LONGEST = 30_000

/** Whether the text of a file takes a thread to read: pictures and PDF files. */
export const isScan = (file: StoredFile) => ['jpg', 'jpeg', 'png', 'bmp', 'webp', 'pdf'].includes(formatOf(file))

/** The accounts whose files are being read, each one file at a time. */
const reading = new Set<number>()
const waiting = new Set<{ user: number; begin: () => void }>()
function beginNext() {
  for (const next of waiting) {
    if (reading.size === THREADS) return
    if (reading.has(next.user)) continue
    waiting.delete(next)
    reading.add(next.user)
    next.begin()
  }
}
const turnOf = (user: number) =>
  new Promise<boolean>((resolve) => {
    const next = { user, begin: () => resolve(true) }
    waiting.add(next)
    beginNext()
    setTimeout(() => {
      waiting.delete(next)
      resolve(false)
    }, PATIENCE).unref()
  })

/** Texts that were read within the last hour: the form and the assistant ask for the same file. */
const known = new ExpiringCache<Buffer>(3_600_000, 50 * MEGABYTE)

/** Reads a file in a thread of its own, which ends with it and gives its memory back. */
async function read(file: StoredFile): Promise<string> {
  const thread = new Worker(new URL('./scanThread.mjs', import.meta.url), {
    workerData: { path: place(file), longest: LONGEST_DOCUMENT, memory: MEMORY, FULL },
  })
  const pages: string[] = []
  let failure: unknown
  thread.on('message', (text) => pages.push(text))
  thread.on('error', (error) => {
    failure = error
  })
  let isLate = false
  const limit = setTimeout(() => {
    isLate = true
    void thread.terminate()
  }, LONGEST)
  const code = await new Promise((resolve) => thread.on('exit', resolve))
  clearTimeout(limit)
  // A thread that has started sends an empty page first. Later failures are those of damaged and locked files, which have no text.
  if (failure && !pages.length) throw failure
  const text = pages.join('\n').trim()
  // The pages read until then are better than none.
  if (!text && (isLate || code === FULL)) refuse(TOO_LARGE)
  known.set(Buffer.from(text), file.save_path)
  return text
}

/** The text of a picture or a PDF file. */
export async function textOfScan(file: StoredFile, user: number): Promise<string> {
  const former = known.get(file.save_path)
  if (former) return former.toString()
  if (file.size > LARGEST) refuse(TOO_LARGE)
  if (!(await turnOf(user))) refuse('正在识别的文件较多，请稍后再试')
  try {
    // Meanwhile the same file may have been read.
    return known.get(file.save_path)?.toString() ?? (await read(file))
  } finally {
    reading.delete(user)
    beginNext()
  }
}
