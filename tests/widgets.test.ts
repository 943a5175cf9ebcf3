import type { Page } from 'playwright-core'
import { describe, expect, inject, test } from 'vitest'
import { swipe, usePhone } from './browser'

const openPhone = usePhone()
const open = async (hash: string) => {
  const page = await openPhone(inject('stage') + hash)
  await page.locator('.page:not([inert]) .van-cell').first().waitFor()
  return page
}
const tap = (page: Page, text: string) => page.getByText(text, { exact: true }).filter({ visible: true }).last().tap()
const choices = (page: Page) => page.getByRole('option').filter({ visible: true })
const chosen = (page: Page) => page.getByRole('option', { selected: true }).filter({ visible: true })
const search = (page: Page) => page.getByPlaceholder('请输入关键词搜索').filter({ visible: true })
/** What the page was told last. */
async function answer(page: Page) {
  await page.locator('.van-overlay').filter({ visible: true }).waitFor({ state: 'hidden' })
  return JSON.parse(await page.locator('.answer').innerText()) as unknown
}

describe('the sheet for one choice', () => {
  test('answers with the chosen option, its value as a text, and with nothing after a second tap on it', async () => {
    const page = await open('#/sheets')
    await tap(page, '八人选一')
    expect(await chosen(page).allInnerTexts()).toEqual(['周敏'])
    await tap(page, '沈一帆')
    await tap(page, '完成')
    expect(await answer(page)).toEqual({ data: { value: '3', label: '沈一帆' }, type: 'uid' })
    await tap(page, '八人选一')
    await tap(page, '周敏')
    await tap(page, '完成')
    expect(await answer(page)).toEqual({ data: { value: '', label: '' }, type: 'uid' })
  })

  test('answers only with what its search still shows, and forgets the search when it closes', async () => {
    const page = await open('#/sheets')
    await tap(page, '八人选一')
    await search(page).fill('张')
    expect(await choices(page).allInnerTexts()).toEqual(['张三', '张三丰'])
    await tap(page, '完成')
    expect(await answer(page)).toEqual({ data: { value: '', label: '' }, type: 'uid' })
    await tap(page, '八人选一')
    expect(await choices(page).count()).toBe(8)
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
  expect(await chosen(page).count()).toBe(2)
  await tap(page, '林晓峰')
  await search(page).fill('陈')
  await tap(page, '陈立')
  await tap(page, '完成')
  expect(await answer(page)).toMatchObject({ data: [{ value: 1 }, { value: 3 }, { value: 4 }, { value: 6 }], type: 'uids' })
})

test('a finger on an open sheet leaves the page under it alone', async () => {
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

test('the input dialog stays open until it has a name that is taken', async () => {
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
  await field.fill('证据目录二')
  await field.press('Enter')
  expect(await answer(page)).toBe('证据目录二')
})

test('a row slides off its button, one row at a time', async () => {
  const page = await open('#/sheets')
  const left = (row: number) => page.getByText(`向左滑动第 ${row} 行`).evaluate((it) => Math.round(it.getBoundingClientRect().left))
  const y = async (row: number) => (await page.getByText(`向左滑动第 ${row} 行`).boundingBox())!.y + 20
  const rest = await left(1)
  await swipe(page, [200, await y(1)], [120, await y(1)])
  await expect.poll(() => left(1)).toBe(rest - 70)
  await swipe(page, [200, await y(2)], [190, await y(2)])
  await expect.poll(() => Promise.all([left(1), left(2)])).toEqual([rest, rest])
  await swipe(page, [200, await y(1)], [190, (await y(1)) - 60])
  expect(await left(1)).toBe(rest)
})
