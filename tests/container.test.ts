import type { Page } from 'playwright-core'
import { describe, expect, inject, test } from 'vitest'
import type * as container from '../src/container'
import { swipe, usePhone } from './browser'

declare const window: Window & { log: string[]; container: typeof container; alive: { path: string }[] }

const openPhone = usePhone()
const open = async (hash = '') => {
  const page = await openPhone(inject('stage') + hash)
  await page.locator('.page:not([inert]) .typed, .page:not([inert]) .open').waitFor()
  return page
}
const takeLog = (page: Page) => page.evaluate(() => window.log.splice(0))
const goTo = (page: Page, path: string, query?: Record<string, unknown>) =>
  page.evaluate(([path, query]) => window.container.navigateTo(path, query), [path, query] as const)
/** The place of the last tap is covered for a second, as busy machines need it. */
const prolongCover = (page: Page) =>
  page.evaluate(() => {
    const now = performance.now.bind(performance)
    performance.now = () => now() + 1000
  })
const VISIBLE_PAGE = '.page:not([inert])'
const title = (page: Page) => page.locator(`${VISIBLE_PAGE} .van-nav-bar__title`).innerText()

describe('the page stack', () => {
  test('runs the hooks in order, and the unload of a closing page before the show of the one below', async () => {
    const page = await open()
    expect(await takeLog(page)).toEqual(['home created', 'home load {}', 'home show', 'home mounted'])
    await goTo(page, 'probe', { n: 1 })
    expect(await takeLog(page)).toEqual(['probe1 created', 'probe1 load {"n":"1"}', 'probe1 show', 'probe1 mounted', 'home hide'])
    await page.locator(`${VISIBLE_PAGE} .van-nav-bar__left`).tap()
    await page.waitForFunction(() => window.log.includes('home show'))
    expect(await takeLog(page)).toEqual(['probe1 unload', 'probe1 gone', 'home show'])
  })

  test('goes back over several pages at once, of which only the last one is shown', async () => {
    const page = await open()
    for (const n of [1, 2, 3]) await goTo(page, 'probe', { n })
    await takeLog(page)
    await page.evaluate(() => window.container.closePages(2))
    expect((await takeLog(page)).filter((line) => !line.endsWith('gone'))).toEqual(['probe3 unload', 'probe2 unload', 'probe1 show'])
    await page.goBack()
    await page.waitForFunction(() => window.container.pageCount() === 1)
  })

  test('lets the finger scroll a new page where it has just tapped', async () => {
    const page = await open()
    await prolongCover(page)
    await page.touchscreen.tap(200, 500)
    await goTo(page, 'probe', { rows: 40 })
    await page.locator('.page-enter-active').waitFor({ state: 'detached' })
    await swipe(page, [200, 500], [200, 200])
    await page.waitForFunction((selector) => document.querySelector(selector)!.scrollTop, `${VISIBLE_PAGE} > .body`)
  })

  test('keeps the text and scroll position of open pages, and the pages themselves after a reload', async () => {
    const page = await open()
    for (let n = 1; n <= 10; n++) {
      await goTo(page, 'probe', { n, rows: 40 })
      await page.locator(`${VISIBLE_PAGE} .typed`).fill(`text ${n}`)
      await page.evaluate((n) => window.container.scrollTo(n * 10), n)
    }
    await page.goBack()
    await page.waitForFunction(() => window.container.currentQuery().n === '9')
    expect(await page.locator(`${VISIBLE_PAGE} .typed`).inputValue()).toBe('text 9')
    expect(await page.locator(`${VISIBLE_PAGE} > .body`).evaluate((body) => body.scrollTop)).toBe(90)
    await page.reload()
    await page.waitForFunction(() => window.container?.pageCount() === 10)
    for (let n = 8; n >= 1; n--) await page.evaluate(() => window.container.navigateBack())
    expect(await page.evaluate(() => [window.container.pageCount(), window.container.currentQuery().n])).toEqual([2, '1'])
    await page.goForward()
    await page.waitForFunction(() => window.container.currentQuery().n === '2')
  })

  test('stays in the app when the browser has dropped open pages from a full history', async () => {
    const page = await open()
    await page.evaluate(() => {
      for (let n = 0; n < 60; n++) history.pushState(null, '')
    })
    // Browsers first drop pages that were opened without a tap. Calls by this test count as taps, so the page opens them itself.
    await page.addInitScript(() =>
      addEventListener('load', async () => {
        for (const n of [1, 2, 3]) await window.container.navigateTo('probe', { n })
        console.log('opened')
      }),
    )
    const pagesOpened = page.waitForEvent('console', (message) => message.text() === 'opened')
    await page.goto(inject('stage').replace('.html', '.html?again'))
    await pagesOpened
    await page.evaluate(() => window.container.reLaunch('probe', { n: 4 }))
    expect(await page.evaluate(() => [location.search, window.container.pageCount(), window.container.currentQuery().n])).toEqual([
      '?again',
      1,
      '4',
    ])
  })

  test('opens a deep link with any text in it, and the home page for an unknown address', async () => {
    const name = 'A&B #1 50% =?/丙'
    const page = await open()
    const address = await page.evaluate((n) => window.container.address('probe', { n }), name)
    const linkedPage = await open(`#/${address}`)
    expect(await linkedPage.evaluate(() => window.container.currentQuery())).toEqual({ n: name })
    await linkedPage.evaluate(() => (location.hash = '#/probe?n=2'))
    await linkedPage.waitForFunction(() => window.container.currentQuery().n === '2')
    expect(new URL(linkedPage.url()).hash).toBe('#/probe?n=2')
    await linkedPage.evaluate(() => window.container.linkTo({ url: '/probe?n=5', data: { url: '/probe?n=5', n: 6, tab: 1 } }))
    await linkedPage.waitForFunction(() => window.container.currentQuery().tab === '1')
    expect(await linkedPage.evaluate(() => window.container.currentQuery().n)).toBe('5')
    const unknownPage = await open('#/nowhere?x=1')
    expect(await title(unknownPage)).toBe('首页')
    await goTo(unknownPage, 'nowhere')
    expect(await unknownPage.evaluate(() => window.container.pageCount())).toBe(1)
    const lone = await open('#/probe?n=50%&web=1')
    expect(await lone.evaluate(() => window.container.currentQuery())).toEqual({ n: '50%', web: '1' })
  })

  test('counts two fast taps once', async () => {
    const page = await open()
    await page.evaluate(async () => {
      await Promise.all([window.container.navigateTo('slow', { n: 1 }), window.container.navigateTo('slow', { n: 1 })])
    })
    expect(await page.evaluate(() => window.container.pageCount())).toBe(2)
    await page.evaluate(async () => {
      await window.container.navigateTo('probe')
      await Promise.all([window.container.navigateBack(), window.container.navigateBack()])
    })
    expect(await page.evaluate(() => window.container.pageCount())).toBe(2)
    await page.evaluate(async () => {
      const openMatter = () => window.container.navigateTo('probe', {}, { link_type: 2, link_id: 'mine' })
      const first = openMatter()
      await new Promise((resolve) => setTimeout(resolve, 80))
      await Promise.all([first, openMatter()])
    })
    expect(await page.evaluate(() => window.container.pageCount())).toBe(3)
    const back = page.locator(`${VISIBLE_PAGE} .van-nav-bar__left`)
    await back.tap({ trial: true })
    const { x, y } = (await back.boundingBox())!
    await page.addStyleTag({ content: '.page { transition-duration: 1s !important }' })
    await page.touchscreen.tap(x + 9, y + 9)
    await page.locator('.page-leave-active').waitFor()
    await page.touchscreen.tap(x + 9, y + 9)
    await page.locator('.page-leave-active').waitFor({ state: 'detached' })
    expect(await page.evaluate(() => window.container.pageCount())).toBe(2)
  })

  test.each([
    ['a browser with the Navigation API', false],
    ['an older browser', true],
  ])('closes a web page with one tap, however many of its links were opened: in %s', async (_, older) => {
    const page = await open()
    if (older) await page.evaluate(() => Reflect.deleteProperty(window, 'navigation'))
    await page.route('https://web.example/*', (route) => {
      const next = Number(new URL(route.request().url()).pathname.slice(1)) + 1
      return route.fulfill({ contentType: 'text/html', body: `<a href="/${next}">${next}</a>` })
    })
    await goTo(page, 'probe', { n: 1 })
    await goTo(page, 'web', { url: 'https://web.example/0' })
    await page.waitForFunction(() => !document.querySelector('.page-enter-active'))
    for (const link of ['1', '2', '3']) await page.frameLocator('iframe').getByText(link, { exact: true }).tap()
    await page.frameLocator('iframe').getByText('4', { exact: true }).waitFor()
    await page.locator(`${VISIBLE_PAGE} .van-nav-bar__left`).tap()
    await page.locator('iframe').waitFor({ state: 'detached' })
    expect(await page.evaluate(() => window.container.currentQuery().n)).toBe('1')
    await goTo(page, 'probe', { n: 2 })
    for (const n of ['1', undefined]) {
      await page.goBack()
      await page.waitForFunction((n) => window.container.currentQuery().n === n, n)
    }
    expect(await page.evaluate(() => window.container.pageCount())).toBe(1)
  })

  test('closes an open popup first when the user goes back', async () => {
    const page = await open('#/popup')
    await goTo(page, 'popup')
    await page.locator(`${VISIBLE_PAGE} .open`).tap()
    await page.locator(`${VISIBLE_PAGE} .sheet`).waitFor()
    await page.goBack()
    await page.locator(`${VISIBLE_PAGE} .sheet`).waitFor({ state: 'hidden' })
    expect(await page.evaluate(() => window.container.pageCount())).toBe(2)
    await page.goBack()
    await page.waitForFunction(() => window.container.pageCount() === 1)
  })

  test('keeps the tabs alive until a relaunch, and drops one on request', async () => {
    const page = await open()
    await page.locator(`${VISIBLE_PAGE} .typed`).fill('kept')
    await goTo(page, 'probe')
    await page.evaluate(() => window.container.switchTab('list'))
    expect(await page.evaluate(() => window.alive.map(({ path }) => path))).toEqual(['home', 'list'])
    await page.locator(VISIBLE_PAGE).getByRole('button', { name: '首页' }).tap()
    await page.waitForFunction(() => window.log.at(-1) === 'home show')
    expect(await page.locator(`${VISIBLE_PAGE} .typed`).inputValue()).toBe('kept')
    await page.evaluate(() => window.container.discardTab('list'))
    expect(await page.evaluate(() => window.alive.map(({ path }) => path))).toEqual(['home'])
    await page.evaluate(() => window.container.switchTab('probe'))
    expect(await title(page)).toBe('首页')
    await goTo(page, 'probe')
    await page.evaluate(() => window.container.discardTab('home'))
    await page.evaluate(() => window.container.navigateBack())
    expect(await page.locator(`${VISIBLE_PAGE} .typed`).inputValue()).toBe('')
    await page.locator(`${VISIBLE_PAGE} .typed`).fill('kept')
    await page.evaluate(() => window.container.reLaunch('home'))
    expect(await page.locator(`${VISIBLE_PAGE} .typed`).inputValue()).toBe('')
  })

  test('leaves the app when the user goes back on a tab or a root page, and goes home from others', async () => {
    const page = await open('#/probe')
    await page.evaluate(() => window.container.navigateBack())
    expect(await title(page)).toBe('首页')
    await takeLog(page)
    await page.evaluate(() => window.container.navigateBack())
    expect(await takeLog(page)).toEqual(['left'])
    await page.evaluate(() => window.container.reLaunch('lone'))
    await takeLog(page)
    await page.evaluate(() => window.container.navigateBack())
    expect(await takeLog(page)).toEqual(['left'])
  })

  test('goes back while another page is loading, and does not open that page afterwards', async () => {
    const page = await open()
    await goTo(page, 'probe', { n: 1 })
    await page.evaluate(() => {
      const opened = window.container.navigateTo('slow')
      return Promise.all([opened, window.container.navigateBack()])
    })
    expect(await page.evaluate(() => [window.container.pageCount(), window.container.currentPath()])).toEqual([1, 'home'])
  })

  test('opens a matter only with the right to it, and lets a page call the one below', async () => {
    const page = await open()
    await page.evaluate(() => window.container.navigateTo('probe', {}, { link_type: 2, link_id: 'theirs' }))
    expect(await page.evaluate(() => window.container.pageCount())).toBe(1)
    await page.evaluate(() => window.container.navigateTo('probe', { n: 7 }, { link_type: 2, link_id: 'mine' }))
    await page.locator(`${VISIBLE_PAGE} .tell`).tap()
    await page.evaluate(() => window.container.navigateBack())
    expect(await page.locator(`${VISIBLE_PAGE} .told`).innerText()).toBe('from probe7')
  })
})

