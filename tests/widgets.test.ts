import type { Locator, Page } from 'playwright-core'
import { describe, expect, inject, test } from 'vitest'
import type * as container from '../src/container'
import { swipe, usePhone } from './browser'

declare const window: Window & { container: typeof container }

const openPhone = usePhone()
const open = async (hash: string) => {
  const page = await openPhone(inject('stage') + hash)
  await page.locator('.page:not([inert]) .van-cell').first().waitFor()
  return page
}
const tap = (page: Page, text: string) => page.getByText(text, { exact: true }).filter({ visible: true }).last().tap()
const choices = (page: Page) => page.getByRole('option').filter({ visible: true })
const selectedOptions = (page: Page) => page.getByRole('option', { selected: true }).filter({ visible: true })
const search = (page: Page) => page.getByPlaceholder('请输入关键词搜索').filter({ visible: true })
/** The latest result that the test page shows. */
async function answer(page: Page) {
  await page.locator('.van-overlay').filter({ visible: true }).waitFor({ state: 'hidden' })
  return JSON.parse(await page.locator('.answer').innerText()) as unknown
}

describe('the sheet for one choice', () => {
  test('answers with the chosen option, its value as a text, and with nothing after a second tap on it', async () => {
    const page = await open('#/sheets')
    await tap(page, '八人选一')
    expect(await selectedOptions(page).allInnerTexts()).toEqual(['周敏'])
    await tap(page, '沈一帆')
    await tap(page, '完成')
    expect(await answer(page)).toEqual({ data: { value: '3', label: '沈一帆' }, type: 'uid' })
    await tap(page, '八人选一')
    await tap(page, '周敏')
    await tap(page, '完成')
    expect(await answer(page)).toEqual({ data: { value: '', label: '' }, type: 'uid' })
  })

  test('answers only with an option that its search still shows, and clears the search when it closes', async () => {
    const page = await open('#/sheets')
    await tap(page, '八人选一')
    await search(page).fill('张')
    expect(await choices(page).allInnerTexts()).toEqual(['张三', '张三丰'])
    await tap(page, '完成')
    expect(await answer(page)).toEqual({ data: { value: '', label: '' }, type: 'uid' })
    await tap(page, '八人选一')
    expect(await choices(page).count()).toBe(8)
  })

  test('draws a long list of options while the user scrolls, and its search covers all of them', async () => {
    const page = await open('#/sheets')
    await tap(page, '三百人选一')
    expect(await choices(page).count()).toBeLessThan(300)
    await expect
      .poll(async () => {
        await choices(page).last().scrollIntoViewIfNeeded()
        return choices(page).count()
      })
      .toBe(300)
    await search(page).fill('第299人')
    await tap(page, '第299人')
    await tap(page, '完成')
    expect(await answer(page)).toMatchObject({ data: { value: '299' } })
  })

  test('has no search for a few options, and does not open for none', async () => {
    const page = await open('#/sheets')
    await tap(page, '三人选一')
    await choices(page).first().waitFor()
    expect(await search(page).count()).toBe(0)
    await tap(page, '取消')
    await tap(page, '无人可选')
    await page.getByText('暂无可供选择的数据').waitFor()
    await page.getByText('暂无可供选择的数据').waitFor({ state: 'hidden' })
    expect(await choices(page).count()).toBe(0)
    expect(await page.locator('.answer').innerText()).toBe('')
  })
})

test('the sheet for several choices keeps what its search hides, and answers in the order of the options', async () => {
  const page = await open('#/sheets')
  await tap(page, '选几人')
  expect(await selectedOptions(page).count()).toBe(2)
  await tap(page, '林晓峰')
  await search(page).fill('陈')
  await tap(page, '陈立')
  await tap(page, '完成')
  expect(await answer(page)).toMatchObject({ data: [{ value: 1 }, { value: 3 }, { value: 4 }, { value: 6 }], type: 'uids' })
})

test('swiping on an open sheet does not refresh the page below', async () => {
  const page = await open('#/sheets')
  await tap(page, '八人选一')
  await tap(page, '沈一帆')
  await swipe(page, [200, 500], [200, 800])
  await tap(page, '取消')
  await choices(page).first().waitFor({ state: 'hidden' })
  expect(await page.locator('.answer').innerText()).toBe('')
  await swipe(page, [200, 500], [200, 800])
  await page.locator('.answer', { hasText: '刷新' }).waitFor()
})

