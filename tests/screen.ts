import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { APP_URL, storedRows } from './app'

/** The page in front; the others wait below it. */
export const VISIBLE_PAGE = '.page:not([inert])'

export const textOn = (page: Page, text: string) => page.locator(VISIBLE_PAGE).getByText(text, { exact: true }).filter({ visible: true })
/** A button by its text; some have an icon before it. */
export const button = (page: Page, name: string) =>
  page
    .locator(VISIBLE_PAGE)
    .getByRole('button', { name: new RegExp(`^(\\S )?${name}$`) })
    .filter({ visible: true })

/** The popup or dialog on top. */
export const sheet = (page: Page) => page.getByRole('dialog').filter({ visible: true }).last()
export async function confirm(page: Page, text: string, answer = '确定') {
  const dialog = sheet(page).filter({ hasText: text })
  await dialog.getByRole('button', { name: answer, exact: true }).tap()
  await dialog.waitFor({ state: 'hidden' })
}

export const row = (page: Page, label: string) =>
  page.locator('.van-field').filter({ visible: true, has: page.getByText(label, { exact: true }) })
export const field = (page: Page, label: string, at = 0) => row(page, label).nth(at).locator('textarea, input')
/** Fills in a field as soon as a tap can reach it: until then the form is loading. */
export async function write(page: Page, label: string, text: string, at?: number) {
  await field(page, label, at).click({ trial: true })
  await field(page, label, at).fill(text)
}
/** Turns the wheel of a row. */
export async function pick(page: Page, label: string, option: string, at = 0) {
  await row(page, label).nth(at).tap()
  const wheel = page.locator('.van-popup').filter({ visible: true })
  await wheel.locator('.van-picker-column__item').getByText(option, { exact: true }).tap()
  await wheel.getByRole('button', { name: '确定' }).tap()
  await wheel.waitFor({ state: 'hidden' })
}
/** Ticks these in the sheet of a row. */
export async function choose(page: Page, label: string, ...options: string[]) {
  await row(page, label).tap()
  for (const name of options) await sheet(page).getByRole('option', { name }).tap()
  await sheet(page).getByText('完成', { exact: true }).tap()
  await sheet(page).waitFor({ state: 'hidden' })
}

/** A field without a label, by its placeholder. */
export const input = (page: Page, placeholder: string) => page.locator(`${VISIBLE_PAGE} input[placeholder="${placeholder}"]`)
/** The button over a matter's records, which names what is shown. */
export const recordsButton = (page: Page, name = '') => page.locator(`${VISIBLE_PAGE} button[aria-haspopup]`).filter({ hasText: name })
/** The next request of a path is done, but its answer is lost. */
export const loseAnswer = (page: Page, path: string) =>
  page.route(`**/${path}`, (route) => route.fetch().then(() => route.abort()), { times: 1 })
/** The latest code sent to a number or an e-mail address. */
export async function codeFor(target: string): Promise<string> {
  const readOutbox = async (): Promise<{ target: string; code: string }[]> => (await fetch(`${APP_URL}demo/outbox`)).json()
  await expect.poll(async () => (await readOutbox()).map((it) => it.target)).toContain(target)
  return (await readOutbox()).find((it) => it.target === target)!.code
}
export const waitForRoute = (page: Page, route: string) => page.waitForURL((url) => url.hash.startsWith(`#/${route}`))

export async function signIn(page: Page, user: string, leadsTo = /pages\/working/) {
  await page.getByPlaceholder('请输入邮箱').fill(`${user}@example.com`)
  await page.getByPlaceholder('请输入密码').fill('morvane123')
  await button(page, '登录').tap()
  await confirm(page, '服务协议', '我同意')
  await page.waitForURL(leadsTo)
}

export async function goTo(page: Page, path: string) {
  await page.goto('about:blank')
  await page.goto(`${APP_URL}#/${path}`)
}
/** Returns a function that opens a phone, signs a user in and goes to a page, or stays on the workbench. */
export const signInOn = (openPhone: (address: string) => Promise<Page>) => async (user: string, path?: string) => {
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index`)
  await signIn(page, user)
  if (path) await goTo(page, path)
  return page
}

const kinds = {
  case: { table: 'cases', name: 'case_name', code: 'case_code', type: 1 },
  project: { table: 'projects', name: 'pr_name', code: 'pr_code', type: 2 },
  client: { table: 'clients', name: 'name', code: 'code', type: 3 },
}
/** Opens a page of a matter by its address. */
export async function openMatter(page: Page, kind: keyof typeof kinds, matterName: string, path: 'index' | 'child/base-info') {
  const { table, name, code, type } = kinds[kind]
  const matter = storedRows(table, name, matterName)[0] as Record<string, string>
  await goTo(page, `packageHome/pages/${kind}/details/${path}?id=${matter.id}&code=${matter[code]}&type=${type}`)
  return Number(matter.id)
}
