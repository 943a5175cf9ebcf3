import { existsSync } from 'node:fs'
import { Worker } from 'node:worker_threads'
import { refuse } from '../refusal.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { MAX_DOCUMENT_LENGTH } from './documents.ts'
import { formatOf, pathOf, type StoredFile } from './files.ts'

const MEGABYTE = 1024 * 1024
const MAX_SCAN_SIZE = 50 * MEGABYTE
const TOO_LARGE = '文件过大，无法识别，请压缩或拆分后再试'

/** Threads at a time, and the memory for each. */
const MAX_THREADS = 2
const THREAD_MEMORY = 512 * MEGABYTE
/** The exit code of a thread that would need more. */
const OUT_OF_MEMORY = 3
/** Milliseconds for the turn of a file and for its reading. The app waits a minute for both. */
const MAX_WAIT = 25_000
const MAX_READING_TIME = 30_000

/** Whether the text of a file takes a thread to read: pictures and PDF files. */
export const isScan = (file: StoredFile) => ['jpg', 'jpeg', 'png', 'bmp', 'webp', 'pdf'].includes(formatOf(file))

/** The accounts whose files are being read, each one file at a time. */
const activeUserIds = new Set<number>()
const queue = new Set<{ user: number; begin: () => void }>()
function startNext() {
  for (const entry of queue) {
    if (activeUserIds.size === MAX_THREADS) return
    if (activeUserIds.has(entry.user)) continue
    queue.delete(entry)
    activeUserIds.add(entry.user)
    entry.begin()
  }
}
/** Puts the other files of an account behind those of everybody else: two accounts with many files would keep both threads. */
function moveToEnd(user: number) {
  for (const entry of [...queue].filter((it) => it.user === user)) {
    queue.delete(entry)
    queue.add(entry)
  }
}
const waitForTurn = (user: number) =>
  new Promise<boolean>((resolve) => {
    const entry = { user, begin: () => resolve(true) }
    queue.add(entry)
    startNext()
    setTimeout(() => {
      queue.delete(entry)
      resolve(false)
    }, MAX_WAIT).unref()
  })

/** Texts that were read within the last hour: the form and the assistant ask for the same file. */
const recentTexts = new ExpiringCache<Buffer>(3_600_000, 50 * MEGABYTE)

/** Reads a file in a thread of its own, which ends with it and gives its memory back. */
async function readScan(file: StoredFile): Promise<string> {
  const thread = new Worker(new URL('./scanThread.mjs', import.meta.url), {
    workerData: { path: pathOf(file), maxLength: MAX_DOCUMENT_LENGTH, memory: THREAD_MEMORY, OUT_OF_MEMORY },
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
  }, MAX_READING_TIME)
  const code = await new Promise((resolve) => thread.on('exit', resolve))
  clearTimeout(limit)
  // The file was deleted while it waited for its turn.
  if ((failure as NodeJS.ErrnoException | undefined)?.code === 'ENOENT' && !existsSync(pathOf(file))) refuse('文件不存在或无权限操作')
  // A thread that has started sends an empty page first. Later failures are those of damaged and locked files, which have no text.
  if (failure && !pages.length) throw failure
  const text = pages.join('\n').trim()
  // The pages read until then are better than none.
  if (!text && (isLate || code === OUT_OF_MEMORY)) refuse(TOO_LARGE)
  recentTexts.set(Buffer.from(text), file.save_path)
  return text
}

/** The text of a picture or a PDF file. */
export async function textOfScan(file: StoredFile, user: number): Promise<string> {
  const recentText = recentTexts.get(file.save_path)
  if (recentText) return recentText.toString()
  if (file.size > MAX_SCAN_SIZE) refuse(TOO_LARGE)
  if (!(await waitForTurn(user))) refuse('正在识别的文件较多，请稍后再试')
  try {
    // Meanwhile the same file may have been read.
    return recentTexts.get(file.save_path)?.toString() ?? (await readScan(file))
  } finally {
    activeUserIds.delete(user)
    moveToEnd(user)
    startNext()
  }
}