test('a second tap on a closing sheet has no effect', async () => {
  const page = await open('#/sheets')
  await tap(page, '上传文件')
  const choice = page.getByText('新建文件夹', { exact: true })
  await choice.tap({ trial: true })
  const { x, y } = (await choice.boundingBox())!
  await page.addStyleTag({ content: '.van-popup { transition-duration: 1s !important }' })
  await page.touchscreen.tap(x + 9, y + 9)
  await page.locator('.van-popup[class*="-leave-active"]').waitFor()
  await page.touchscreen.tap(x + 9, y + 9)
  expect(await answer(page)).toBe(5)
})

test('a control without a text has a name, and 44 pixels of room for the thumb', async () => {
  const page = await open('#/rows')
  /** 44 px in both directions, whatever lies around. */
  const hasThumbRoom = (control: Locator) =>
    control.evaluate((it) => {
      const { left, top, width, height } = it.getBoundingClientRect()
      const meets = (x: number, y: number) => it.contains(document.elementFromPoint(left + width / 2 + x, top + height / 2 + y))
      return [-21, 21].every((away) => meets(away, 0) && meets(0, away))
    })
  for (const name of ['返回', '显示密码', '删除']) expect(await hasThumbRoom(page.getByRole('button', { name })), name).toBe(true)
  const hidden = page.getByRole('switch', { name: '设为私密' })
  expect(await hasThumbRoom(hidden)).toBe(true)
  await hidden.tap()
  expect(await hidden.getAttribute('aria-checked')).toBe('true')
  // A label of six characters keeps to one line.
  const heightOf = async (text: string) => (await page.getByText(text, { exact: true }).boundingBox())!.height
  expect(await heightOf('案件来源渠道')).toBe(await heightOf('设为私密'))

  await tap(page, '上传文件')
  const close = page.getByRole('button', { name: '关闭' })
  await close.tap({ trial: true })
  expect(await hasThumbRoom(close)).toBe(true)
  await close.tap()
  await close.waitFor({ state: 'hidden' })
})

test('the input dialog stays open until its name is accepted, and takes no second one while it closes', async () => {
  const page = await open('#/sheets')
  await tap(page, '改名')
  const field = page.getByPlaceholder('请输入文件名称')
  await field.fill(' ')
  await tap(page, '确定')
  await page.getByText('文件名称为必填项').waitFor({ state: 'visible' })
  await page.getByText('文件名称为必填项').waitFor({ state: 'hidden' })
  await field.fill('拒绝')
  await tap(page, '确定')
  await page.locator('.answer', { hasText: '拒绝' }).waitFor()
  expect(await field.inputValue()).toBe('拒绝')
  await page.addStyleTag({ content: '.van-popup { transition-duration: 1s !important }' })
  await field.fill('证据目录二')
  await field.press('Enter')
  await page.locator('.van-dialog[class*="-leave-active"]').waitFor()
  await field.fill('证据目录三')
  await field.press('Enter')
  expect(await answer(page)).toBe('证据目录二')
})

test('swiping a row shows its button, and closes the row that was open before', async () => {
  const page = await open('#/sheets')
  const leftEdgeOf = (row: number) => page.getByText(`向左滑动第 ${row} 行`).evaluate((it) => Math.round(it.getBoundingClientRect().left))
  const y = async (row: number) => (await page.getByText(`向左滑动第 ${row} 行`).boundingBox())!.y + 20
  const rest = await leftEdgeOf(1)
  await swipe(page, [200, await y(1)], [120, await y(1)])
  await expect.poll(() => leftEdgeOf(1)).toBe(rest - 70)
  await swipe(page, [200, await y(2)], [190, await y(2)])
  await expect.poll(() => Promise.all([leftEdgeOf(1), leftEdgeOf(2)])).toEqual([rest, rest])
  await swipe(page, [200, await y(1)], [190, (await y(1)) - 60])
  expect(await leftEdgeOf(1)).toBe(rest)
})