describe('a long and a short page', () => {
  test('call onReachBottom when the user scrolls to the end, and never by themselves', async () => {
    const page = await open('#/probe?rows=2')
    await page.waitForTimeout(100)
    expect(await takeLog(page)).not.toContain('probe bottom')
    await swipe(page, [200, 500], [200, 350])
    await page.waitForFunction(() => window.log.includes('probe bottom'))
    await goTo(page, 'probe', { n: 2, rows: 60 })
    await takeLog(page)
    await page.evaluate(() => window.container.scrollTo(99999))
    await page.waitForFunction(() => window.log.includes('probe2 bottom'))
    expect((await takeLog(page)).filter((line) => line.endsWith('bottom'))).toHaveLength(1)
  })
})

describe('dialogs', () => {
  test('open one after another, and only once for the same text', async () => {
    const page = await open()
    await page.evaluate(() => {
      for (const text of ['立案已通过', '开庭改期', '立案已通过']) void window.container.modal({ text, cancel: false })
      void window.container.modal({ text: '继续吗？' }).then((answer) => window.log.push(answer))
    })
    const dialog = page.getByRole('dialog').filter({ visible: true })
    for (const text of ['立案已通过', '开庭改期', '继续吗？']) {
      await dialog.getByText(text).waitFor()
      expect(await dialog.count()).toBe(1)
      await dialog.getByRole('button', { name: '确定' }).tap()
    }
    await page.waitForFunction(() => window.log.at(-1) === 'confirm')
    await dialog.waitFor({ state: 'hidden' })
  })

  test('distinguish between confirming, cancelling and dismissing', async () => {
    const page = await open()
    const ask = () => page.evaluate(() => void window.container.modal({ text: '继续吗？' }).then((answer) => window.log.push(answer)))
    await takeLog(page)
    for (const [name, answer] of [
      ['确定', 'confirm'],
      ['取消', 'cancel'],
    ]) {
      await ask()
      await page.getByRole('dialog').getByRole('button', { name }).tap()
      await page.waitForFunction((answer) => window.log.at(-1) === answer, answer)
      await page.getByRole('dialog').waitFor({ state: 'hidden' })
    }
    await ask()
    await page.getByRole('dialog').waitFor()
    await page.evaluate(() => window.container.pressBack())
    await page.waitForFunction(() => window.log.at(-1) === 'dismiss')
  })

  test('take no tap of the double tap that opened them', async () => {
    const page = await open()
    await prolongCover(page)
    await page.evaluate(() => {
      for (const text of ['保存吗？', '删除吗？']) void window.container.modal({ text }).then((answer) => window.log.push(answer))
    })
    const { x, y } = (await page.getByRole('button', { name: '确定' }).boundingBox())!
    await page.touchscreen.tap(x + 9, y + 9)
    await page.getByText('删除吗？').waitFor()
    await page.touchscreen.tap(x + 9, y + 9)
    await page.getByRole('button', { name: '取消' }).tap()
    await page.waitForFunction(() => window.log.slice(-2).join() === 'confirm,cancel')
  })
})

test('the development server hands out the app’s own files, and nothing that lies beside them', async () => {
  const status = async (path: string) => (await fetch(new URL(path, inject('stage')))).status
  expect([await status('/src/main.ts'), await status('/package.json'), await status('/server/storage/db.ts?raw')]).toEqual([200, 403, 403])
})
