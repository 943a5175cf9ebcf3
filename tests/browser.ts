import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll } from 'vitest'
import { chromiumPath } from '../scripts/browser.mjs'

/** One browser for the file; each opened phone has its own storage and is closed after its test. */
export function usePhone() {
  let browser: Browser
  const errors: string[] = []
  beforeAll(async () => {
    browser = await chromium.launch({
      executablePath: chromiumPath(),
      // A complete browser runs web pages inside the app in a process of their own, where the tap of a test makes no click.
      args: ['--disable-site-isolation-trials'],
      // Without a locale in UTF-8, as in many containers, downloads lose their Chinese names.
      env: { ...process.env, LC_ALL: 'C.UTF-8' },
    })
  })
  afterEach(async () => {
    await Promise.all(browser.contexts().map((context) => context.close()))
    const found = errors.splice(0)
    if (found.length) throw new Error(`The page reported: ${found.join('\n')}`)
  })
  afterAll(() => browser.close())

  return async (address: string, options: BrowserContextOptions = {}): Promise<Page> => {
    const context = await browser.newContext({
      viewport: { width: 390, height: 844 },
      hasTouch: true,
      isMobile: true,
      locale: 'zh-CN',
      timezoneId: 'Asia/Shanghai',
      ...options,
    })
    // A complete browser would ask for a program that calls the number, and takes no taps until somebody answers.
    await context.addInitScript(() =>
      window.navigation.addEventListener('navigate', (event) => {
        if (event.destination.url.startsWith('tel:')) event.preventDefault()
      }),
    )
    // A test taps faster than people: `coverLastTap` would take its next tap for the second one of a double tap.
    await context.addInitScript(() => {
      const now = performance.now.bind(performance)
      performance.now = () => now() - 400
    })
    const page = await context.newPage()
    page.setDefaultTimeout(20_000)
    page.on('pageerror', (error) => errors.push(error.message))
    await page.goto(address)
    return page
  }
}

/** Swipes with one finger. It rests for so many milliseconds before it leaves: then the page does not scroll on by itself. */
export async function swipe(page: Page, from: [number, number], to: [number, number], rest = 0) {
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', { x: from[0], y: from[1] })
  for (const part of [0.25, 0.5, 0.75, 1]) {
    await touch('touchMove', { x: from[0] + (to[0] - from[0]) * part, y: from[1] + (to[1] - from[1]) * part })
  }
  if (rest) await page.waitForTimeout(rest)
  await touch('touchEnd')
}