test('the mouse of a computer slides a row, too, but only with its left button', async () => {
  const page = await openPhone(`${inject('stage')}#/sheets`, { hasTouch: false, isMobile: false })
  const row = page.getByText('向左滑动第 1 行')
  const { x, y } = (await row.boundingBox())!
  const drag = async (button: 'left' | 'right') => {
    await page.mouse.move(x + 90, y + 5)
    await page.mouse.down({ button })
    await page.mouse.move(x + 10, y + 5, { steps: 4 })
    await page.mouse.up({ button })
  }
  await drag('right')
  expect((await row.boundingBox())!.x).toBe(x)
  await drag('left')
  await expect.poll(async () => (await row.boundingBox())!.x).toBe(x - 70)
})

test('the mouse drags selected text out of a row, which stays where it is', async () => {
  const page = await openPhone(`${inject('stage')}#/sheets`, { hasTouch: false, isMobile: false })
  const row = page.getByText('向左滑动第 1 行')
  const { x, y } = (await row.boundingBox())!
  await row.selectText()
  await page.evaluate(() => addEventListener('dragover', () => (document.title = '拖动')))
  await page.mouse.move(x + 90, y + 20)
  await page.mouse.down()
  await page.mouse.move(x + 10, y + 20, { steps: 4 })
  await expect.poll(() => page.title()).toBe('拖动')
  await page.mouse.up()
  await page.mouse.move(x - 40, y + 20, { steps: 4 })
  await expect.poll(async () => (await row.boundingBox())!.x).toBe(x)
})

const png = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')
const picture = (name: string, buffer = png) => ({ name, mimeType: 'image/png', buffer })
const dialog = (page: Page) => page.locator('.van-dialog').filter({ visible: true }).last()
const confirm = async (page: Page, text: string) => {
  await dialog(page).getByText(text).waitFor()
  await dialog(page).getByRole('button', { name: '确定' }).tap()
  await dialog(page).getByText(text).waitFor({ state: 'hidden' })
}
async function choose(page: Page, open: () => Promise<void>, ...files: ReturnType<typeof picture>[]) {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), open()])
  await chooser.setFiles(files)
}

describe('attachments', () => {
  const attachedNames = (page: Page) => page.locator('.attached').allInnerTexts()

  test('that are chosen together are uploaded, even if one of them is too large or fails', async () => {
    const page = await open('#/files?user=zhoumin&matter=1')
    let hasFailed = false
    await page.route('**/oss/', (route) => {
      if (hasFailed) return route.continue()
      hasFailed = true
      return route.abort()
    })
    const large = picture('全景.png', Buffer.alloc(1024 * 1024))
    await choose(page, () => tap(page, '添加附件图片'), picture('甲.png'), large, picture('乙.png'), picture('丙.PNG'))
    await confirm(page, '上传文件大小不能超过1MB!')
    await confirm(page, '网络不流畅，请稍后再试')
    expect(await attachedNames(page)).toHaveLength(2)
    expect(await page.getByText('正在上传...').count()).toBe(0)
    await page.locator('.attached').last().tap()
    await page.locator('.van-image-preview img').waitFor()
  })

  test('that are pictures open and close with a mouse, too', async () => {
    const page = await openPhone(`${inject('stage')}#/files?user=zhoumin&matter=1`, { hasTouch: false, isMobile: false })
    await choose(page, () => page.getByText('添加附件图片').click(), picture('甲.png'))
    await page.locator('.attached').click()
    await page.getByRole('button', { name: '关闭' }).click()
    await page.locator('.van-image-preview').waitFor({ state: 'hidden' })
  })

  test('of iPhones, which others cannot show, are stored as JPEG', async () => {
    const page = await open('#/files?user=zhoumin&matter=1')
    // The browser of the tests reads no HEIC: it is a PNG picture with such a name.
    await choose(page, () => tap(page, '添加附件图片'), picture('相册.HEIC'))
    await page.locator('.attached').waitFor()
    await tap(page, '添加附件文件')
    const frame = page.frameLocator('iframe')
    await frame.locator('input').setInputFiles([picture('文件.heic'), picture('损坏.heic', Buffer.from('?'))])
    await frame.getByText('已上传').nth(1).waitFor()
    await page.goBack()
    await expect.poll(() => attachedNames(page)).toEqual(['相册.jpg', '文件.jpg', '损坏.heic'])
  })

  test('come only from the upload page, not from other messages to the window', async () => {
    const page = await open('#/files?user=zhoumin&matter=1')
    await tap(page, '添加附件文件')
    const frame = page.frameLocator('iframe')
    await frame.locator('input').setInputFiles(picture('答辩状.docx'))
    await frame.getByText('已上传').waitFor()
    await page.evaluate(() => postMessage({ data: [{ action: { data: { file_id: 1, file_name: '冒充', ext: 'pdf' } } }] }))
    await page.goBack()
    await page.locator('.attached').waitFor()
    expect(await attachedNames(page)).toEqual(['答辩状.docx'])
  })
})

