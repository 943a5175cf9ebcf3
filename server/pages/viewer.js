// Runs in the page that shows a document.
const viewer = document.querySelector('#document')
const { format, address, libraries } = viewer.dataset
const size = Number(viewer.dataset.size)

/** Phones refuse larger pictures, or run out of memory. */
const MAX_PIXELS = 8_000_000
const MAX_ZOOM = 5
/** Bytes. Larger files are loaded piece by piece, as the pages near the screen need them. */
const LARGE_FILE = 4_000_000
const PIECE = 65_536

/** Draws each page when it comes near the screen, and gives it up when it is far away. */
async function openPdf() {
  const library = `${libraries}pdfjs-dist/`
  const { getDocument, GlobalWorkerOptions, PDFDataRangeTransport } = await import(`${library}legacy/build/pdf.min.mjs`)
  GlobalWorkerOptions.workerSrc = `${library}legacy/build/pdf.worker.min.mjs`
  const range = new PDFDataRangeTransport(size, null)
  /** The library asks for each piece only once, so this tries until the connection is back. */
  range.requestDataRange = async (begin, end) => {
    try {
      const answer = await fetch(address, { headers: { range: `bytes=${begin}-${end - 1}` } })
      if (answer.status >= 500) throw answer
      range.onDataRange(begin, new Uint8Array(await answer.arrayBuffer()))
    } catch {
      setTimeout(range.requestDataRange, 1000, begin, end)
    }
  }
  const pdf = await getDocument({
    range,
    rangeChunkSize: size > LARGE_FILE ? PIECE : size,
    disableAutoFetch: true,
    // The browser's own decoder keeps each picture in memory for long.
    isImageDecoderSupported: false,
    cMapUrl: `${library}cmaps/`,
    standardFontDataUrl: `${library}standard_fonts/`,
    wasmUrl: `${library}wasm/`,
    iccUrl: `${library}iccs/`,
  }).promise
  const { width, height } = (await pdf.getPage(1)).getViewport({ scale: 1 })
  const sheets = Array.from({ length: pdf.numPages }, (_, at) => {
    const element = document.createElement('div')
    element.className = 'sheet'
    element.style.aspectRatio = width / height
    return { element, number: at + 1, drawnWidth: 0 }
  })
  viewer.replaceChildren(...sheets.map(({ element }) => element))

  /** Empties the former canvas: the browser would keep its memory for a while. */
  function show(sheet, ...canvases) {
    for (const canvas of sheet.element.children) canvas.width = 0
    sheet.element.replaceChildren(...canvases)
  }
  async function draw(sheet, sheetWidth) {
    const page = await pdf.getPage(sheet.number)
    const { width, height } = page.getViewport({ scale: 1 })
    sheet.element.style.aspectRatio = width / height
    const scale = Math.min((sheetWidth * devicePixelRatio) / width, Math.sqrt(MAX_PIXELS / (width * height)))
    const viewport = page.getViewport({ scale })
    const canvas = document.createElement('canvas')
    canvas.width = viewport.width
    canvas.height = viewport.height
    canvas.ariaLabel = `第${sheet.number}页`
    await page.render({ canvas, viewport }).promise.finally(() => page.cleanup())
    show(sheet, canvas)
  }
  let isDrawing = false
  /** Draws one page at a time, those on the screen first: many at once would delay them and fill the memory. */
  async function drawNearPages() {
    const missing = []
    for (const sheet of sheets) {
      const { top, bottom, width } = sheet.element.getBoundingClientRect()
      if (bottom > -innerHeight && top < 2 * innerHeight) {
        if (sheet.drawnWidth !== width) missing.push({ sheet, width, isOnScreen: bottom > 0 && top < innerHeight })
      } else if (sheet.drawnWidth) {
        sheet.drawnWidth = 0
        show(sheet)
      }
    }
    if (isDrawing || !missing.length) return
    const { sheet, width } = missing.find(({ isOnScreen }) => isOnScreen) ?? missing[0]
    isDrawing = true
    // A page that cannot be drawn stays empty.
    await draw(sheet, width).catch(() => undefined)
    isDrawing = false
    sheet.drawnWidth = width
    drawNearPages()
  }
  addEventListener('scroll', drawNearPages, { passive: true })
  return drawNearPages
}

/** Without a size of its own a document has the usual paper. */
const paperStyle = `
  .docx-wrapper { padding: 0; background: none }
  section { width: 210mm; min-height: 297mm; padding: 25mm }
`

