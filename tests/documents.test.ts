import JSZip from 'jszip'
import { expect, test } from 'vitest'
import { createDocx } from '../server/demo/docx'
import { swipe, usePhone } from './browser'
import { button, openMatter, signInOn, textOn } from './screen'

const openAs = signInOn(usePhone())

/** A PDF file of pages with a line each. It leaves the Chinese font to the phone. */
function createPdf(lines: string[]): Buffer {
  const pages = lines.flatMap((line, at) => {
    const text = `BT /F 40 Tf 60 700 Td <${Buffer.from(line, 'utf16le').swap16().toString('hex')}> Tj ET`
    return [
      `<</Type/Page/Parent 2 0 R/Contents ${6 + 2 * at} 0 R/Resources<</Font<</F 3 0 R>>>>>>`,
      `<</Length ${text.length}>>stream\n${text}\nendstream`,
    ]
  })
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/MediaBox[0 0 595 842]/Count ${lines.length}/Kids[${lines.map((_, at) => `${5 + 2 * at} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[4 0 R]>>',
    '<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 2>>/FontDescriptor<</Type/FontDescriptor/FontName/STSong-Light/Flags 6>>>>',
    ...pages,
  ]
  return Buffer.from(`%PDF-1.4\n${objects.map((it, at) => `${at + 1} 0 obj\n${it}\nendobj\n`).join('')}trailer<</Root 1 0 R>>`)
}

/** A table of several pages. */
async function createDocxWithTable(cells: string[]): Promise<Buffer> {
  const archive = await JSZip.loadAsync(createDocx(''))
  const row = cells.map((text) => `<w:tc><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`).join('')
  const document = await archive.file('word/document.xml')!.async('string')
  archive.file('word/document.xml', document.replace('<w:body>', `<w:body><w:tbl>${`<w:tr>${row}</w:tr>`.repeat(200)}</w:tbl>`))
  return archive.generateAsync({ type: 'nodebuffer' })
}

test('the documents of a case are read on the phone: a PDF file page by page, a contract with its table', async () => {
  const page = await openAs('chenli')
  await openMatter(page, 'case', '禾岸家居诉鲲远物流公路货物运输合同纠纷案', 'index')
  await textOn(page, '案件文档').tap()
  await button(page, '上传').tap()
  await page.getByText('系统文件').tap()
  const frame = page.frameLocator('iframe')
  const mimeType = 'application/octet-stream'
  await frame.locator('input').setInputFiles([
    { name: '判决书.pdf', mimeType, buffer: createPdf(Array.from({ length: 30 }, (_, at) => `判决书第${at + 1}页`)) },
    { name: '传票.pdf', mimeType, buffer: Buffer.from('%PDF-1.4') },
    { name: '合同.docx', mimeType, buffer: await createDocxWithTable(['首期租金', '36,000元']) },
  ])
  await frame.getByText('已上传').nth(2).waitFor()
  await page.goBack()

  // The proxy in front of the server fails for a moment.
  await page.route('**/oss/**', (route) => route.fulfill({ status: 502 }), { times: 1 })
  await textOn(page, '判决书.pdf').tap()
  const drawnPages = () => frame.locator('canvas').evaluateAll((them) => them.map((it) => it.ariaLabel))
  /** The characters leave ink on the page. */
  const inkOn = (name: string) =>
    frame.getByLabel(name, { exact: true }).evaluate((it) => {
      const { width, height } = it as HTMLCanvasElement
      const { data } = (it as HTMLCanvasElement).getContext('2d')!.getImageData(0, 0, width, height)
      return data.filter((value, at) => at % 4 === 0 && value < 100).length
    })
  await expect.poll(drawnPages).toEqual(['第1页', '第2页', '第3页'])
  expect(await inkOn('第2页')).toBeGreaterThan(500)
  await frame.locator('.sheet').last().scrollIntoViewIfNeeded()
  await expect.poll(drawnPages).toEqual(['第28页', '第29页', '第30页'])
  expect(await inkOn('第30页')).toBeGreaterThan(500)
  await page.goBack()

  await textOn(page, '传票.pdf').tap()
  await frame.getByText('文件已损坏，请下载后查看。').waitFor()
  await page.goBack()

  await textOn(page, '合同.docx').tap()
  await frame.getByRole('cell', { name: '36,000元' }).first().waitFor()
  await swipe(page, [200, 700], [200, 200])
  await expect.poll(() => frame.locator('html').evaluate((it) => it.scrollTop)).toBeGreaterThan(0)
  const runsScripts = await frame.locator('body').evaluate((body) => {
    body.append(Object.assign(document.createElement('script'), { textContent: 'document.title = "changed"' }))
    return document.title === 'changed'
  })
  expect(runsScripts).toBe(false)
})
