import { readFileSync } from 'node:fs'
import { crc32 } from 'node:zlib'
import { expect, test, vi } from 'vitest'
import { clientExtraction } from '../../src/domain/matters/reading/clientFill.ts'
import { users } from '../people/accounts.ts'
import { useServer } from '../testing.ts'
import { storeFile } from './files.ts'
import { joinLines, textInPicture } from './pageText.mjs'

let isInstalled = true
vi.mock('node:worker_threads', async (original) => {
  const { Worker } = await original<typeof import('node:worker_threads')>()
  return {
    Worker: class extends Worker {
      constructor(script: URL, options: object) {
        super(isInstalled ? script : new URL('missing.mjs', script), options)
      }
    },
  }
})

const { ask, signIn } = useServer()

/** A business licence, photographed at a slight angle and in poor light. */
const photo = readFileSync(new URL('./scans.test.jpg', import.meta.url))

test.each([
  ['91330175MA5R4LGMAFE', '91330175MA5R4LGMAF'],
  ['91334278MAFDVWUC4QO', '91334278MAFDWUC4Q0'],
  ['91335500MALY97RDKN', '91335500MALY97RDKN'],
])('the company number that Tesseract reads as %s is %s', (readNumber, number) => {
  const table = `4\t1\t1\t1\t1\t0\t0\t0\t500\t20\t-1\t\n5\t1\t1\t1\t1\t1\t0\t0\t500\t20\t90\t${readNumber}`
  expect(textInPicture(table)).toBe(number)
})

test.each([
  ['告:海月公司\n被告:鲲远公司', '原告:海月公司\n被告:鲲远公司'],
  ['原告:海月公司\n告:鲲远公司', '原告:海月公司\n被告:鲲远公司'],
])('the parties that Tesseract reads as %j keep their roles', (readLines, parties) => {
  const rows = readLines
    .split('\n')
    .map((words, at) => `4\t1\t1\t1\t${at}\t0\t0\t${at * 40}\t300\t20\t-1\t\n5\t1\t1\t1\t${at}\t1\t0\t${at * 40}\t300\t20\t90\t${words}`)
  expect(textInPicture(rows.join('\n'))).toBe(parties)
})

test.each([
  ['label', '住所地杭州市文三路1号，统\n一社会信用代码：91330106MA2KXYT83Q'],
  [
    'address',
    '原告：杭州禾岸家居有限公司，住所地：杭州市余杭区良渚街道平安路18\n号，统一社会信用代码：91330106MA2KXYT83Q，法定代表人：沈国良',
  ],
])('a %s that goes on in the next line is found', (_, text) => {
  expect(joinLines(text)).toBe(text.replace('\n', ''))
})

test('the lines of a pleading become paragraphs, also those that are stretched to fill their column or have many amounts', () => {
  const lines = [
    '原告（法人） 名称：宁波市鄞州区鲲远供应链有限公司',
    '住所地（主要办事机构所在地）：宁波市鄞州区四明东路',
    '三段 568 弄 12 号',
    '被告：赵磊，男，1988年8月8日出生，汉族，住绍兴',
    '市 越 城 区 府 山 街 道 鲁 迅 中 路 200 号 ， 公 民 身 份 号 码',
    '330602198808081519。',
    '一、判令被告赔偿原告医疗费86,320元、误工费人民币',
    '24,000元、护理费9,800元、死亡赔偿金1,425,360元、丧',
    '葬费 54000 元。',
  ]
  expect(joinLines(lines.join('\n')).split('\n')).toEqual([
    '原告（法人） 名称：宁波市鄞州区鲲远供应链有限公司',
    '住所地（主要办事机构所在地）：宁波市鄞州区四明东路三段 568 弄 12 号',
    '被告：赵磊，男，1988年8月8日出生，汉族，住绍兴市越城区府山街道鲁迅中路200号，公民身份号码330602198808081519。',
    '一、判令被告赔偿原告医疗费86,320元、误工费人民币24,000元、护理费9,800元、死亡赔偿金1,425,360元、丧葬费 54000 元。',
  ])
})

let fileCount = 0
/** Stores a file of this user and returns a function that asks for its text. */
async function readerOf(name: string, ext: string, content: Buffer) {
  const user_id = users.find({ email: `${name}@example.com` })!.id
  const { id } = storeFile({ file_type: 'pass', user_id, ext, save_path: `pass/scan${fileCount++}` }, content)
  const token = await signIn(name)
  return () => ask('get', 'aiChat/getFileContent', { file_id: String(id) }, { token })
}
const textOf = async (name: string, ext: string, content: Buffer) => (await readerOf(name, ext, content))()