/** Lays the document out on paper of its real size, and makes that fit the screen as a whole. */
async function openDocx() {
  const content = await (await fetch(address)).blob()
  await import(`${libraries}jszip/dist/jszip.min.js`)
  await import(`${libraries}docx-preview/dist/docx-preview.min.js`)
  // `ignoreLastRenderedPageBreak` stays on: without it the library counts a clause twice that goes on over the page.
  const nodes = await window.docx.renderDocument(await window.docx.parseAsync(content), { renderAltChunks: false })
  // Phones lack the fonts that have these bullets.
  for (const node of nodes) if (node.nodeName === 'STYLE') node.textContent = node.textContent.replace(/[\uf000-\uf0ff]/g, '•')
  const style = document.createElement('style')
  style.textContent = paperStyle
  const paper = document.createElement('div')
  paper.className = 'paper'
  // The shadow keeps the styles of the document and those of the page apart.
  paper.attachShadow({ mode: 'open' }).append(...nodes, style)
  // Links would replace the page.
  for (const link of paper.shadowRoot.querySelectorAll('a')) link.removeAttribute('href')
  viewer.replaceChildren(paper)
  // The library puts the text of boxes where browsers do not draw it.
  for (const text of paper.shadowRoot.querySelectorAll('svg > :not(g) > foreignObject')) text.parentElement.after(text)
  // A landscape page would make the others small.
  for (const page of paper.shadowRoot.querySelectorAll('section')) page.style.zoom = paper.offsetWidth / page.offsetWidth
  return () => {
    const scale = viewer.clientWidth / paper.offsetWidth
    paper.style.transform = `scale(${scale})`
    viewer.style.height = `${paper.offsetHeight * scale}px`
  }
}

async function openPicture() {
  const picture = Object.assign(new Image(), { alt: document.title })
  await new Promise((resolve, reject) => Object.assign(picture, { onload: resolve, onerror: reject, src: address }))
  viewer.replaceChildren(picture)
  return () => undefined
}

/** Zooms with two fingers, because the app on a phone has no zoom. `fit` adapts the document to the new width. */
function enableZoom(fit) {
  let zoom = 1
  let start
  let fingers
  const readFingers = ([one, other]) => ({
    x: (one.clientX + other.clientX) / 2,
    y: (one.clientY + other.clientY) / 2,
    distance: Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY),
  })
  const ratio = () => Math.min(Math.max(fingers.distance / start.distance, 1 / zoom), MAX_ZOOM / zoom)
  viewer.addEventListener('touchstart', ({ touches }) => {
    if (touches.length !== 2) return
    const { left, top } = viewer.getBoundingClientRect()
    start = fingers = readFingers(touches)
    viewer.style.transformOrigin = `${start.x - left}px ${start.y - top}px`
  })
  function onMove(event) {
    if (!start || event.touches.length !== 2) return
    if (event.cancelable) event.preventDefault()
    fingers = readFingers(event.touches)
    viewer.style.transform = `translate(${fingers.x - start.x}px, ${fingers.y - start.y}px) scale(${ratio()})`
  }
  function onEnd() {
    if (!start) return
    const before = viewer.getBoundingClientRect()
    zoom *= ratio()
    start = undefined
    viewer.style.transform = ''
    viewer.style.setProperty('--zoom', zoom)
    fit()
    const after = viewer.getBoundingClientRect()
    scrollBy(after.left - before.left, after.top - before.top)
  }
  // Only a listener that is not passive keeps the browser from scrolling meanwhile.
  viewer.addEventListener('touchmove', onMove, { passive: false })
  viewer.addEventListener('touchend', onEnd)
  viewer.addEventListener('touchcancel', onEnd)
}

const reasons = { PasswordException: '文件有密码保护', InvalidPDFException: '文件已损坏' }

async function showDocument() {
  const text = viewer.querySelector('pre')
  try {
    const fit = await (format === 'pdf' ? openPdf() : format === 'docx' ? openDocx() : openPicture())
    fit()
    viewer.removeAttribute('aria-busy')
    addEventListener('resize', fit)
    enableZoom(fit)
  } catch (error) {
    text.hidden = false
    text.textContent ||= `${reasons[error.name] ?? '文件未能打开'}，请下载后查看。`
    viewer.replaceWith(text)
  }
}
showDocument()
