import { expect, test } from 'vitest'
import { installAndroidShell, type PluginAnswers } from './android'
import { usePhone } from './browser'
import { button, signIn, textOn } from './screen'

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
