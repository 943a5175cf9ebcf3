import type { Page } from 'playwright-core'

/** What a thumb does on the forms of the app. */
export const visible = '.page:not([inert])'

export const button = (page: Page, name: string) =>
  page.locator(visible).getByRole('button', { name, exact: true }).filter({ visible: true })
export const row = (page: Page, label: string) =>
  page.locator(`${visible} .van-field`).filter({ has: page.getByText(label, { exact: true }) })
export const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true }).last()
export const field = (page: Page, label: string, at = 0) => row(page, label).nth(at).locator('textarea, input')
export const write = (page: Page, label: string, text: string, at?: number) => field(page, label, at).fill(text)

export async function closed(page: Page, act: () => Promise<void>) {
  const sheet = page.locator('.van-popup').filter({ visible: true })
  await sheet.waitFor()
  await act()
  await sheet.waitFor({ state: 'hidden' })
}
export async function pick(page: Page, label: string, option: string, at = 0) {
  await row(page, label).nth(at).tap()
  await closed(page, async () => {
    await page.locator('.van-picker-column__item').filter({ visible: true }).getByText(option, { exact: true }).tap()
    await button(page, '确定').tap()
  })
}
export async function mark(page: Page, label: string, ...names: string[]) {
  await row(page, label).tap()
  await closed(page, async () => {
    for (const name of names) await button(page, name).tap()
    await button(page, '确定').tap()
  })
}
