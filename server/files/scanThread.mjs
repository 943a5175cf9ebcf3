// The thread that reads one picture or PDF file. `scans.ts` starts it, and ends it when it takes too long. It is JavaScript
// because `npm run dev` and the unit tests start it as it is, not built.
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { parentPort, workerData } from 'node:worker_threads'
import { gunzipSync } from 'node:zlib'
import { PDFiumLibrary } from '@hyzyla/pdfium'
import load from 'tesseract.js-core/tesseract-core-simd-lstm.js'
import { joinLines, textInPicture } from './pageText.mjs'

const { path, memory, OUT_OF_MEMORY, maxLength } = workerData
const file = readFileSync(path)
const language = createRequire(import.meta.url).resolve('@tesseract.js-data/chi_sim/4.0.0_best_int/chi_sim.traineddata.gz')
// `scans.ts` takes a failure before this message for the server's own, and any later one for the file's.
parentPort.postMessage('')

// A small file can hold an enormous picture. The libraries get all their memory through this function.
const { grow } = WebAssembly.Memory.prototype
WebAssembly.Memory.prototype.grow = function (pages) {
  if (this.buffer.byteLength + pages * 65_536 > memory) process.exit(OUT_OF_MEMORY)
  return grow.call(this, pages)
}

/** Loads the text recognition, which then reads one picture after the other. */
async function recognition() {
  const { FS, TessBaseAPI } = await load({ TesseractProgress() {}, print() {}, printErr() {} })
  FS.writeFile('/chi_sim.traineddata', gunzipSync(readFileSync(language)))
  const tesseract = new TessBaseAPI()
  tesseract.Init(null, 'chi_sim', 1)
  // Compares each point with those around it: the light on a photo differs from one corner to the other.
  tesseract.SetVariable('thresholding_method', '2')
  // In inches: a larger window takes in the shade on a photo.
  tesseract.SetVariable('thresholding_window_size', '0.15')
  // Dots to an inch. Without them Tesseract loses large text in tables.
  tesseract.SetVariable('user_defined_dpi', '150')
  return (picture) => {
    FS.writeFile('/input', picture)
    // The sides that may be up, as EXIF numbers them. A camera above a table does not know.
    for (const side of [1, 6, 8, 3]) {
      if (tesseract.SetImageFile(side, 0)) throw new Error('Not a picture')
      tesseract.SetPageSegMode(3)
      tesseract.FindLines()
      tesseract.SetImageFile(side, tesseract.GetGradient())
      // Finds text wherever it stands; the columns of a licence are not those of a book.
      tesseract.SetPageSegMode(11)
      tesseract.Recognize(null)
      // About 85 for readable text, 25 for the same text upside down.
      if (tesseract.MeanTextConf() > 50) return textInPicture(tesseract.GetTSVText(0))
    }
    return ''
  }
}

/** Pixels for each point of a page (200 to an inch), and along its longer side at most: text is read best at this size. */
const DENSITY = 200 / 72
const LONGEST_SIDE = 2400

/** A PDF page that shows a JPEG: PDFium shrinks even an enormous photo to the size in which text is read best. */
function pageWith(photo) {
  let at = 2
  // The segment that tells the size comes after others, such as what the camera wrote.
  while (![0xc0, 0xc1, 0xc2].includes(photo[at + 1])) at += 2 + photo.readUInt16BE(at + 2)
  const height = photo.readUInt16BE(at + 5)
  const width = photo.readUInt16BE(at + 7)
  const colour = { 1: 'Gray', 3: 'RGB', 4: 'CMYK' }[photo[at + 9]]
  const drawing = `${width / DENSITY} 0 0 ${height / DENSITY} 0 0 cm /P Do`
  const begin = `%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 ${width / DENSITY} ${height / DENSITY}]/Resources<</XObject<</P 5 0 R>>>>/Contents 4 0 R>> endobj
4 0 obj <</Length ${drawing.length}>> stream
${drawing}
endstream endobj
5 0 obj <</Type/XObject/Subtype/Image/Width ${width}/Height ${height}/ColorSpace/Device${colour}/BitsPerComponent 8/Filter/DCTDecode/Length ${photo.length}>> stream
`
  return Buffer.concat([Buffer.from(begin), photo, Buffer.from('\nendstream endobj\ntrailer <</Root 1 0 R>>\n')])
}

async function renderPage(page) {
  const { originalWidth, originalHeight } = page.getOriginalSize()
  const scale = Math.min(DENSITY, LONGEST_SIDE / Math.max(originalWidth, originalHeight))
  const { width, height, data } = await page.render({ scale, colorSpace: 'Gray', render: async ({ data }) => data })
  return Buffer.concat([Buffer.from(`P5 ${width} ${height} 255\n`), data])
}

/** Further pages without a text of their own are left out: each takes a second or two. */
const MAX_SCANNED_PAGES = 20

async function* pagesOf(document) {
  const pdf = await (await PDFiumLibrary.init()).loadDocument(document)
  let read
  let scannedCount = 0
  for (const page of pdf.pages()) {
    const text = page.getText()
    // A scanned page may have some text beside the picture, such as its number.
    const isScanned = (text.match(/[\p{L}\p{N}]/gu) ?? []).length < 50 && ++scannedCount <= MAX_SCANNED_PAGES
    const recognisedText = isScanned ? (read ??= await recognition())(await renderPage(page)) : ''
    yield recognisedText.length > text.length ? recognisedText : text
  }
}

async function* textsIn(file) {
  if (file.subarray(0, 1024).includes('%PDF')) yield* pagesOf(file)
  else if (file.readUInt16BE() === 0xffd8) yield* pagesOf(pageWith(file))
  else yield (await recognition())(file)
}

let remainingLength = maxLength
for await (const text of textsIn(file)) {
  parentPort.postMessage(joinLines(text).slice(0, remainingLength))
  remainingLength -= text.length
  if (remainingLength <= 0) break
}