describe('the folders of a matter', () => {
  const panel = (page: Page) => page.locator('.panel').filter({ visible: true }).last()
  const row = (page: Page, name: string) => panel(page).locator('.item', { hasText: name })
  const openMenu = (page: Page, name: string) => row(page, name).getByRole('button', { name: '更多' }).tap()
  const openFolder = async (user: string) => {
    const page = await open(`#/files?user=${user}&matter=1`)
    await tap(page, '证据材料')
    await row(page, '货损清单.docx').waitFor()
    return page
  }

  test('accept uploads and new folders, and their files can be renamed and moved', async () => {
    const page = await openFolder('chenli')
    const add = () => panel(page).getByRole('button', { name: '添加' }).tap()
    await add()
    await choose(page, () => tap(page, '上传图片'), picture('现场.png'))
    await row(page, '现场.png').waitFor()

    await openMenu(page, '现场.png')
    await tap(page, '修改文件名')
    await dialog(page).getByRole('textbox').fill('现场照片')
    await confirm(page, '修改文件名')
    await row(page, '现场照片.png').waitFor()

    await add()
    await tap(page, '新建文件夹')
    await dialog(page).getByRole('textbox').fill('照片')
    await confirm(page, '新建文件夹')
    await panel(page).getByText('照片', { exact: true }).waitFor()

    await openMenu(page, '现场照片.png')
    await tap(page, '移动文件至')
    const move = panel(page).getByRole('button', { name: '移动' })
    await panel(page).getByText('证据材料').waitFor()
    expect(await move.isDisabled()).toBe(true)
    await tap(page, '证据材料')
    await tap(page, '照片')
    await panel(page).getByText('这里是空的哟~').waitFor()
    await move.tap()
    await page.getByText('选择目标文件').waitFor({ state: 'hidden' })
    await row(page, '现场照片.png').waitFor({ state: 'hidden' })

    await tap(page, '照片')
    await row(page, '现场照片.png').waitFor()
    expect(await row(page, '货损清单.docx').count()).toBe(0)
    await page.evaluate(() => window.container.pressBack())
    await row(page, '货损清单.docx').waitFor()
  })

  test('keep the typed name when the server refuses it or cannot be reached', async () => {
    const page = await openFolder('chenli')
    await openMenu(page, '货损清单.docx')
    await tap(page, '修改文件名')
    await dialog(page).getByRole('textbox').fill('货损清单二')
    await page.route('**/api/cfile/*', (route) => route.fulfill({ json: { code: 1, msg: '文件名已存在' } }))
    await tap(page, '确定')
    await confirm(page, '文件名已存在')
    expect(await dialog(page).getByRole('textbox').inputValue()).toBe('货损清单二')
    await page.route('**/api/cfile/*', (route) => route.abort())
    await tap(page, '确定')
    await page.getByText('网络不流畅，请稍后再试').waitFor()
    await page.unrouteAll()
    await confirm(page, '修改文件名')
    await row(page, '货损清单二.docx').waitFor()
  })

  test('let only users with the right delete a file', async () => {
    const page = await open('#/files?user=hexiaoyu&matter=2')
    await tap(page, '上传文件')
    await choose(page, () => tap(page, '上传图片'), picture('工资条.png'))
    const file = page.locator('.item', { hasText: '工资条.png' })
    await file.getByRole('button', { name: '更多' }).tap()
    await tap(page, '删除文件')
    await confirm(page, '无权限操作！')
    expect(await file.count()).toBe(1)
  })
})