/** A PDF file with one page; the photo of the licence can be drawn on it as "P". */
const pdf = (drawing: string) =>
  Buffer.concat([
    Buffer.from(`%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 550 348]/Resources<</XObject<</P 5 0 R>>/Font<</F 6 0 R>>>>/Contents 4 0 R>> endobj
4 0 obj <</Length ${drawing.length}>> stream
${drawing}
endstream endobj
6 0 obj <</Type/Font/Subtype/Type1/BaseFont/Helvetica>> endobj
5 0 obj <</Type/XObject/Subtype/Image/Width 1100/Height 696/ColorSpace/DeviceGray/BitsPerComponent 8/Filter/DCTDecode/Length ${photo.length}>> stream
`),
    photo,
    Buffer.from('\nendstream endobj\ntrailer <</Root 1 0 R>>\n'),
  ])

test.each([
  ['photo', 'jpg', photo],
  ['scan', 'PDF', pdf('550 0 0 348 0 0 cm /P Do')],
])('the %s of a licence fills in a client', async (_, ext, content) => {
  const { data } = await textOf('chenli', ext, content)
  const form = { content: data, formFieldsData: JSON.stringify(clientExtraction.formFieldsData) }
  const answer = await ask('post', 'aiChat/formData/2.0', form, { token: await signIn('chenli') })
  expect(answer.data.getClienttBasicInfo).toEqual([
    {
      name: '杭州海月服饰有限公司',
      mark: '单位',
      card_num: '91330106MA2KXYT83Q',
      legal_per: '周海月',
      address: '浙江省杭州市西湖区文三路138号3幢501室',
      description: expect.stringMatching(/^服装制造、销售[;；]货物进出口/),
    },
  ])
})

test('the table in a screenshot of a summons is read', async () => {
  const { data } = await textOf('chenli', 'png', readFileSync(new URL('./scans.test.png', import.meta.url)))
  expect(data).toBe('传票\n案号 （2026）浙0106民初1234号\n案由 买卖合同纠纷\n应到时间 2027年1月14日上午9时30分')
})

test('the lines of a paragraph in a PDF file become one', async () => {
  const lines = [
    'The client engages the firm in its dispute with Kunyuan Supply',
    'Chain Limited over the sale of goods, and the firm accepts the',
    'mandate.',
    'Fee: 40,000',
  ]
  const { data } = await textOf('chenli', 'pdf', pdf(`BT /F 12 Tf 14 TL 20 300 Td ${lines.map((line) => `(${line}) Tj T*`).join(' ')} ET`))
  expect(data).toBe(`${lines.slice(0, 3).join(' ')}\n${lines[3]}`)
})

function chunk(name: string, content: Buffer): Buffer {
  const size = Buffer.alloc(4)
  size.writeUInt32BE(content.length)
  const sum = Buffer.alloc(4)
  sum.writeUInt32BE(crc32(Buffer.concat([Buffer.from(name), content])))
  return Buffer.concat([size, Buffer.from(name), content, sum])
}
/** The first bytes of a picture with 900 million points. */
const enormous = Buffer.concat([
  Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
  chunk('IHDR', Buffer.from('00007530000075300802000000', 'hex')),
  chunk('IDAT', Buffer.alloc(9)),
])
test.each([
  ['damaged', 'jpg', photo.subarray(0, 300), { code: 0, data: '' }],
  ['misnamed', 'pdf', Buffer.from('PK'), { code: 0, data: '' }],
  ['enormous', 'png', enormous, { code: 1, msg: '文件过大，无法识别，请压缩或拆分后再试' }],
])('a file that is %s gets an answer instead of a server error', async (_, ext, content, answer) => {
  expect(await textOf('chenli', ext, content)).toMatchObject(answer)
})

test('a thread that cannot start is logged, and the next try reads the file', async () => {
  const read = await readerOf('chenli', 'pdf', pdf('BT /F 12 Tf 20 300 Td (Mandate) Tj ET'))
  const log = vi.spyOn(console, 'error').mockReturnValueOnce()
  isInstalled = false
  expect(await read()).toMatchObject({ status: 500, msg: '服务器出现异常，请稍后再试' })
  isInstalled = true
  expect(log.mock.calls).toEqual([['GET', '/api/aiChat/getFileContent', expect.objectContaining({ code: 'MODULE_NOT_FOUND' })]])
  log.mockRestore()
  expect(await read()).toMatchObject({ code: 0, data: 'Mandate' })
})

test('while many files of two people are read, the server answers others and reads for them too', async () => {
  const read: string[] = []
  const readings = ['chenli', 'chenli', 'chenli', 'zhoumin', 'zhoumin', 'zhoumin', 'luqing'].map((name) =>
    textOf(name, 'jpg', photo).then(() => read.push(name)),
  )
  let answerCount = 0
  while (!read.length) {
    await ask('get', 'getTime')
    await new Promise(setImmediate)
    answerCount++
  }
  await Promise.all(readings)
  expect(read.indexOf('luqing')).toBeLessThan(4)
  expect(answerCount).toBeGreaterThan(20)
})
