import { deflateRawSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { createDocx } from '../demo/docx.ts'
import { useServer } from '../testing.ts'
import { textOfDocument } from './documents.ts'
import { storeFile } from './files.ts'

const { server } = useServer()

let fileCount = 0
const read = (ext: string, content: Buffer) =>
  textOfDocument(storeFile({ file_type: 'pass', ext, save_path: `pass/${fileCount++}` }, content))

/** The smallest docx file with this markup. */
function packDocx(markup: string): Buffer {
  const name = Buffer.from('word/document.xml')
  const content = deflateRawSync(markup)
  const local = Buffer.alloc(30)
  const directory = Buffer.alloc(46)
  const end = Buffer.from('PK\x05\x06'.padEnd(22, '\0'))
  local.writeUInt16LE(name.length, 26)
  directory.writeUInt16LE(8, 10)
  directory.writeUInt32LE(content.length, 20)
  directory.writeUInt16LE(name.length, 28)
  end.writeUInt16LE(1, 10)
  end.writeUInt32LE(local.length + name.length + content.length, 16)
  return Buffer.concat([local, name, content, directory, name, end])
}

test('the text of a document is read, and only the beginning of a very long one', () => {
  const text = '甲方：<禾岸> & "鲲远"\n金额：&lt;1万'
  expect(read('docx', createDocx(text))).toBe(text)
  expect(read('txt', Buffer.from(`a${'合同'.repeat(1_000_000)}`))).toMatch(/^a合同.*合同?$/)
  expect(read('docx', Buffer.from('PK'))).toBeUndefined()
})

test.each([
  ['utf-8', 'efbbbfe59088e5908c'],
  ['gb18030', 'bacfcdac'],
  ['utf-16le', 'fffe08540c54'],
  ['utf-16be', 'feff5408540c'],
])('a text in %s is read, and a browser that shows the file is told of it', async (encoding, bytes) => {
  const file = storeFile({ file_type: 'pass', ext: 'csv', save_path: `pass/${encoding}.csv` }, Buffer.from(bytes, 'hex'))
  expect(textOfDocument(file)).toBe('合同')
  expect((await server.request(`/oss/${file.save_path}`)).headers.get('content-type')).toBe(`text/plain; charset=${encoding}`)
})

test('words that were deleted with tracked changes are not read', () => {
  const change =
    '<w:p><w:r><w:t>本金</w:t></w:r><w:del><w:r><w:delText>100000</w:delText></w:r></w:del><w:ins><w:r><w:t xml:space="preserve">120000元</w:t></w:r></w:ins></w:p>'
  expect(read('docx', packDocx(change))).toBe('本金120000元')
})

test('formulas are read', () => {
  const formula = '<w:p><w:r><w:t>利息为</w:t></w:r><m:oMath><m:r><m:t>本金×4%</m:t></m:r></m:oMath></w:p>'
  expect(read('docx', packDocx(formula))).toBe('利息为本金×4%')
})

test.each([
  ['<', 350_000],
  ['<', 21_000_000],
])('a small file that unpacks to "%s" × %i is read within three seconds', (markup, times) => {
  const file = packDocx(markup.repeat(times))
  const start = performance.now()
  read('docx', file)
  expect(performance.now() - start).toBeLessThan(3000)
})
