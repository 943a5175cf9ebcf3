import { toJpeg } from '../../src/utils/jpeg.ts'
import { page } from './page.ts'

const script = `
const input = document.querySelector('input')
const list = document.querySelector('#files')
// The app that shows this page: the web site itself, or the phone's app.
const app = [...(location.ancestorOrigins ?? [])][0] ?? location.origin
const known = app === location.origin || /^(capacitor|https?):\\/\\/localhost$/.test(app)

function line(name) {
  const row = document.createElement('div')
  row.className = 'row'
  row.append(Object.assign(document.createElement('span'), { textContent: name }), Object.assign(document.createElement('span'), { className: 'quiet', textContent: '正在上传...' }))
  list.append(row)
  return (text) => (row.lastChild.textContent = text)
}

// Nonces of uploads without an answer. The server may have stored the file: for the same nonce it does not store it again.
const nonces = {}

async function store(file) {
  const tell = line(file.name)
  const chosen = [file.name, file.size, file.lastModified].join()
  nonces[chosen] ??= Date.now() + '-' + Math.random()
  const { token, ...owner } = Object.fromEntries(new URLSearchParams(location.search))
  const form = new FormData()
  for (const [name, value] of Object.entries(owner)) form.append(name, value)
  form.append('file', await (${toJpeg})(file))
  try {
    const headers = { authorization: 'Bearer ' + token, 'x-nembro-open-nonce': nonces[chosen] }
    const { code, msg, data } = await (await fetch('files', { method: 'POST', headers, body: form })).json()
    delete nonces[chosen]
    if (code !== 0) return tell(msg)
    const textType = new URLSearchParams(location.search).get('textType') ?? undefined
    if (known) parent.postMessage({ data: [{ action: { data: { textType, ...data } } }] }, app)
    tell('已上传')
  } catch {
    tell('上传失败，请重试')
  }
}

input.onchange = async () => {
  for (const file of input.files) await store(file)
  input.value = ''
}
`

/** Any file of the phone can be chosen here; the app that shows the page is told of each that was stored. */
export const uploadPage = () =>
  page(
    '上传文件',
    `<h1>上传文件</h1><p class="quiet">可以选择多个文件，单个文件不超过200MB。上传完成后返回应用即可。</p>
    <label class="button">选择文件<input type="file" multiple hidden></label><div class="card" id="files"></div>`,
    script,
  )
