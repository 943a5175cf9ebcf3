import { readdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { expect, test, vi } from 'vitest'
import { useServer } from '../testing.ts'
import { files, storeFile, temporaryPath } from './files.ts'
import { receiveForm } from './incoming.ts'

const disk = vi.hoisted(() => ({ bavail: 2 ** 40, bsize: 1 }))
vi.mock('node:fs', async (original) => ({ ...(await original<object>()), statfsSync: () => disk }))

const { server, ask, signIn } = useServer()
const incomingFiles = () => readdirSync(dirname(temporaryPath()))

const part = (head: string, content: string) => `--line\r\nContent-Disposition: form-data; ${head}\r\n\r\n${content}\r\n`
const content = '合同\r\n--lin\r\n-\r\n--\r\n'
const form = `${part('name="type"', '1')}${part('name="other"; filename="a"', 'x')}${part('name="file"; filename="a%22长.txt"', content)}${part('name="file_type"', 'document')}--line--`

/** A request whose body comes in pieces of this size and, where `breaks`, is broken off before its end. */
function uploadRequest(length: number, breaks = false, headers = {}) {
  const bytes = Buffer.from(form)
  let at = 0
  const body = new ReadableStream({
    pull(stream) {
      if (at >= bytes.length - (breaks ? 20 : 0)) return breaks ? stream.error(new Error('gone')) : stream.close()
      stream.enqueue(new Uint8Array(bytes.subarray(at, at + length)))
      at += length
    },
  })
  return {
    method: 'POST',
    body,
    duplex: 'half',
    headers: { 'content-type': 'multipart/form-data; boundary=line', ...headers },
  } as RequestInit
}

test.each([1, 7, 64, 10_000])('a form that comes in pieces of %i bytes is read whole', async (length) => {
  const path = temporaryPath()
  const { texts, file } = await receiveForm(new Request('http://a/', uploadRequest(length)), 'file', path, 1000, '')
  expect(texts).toEqual({ type: '1', file_type: 'document' })
  expect(file).toMatchObject({ name: 'a"长.txt', size: Buffer.byteLength(content) })
  expect(readFileSync(path, 'utf8')).toBe(content)
  await expect(receiveForm(new Request('http://a/', uploadRequest(length)), 'file', path, 100, '过大')).rejects.toThrow('过大')
})

test('an upload leaves no temporary file, whether it is stored, refused or interrupted', async () => {
  const incomingBefore = incomingFiles().length
  const countFiles = () => files.all().length
  const filesBefore = countFiles()
  const authorization = `Bearer ${await signIn('chenli')}`
  const upload = async (breaks: boolean, headers = { authorization }) =>
    (await server.request('/files', uploadRequest(50, breaks, headers))).json()
  expect(await upload(false, { authorization: 'Bearer x' })).toMatchObject({ code: 1, msg: '登录已失效，请重新登录' })
  expect(await upload(true)).toMatchObject({ code: 1, msg: '上传的内容不完整，请重试' })
  expect(await upload(false, { authorization: `Bearer ${await signIn('client')}` })).toMatchObject({ code: 1 })
  Object.assign(disk, { bavail: 2 ** 29 })
  expect(await upload(false)).toMatchObject({ code: 1, msg: '服务器存储空间不足，暂时无法上传文件，请联系管理员' })
  Object.assign(disk, { bavail: 2 ** 40 })
  expect([incomingFiles().length, countFiles()]).toEqual([incomingBefore, filesBefore])
  expect(await upload(false)).toMatchObject({ code: 0, data: { file_name: 'a"长', ext: 'txt' } })
  expect([incomingFiles().length, countFiles()]).toEqual([incomingBefore, filesBefore + 1])
})

test('an uploaded file keeps its name and type, and is stored once if the upload is repeated', async () => {
  const headers = { authorization: `Bearer ${await signIn('chenli')}`, 'x-nembro-open-nonce': 'lost' }
  const body = new FormData()
  body.append('file_type', 'document')
  body.append('file', new File(['x'], "Client's.JPG"))
  const send = async () => (await server.request('/files', { method: 'POST', body, headers })).json()
  const { data } = await send()
  expect(data).toMatchObject({ file_name: "Client's", ext: 'JPG' })
  expect((await send()).data).toEqual(data)
  const { headers: sentHeaders } = await server.request(`/oss/${data.file_path}`)
  expect(sentHeaders.get('content-type')).toBe('image/jpeg')
  expect(sentHeaders.get('content-disposition')).toBe("inline; filename*=UTF-8''Client%27s.JPG")
})

test.each([
  ['bytes=1-2', 206, '12', 'bytes 1-2/5'],
  ['bytes=3-9', 206, '34', 'bytes 3-4/5'],
  ['bytes=3-', 206, '34', 'bytes 3-4/5'],
  ['bytes=5-', 200, '01234', null],
  ['', 200, '01234', null],
])('a viewer that asks for "%s" of a file gets that part', async (range, status, text, place) => {
  const { save_path } =
    files.find({ save_path: 'document/a.txt' }) ?? storeFile({ save_path: 'document/a.txt', ext: 'txt' }, Buffer.from('01234'))
  const answer = await server.request(`/oss/${save_path}`, { headers: { range } })
  expect([answer.status, await answer.text(), answer.headers.get('content-range')]).toEqual([status, text, place])
  expect(answer.headers.get('content-length')).toBe(String(text.length))
})

test('a deleted case takes its files off the disk, and no others', async () => {
  const caseFiles = { file_type: 'casefile', linktype: 1 } as const
  const { linkid } = files.find(caseFiles)!
  expect(await ask('post', 'lawcases/batchDelete', { codes: String(linkid) }, { token: await signIn('chenli') })).toMatchObject({ code: 0 })
  expect(files.find({ ...caseFiles, linkid })).toBeUndefined()
  const namesOnDisk = readdirSync(dirname(dirname(temporaryPath())))
  expect(new Set(namesOnDisk)).toEqual(new Set(['incoming', ...files.all().map(({ id }) => String(id))]))
})

test('the files of a form that is still open after the holidays are kept, but not forever', () => {
  const { id } = storeFile({ save_path: 'open form', is_tem_file: 1 }, Buffer.from('1'))
  vi.useFakeTimers({ toFake: ['Date'] })
  const isKept = [10, 31].map((days) => {
    vi.setSystemTime(vi.getRealSystemTime() + days * 86_400_000)
    storeFile({ save_path: `${days} days later` }, Buffer.from('2'))
    return files.get(id) !== undefined
  })
  vi.useRealTimers()
  expect(isKept).toEqual([true, false])
})
