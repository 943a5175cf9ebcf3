import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { expect, test } from 'vitest'
import { installAndroidShell, type PluginAnswers } from './android'
import { storedRows } from './app'
import { usePhone } from './browser'
import { button, confirm, sheet, signIn, textOn, VISIBLE_PAGE } from './screen'

const openPhone = usePhone()
async function openApp(answers: PluginAnswers) {
  const page = await openPhone('about:blank')
  await installAndroidShell(page.context(), answers)
  await page.goto('https://localhost/')
  return { page, pressBackKey: () => page.evaluate('notifyListeners("App.backButton")') }
}

test('in the Android app a user signs in, saves a poster to the album and leaves by the back key', async () => {
  const pictures: Record<string, string>[] = []
  let isLeft = false
  const { page, pressBackKey } = await openApp({
    'SecureStorage.internalSetItem': () => undefined,
    'Media.createAlbum': () => undefined,
    'Media.getAlbumsPath': () => ({ path: '/albums' }),
    'Media.savePhoto': (picture) => void pictures.push(picture),
    'App.minimizeApp': () => void (isLeft = true),
  })
  await signIn(page, 'chenli')
  await page.evaluate('location.hash = "#/packageOther/date-share/index"')
  await button(page, '保存图片分享到朋友圈').tap()
  await page.getByText('保存成功').waitFor()
  expect(pictures).toEqual([{ path: expect.stringMatching(/^data:image\/png;base64,/), albumIdentifier: '/albums/Morvane' }])

  await pressBackKey()
  await textOn(page, '待办日程').waitFor()
  expect(isLeft).toBe(false)
  await pressBackKey()
  await expect.poll(() => isLeft).toBe(true)
})

test('in the Android app a saved account can be chosen when its password can no longer be decrypted', async () => {
  const { page } = await openApp({
    'SecureStorage.internalSetItem': () => undefined,
    'SecureStorage.internalGetItem': () => {
      throw new Error('An OS error occurred (AEADBadTagException)')
    },
  })
  await signIn(page, 'chenli')
  await page.evaluate('localStorage.removeItem("oa_storage_user_info")')
  await page.goto('about:blank')
  await page.goto('https://localhost/')
  await page.getByPlaceholder('请输入邮箱').tap()
  await textOn(page, 'chenli@example.com').tap()
  await expect.poll(() => page.getByPlaceholder('请输入邮箱').inputValue()).toBe('chenli@example.com')
})

test('in the Android app a photo and two pictures from the album are uploaded to a case', async () => {
  const picture = { webPath: 'https://localhost/images/card1.jpg', metadata: { format: 'jpeg' } }
  const { page } = await openApp({
    'SecureStorage.internalSetItem': () => undefined,
    'Camera.takePhoto': () => picture,
    'Camera.chooseFromGallery': () => ({ results: [picture, picture] }),
  })
  await signIn(page, 'chenli')
  const { id, case_code } = storedRows('cases', 'case_name', '禾岸家居诉鲲远物流公路货物运输合同纠纷案')[0]!
  await page.evaluate(`location.hash = "#/packageHome/pages/case/details/index?id=${id}&code=${case_code}&type=1"`)
  await textOn(page, '案件文档').tap()
  const pictures = page.locator(VISIBLE_PAGE).getByText(/\.jpeg$/)
  await button(page, '上传').tap()
  await page.getByText('拍照上传').tap()
  await expect.poll(() => pictures.count()).toBe(1)
  await button(page, '上传').tap()
  await page.getByText('上传图片').tap()
  await expect.poll(() => pictures.count()).toBe(3)
})

test('in the Android app a file opens whose name is longer than Android allows', async () => {
  const cacheFolder = mkdtempSync(join(tmpdir(), 'morvane-cache-'))
  let openedFile = ''
  const { page } = await openApp({
    'SecureStorage.internalSetItem': () => undefined,
    'Filesystem.getUri': ({ path }) => ({ uri: join(cacheFolder, path!) }),
    'FileTransfer.downloadFile': ({ path }) => writeFileSync(path!, ''),
    'FileOpener.open': ({ filePath }) => void (openedFile = filePath!),
  })
  await signIn(page, 'chenli')
  await textOn(page, '知识库').tap()
  const file = page.locator(`${VISIBLE_PAGE} .item`).filter({ hasText: '上传人' }).first()
  const openAs = async (name: string) => {
    await file.getByRole('button', { name: '更多' }).tap()
    await textOn(page, '修改文件名').tap()
    await sheet(page).getByRole('textbox').fill(name)
    await confirm(page, '修改文件名')
    await file.getByText(name).waitFor()
    await file.getByRole('button', { name: '更多' }).tap()
    await textOn(page, '下载文件').tap()
  }
  await openAs('关于借款合同纠纷一案'.repeat(10))
  await expect.poll(() => openedFile).toMatch(/关于借款合同纠纷一案\.\w+$/)
  // A name that Android allows stays whole.
  const allowedName = `Agreement${' on the Transfer of Shares'.repeat(4)}`
  await openAs(allowedName)
  await expect.poll(() => basename(openedFile)).toMatch(new RegExp(`^${allowedName}\\.\\w+$`))
})

test('in the Android app speech input keeps what was said before a pause', async () => {
  let isListening = false
  const { page } = await openApp({
    'SecureStorage.internalSetItem': () => undefined,
    'SpeechRecognition.removeAllListeners': () => undefined,
    'SpeechRecognition.requestPermissions': () => ({ speechRecognition: 'granted' }),
    'SpeechRecognition.setPTTState': () => undefined,
    'SpeechRecognition.start': () => void (isListening = true),
  })
  const hear = (result: object) => page.evaluate(`notifyListeners("SpeechRecognition.partialResults", ${JSON.stringify(result)})`)
  await signIn(page, 'chenli')
  await page.evaluate('location.hash = "#/packageTool/ai/assistant3"')
  await button(page, '按住说话').dispatchEvent('touchstart')
  await expect.poll(() => isListening).toBe(true)
  await hear({ matches: ['明天开庭'], accumulated: '明天开庭', isRestarting: true })
  await page.getByText('语音识别结果：明天开庭', { exact: true }).waitFor()
  await hear({ matches: ['带上原件'], accumulated: '明天开庭' })
  await page.getByText('语音识别结果：明天开庭 带上原件', { exact: true }).waitFor()
})
