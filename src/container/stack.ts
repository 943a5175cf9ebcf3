import { computed, markRaw, nextTick, ref, shallowReactive, shallowRef } from 'vue'
import { address, readAddress, type Values } from './address'
import { resetLoading, toast } from './feedback'
import { isOwnTravel, travelTo } from './history'
import { Page, type Route, type ShareCard } from './page'
import { closeTopPopup, coverLastTap } from './popups'

/** An open page as `history.state` keeps it. */
interface PageEntry {
  key: number
  address: string
}

/** The matter whose permissions are checked before its page opens: 2 case, 3 project, 4 client. */
export interface Scope {
  link_type: 2 | 3 | 4
  link_id: string
}

interface Settings {
  routes: Record<string, Route>
  /** Where the user lands when no other page is left. */
  home: () => string
  /** Whether the user may open this matter. */
  allow: (scope: Scope) => Promise<boolean>
  /** Leaves the app: going back from a tab. */
  leave: () => void
  share: (card: ShareCard) => unknown
}

let settings: Settings
let nextKey = Date.now()

/** All mounted pages: the open ones, and tabs that were opened before and keep their state. */
export const mountedPages = shallowReactive<Page[]>([])
/** The open pages, the visible one last. The browser's history is adjusted to this list. */
export const openPages = shallowRef<Page[]>([])
export const topPage = computed(() => openPages.value.at(-1))
/** Pages change without a slide: the same page shows another address, or the browser has drawn a slide itself. */
export const isInstant = ref(false)
export const isTabBarVisible = ref(true)
export const tabs = shallowRef<{ path: string; text: string; icon: string }[]>([])

/** The normalised address, or the home page's if the path has no route. */
function resolveAddress(text: string): string {
  const pageAddress = address(text)
  return settings.routes[readAddress(pageAddress).path] ? pageAddress : settings.home()
}

function entryOf(text: string): PageEntry {
  const pageAddress = resolveAddress(text)
  const { path } = readAddress(pageAddress)
  const tab = settings.routes[path]!.tab && mountedPages.find((page) => page.path === path)
  return tab ? { key: tab.key, address: tab.address } : { key: nextKey++, address: pageAddress }
}
const currentEntries = (): PageEntry[] => openPages.value.map(({ key, address }) => ({ key, address }))

async function pageOf({ key, address }: PageEntry): Promise<Page> {
  const mountedPage = mountedPages.find((page) => page.key === key)
  if (mountedPage) return mountedPage
  const route = settings.routes[readAddress(address).path]!
  return new Page(key, address, route, markRaw((await route.load()).default))
}

function unmountPages(pages: Page[]) {
  for (const page of pages.reverse()) {
    page.emit('unload')
    mountedPages.splice(mountedPages.indexOf(page), 1)
  }
}

/** Opens and closes pages until `openPages` matches `targetEntries`. Push, back, tab switch, reload and deep link all use it. */
async function setOpenPages(targetEntries: PageEntry[], { keepTabs = true, wasAnimated = false } = {}) {
  const pages = await Promise.all(targetEntries.map(pageOf))
  const previousPage = topPage.value
  const nextPage = pages.at(-1)!
  unmountPages(mountedPages.filter((page) => !pages.includes(page) && !(keepTabs && page.route.tab)))
  if (previousPage !== nextPage) resetLoading()
  isInstant.value =
    wasAnimated || (pages.length === openPages.value.length && previousPage !== nextPage && previousPage?.path === nextPage.path)
  mountedPages.push(...pages.filter((page) => !mountedPages.includes(page)))
  openPages.value = pages
  const wasDrawn = nextPage.isDrawn
  await nextTick()
  if (previousPage === nextPage) return
  if (previousPage && mountedPages.includes(previousPage)) previousPage.emit('hide')
  // For a new page, `PageFrame` has emitted "show" before its first drawing.
  if (wasDrawn) nextPage.emit('show')
}

const writeHistory = (method: 'pushState' | 'replaceState') => history[method](currentEntries(), '', `#/${topPage.value!.address}`)

/** Brings the browser's history to the entry that holds as many pages as `openPages`. */
async function syncHistory() {
  await travelTo(openPages.value.length)
  writeHistory('replaceState')
}

let queue: Promise<unknown> = Promise.resolve()
const runningSteps = new Set<string>()

/** Whether the pages are as wanted: false if the file of a page could not be loaded. */
type NavigationResult = Promise<boolean>

/** Runs navigation steps one after the other. A step that the same page repeats meanwhile is a double tap and is ignored. */
function runStep(name: string, step: () => Promise<void>): NavigationResult {
  const stepKey = `${name} ${topPage.value?.key}`
  if (runningSteps.has(stepKey)) return Promise.resolve(true)
  runningSteps.add(stepKey)
  const result = queue
    .then(step)
    .then(
      () => true,
      (error) => {
        console.error(error)
        toast('网络不流畅，请稍后再试', { duration: 2000 })
        return false
      },
    )
    .finally(() => runningSteps.delete(stepKey))
  queue = result
  return result
}

/**
 * Call it before an `await`, and the returned function after it: false if the user has left the page meanwhile.
 * Then open no other page and no dialog.
 */
export function trackPage(page = topPage.value): () => boolean {
  return () => topPage.value === page
}

/** Also false when another page has become visible before the answer came, for example after a second tap. */
async function canOpen(scope?: Scope): Promise<boolean> {
  if (!scope) return true
  const isHere = trackPage()
  return (await settings.allow(scope)) && isHere()
}

export async function navigateTo(path: string, query?: Values, scope?: Scope): NavigationResult {
  const pageAddress = resolveAddress(address(path, query))
  const { tab, load } = settings.routes[readAddress(pageAddress).path]!
  if (tab) return switchTab(pageAddress, undefined, scope)
  const isHere = trackPage()
  if (!(await canOpen(scope))) return true
  // Loads the page's file outside `runStep`, so that "back" works meanwhile. If it fails, `runStep` below tries again and shows the error.
  await load().catch(() => undefined)
  if (!isHere()) return true
  return runStep('open', async () => {
    await setOpenPages([...currentEntries(), entryOf(pageAddress)])
    coverLastTap()
    writeHistory('pushState')
  })
}

export async function redirectTo(path: string, query?: Values, scope?: Scope): NavigationResult {
  if (!(await canOpen(scope))) return true
  return runStep('open', async () => {
    await setOpenPages([...currentEntries().slice(0, -1), entryOf(address(path, query))])
    writeHistory('replaceState')
  })
}

export async function switchTab(path: string, query?: Values, scope?: Scope): NavigationResult {
  const pageAddress = address(path, query)
  if (!settings.routes[readAddress(pageAddress).path]?.tab || !(await canOpen(scope))) return true
  return runStep(`tab ${path}`, async () => {
    const entry = entryOf(pageAddress)
    // A tab that is still mounted gets the new query before it is shown.
    const mountedPage = mountedPages.find((page) => page.key === entry.key)
    if (mountedPage) Object.assign(mountedPage.query, readAddress(pageAddress).query)
    await setOpenPages([entry])
    coverLastTap()
    await syncHistory()
  })
}

export function reLaunch(path: string, query?: Values): NavigationResult {
  return runStep('relaunch', async () => {
    const text = resolveAddress(address(path, query))
    await setOpenPages([{ key: nextKey++, address: text }], { keepTabs: false })
    await syncHistory()
  })
}

export const navigateBack = () => closePages(1)

/** Closes the top `count` pages at once, without showing those in between. */
export function closePages(count: number): NavigationResult {
  return runStep('back', async () => {
    const remainingEntries = currentEntries().slice(0, -count)
    if (remainingEntries.length) {
      await setOpenPages(remainingEntries)
      await syncHistory()
    } else if (topPage.value!.route.tab || topPage.value!.route.isRoot) {
      settings.leave()
    } else {
      await setOpenPages([entryOf(settings.home())])
      writeHistory('replaceState')
    }
  })
}

/** The phone's back key: an open popup closes first. */
export const pressBack = () => (closeTopPopup(topPage.value) ? undefined : navigateBack())

/** Closes a tab page that is not visible, so that it is created anew when it opens next. */
export function discardTab(path: string) {
  unmountPages(mountedPages.filter((page) => page.path === path && page.route.tab && page !== topPage.value))
}

function onPopState({ state, hasUAVisualTransition }: PopStateEvent) {
  if (isOwnTravel()) return
  const targetEntries = state as PageEntry[] | null
  if (targetEntries && targetEntries.length <= openPages.value.length && closeTopPopup(topPage.value)) {
    void runStep('stay', syncHistory)
    return
  }
  void runStep(`travel ${nextKey++}`, async () => {
    // A swipe from the edge, as in Safari, has moved the page already.
    await setOpenPages(targetEntries ?? [entryOf(location.hash)], { wasAnimated: hasUAVisualTransition })
    writeHistory('replaceState')
  })
}

export async function startNavigation(options: Settings) {
  settings = options
  tabs.value = Object.entries(options.routes).flatMap(([path, { tab }]) => (tab ? [{ path, ...tab }] : []))
  addEventListener('popstate', onPopState)
  const openFirstPages = () =>
    runStep('start', async () => {
      // Read at each attempt: the user may have gone back meanwhile.
      const storedEntries = history.state as PageEntry[] | null
      const isIntact =
        Array.isArray(storedEntries) &&
        storedEntries.length &&
        storedEntries.every(({ address }) => settings.routes[readAddress(address).path])
      await setOpenPages(isIntact ? storedEntries : [entryOf(location.hash)])
      writeHistory('replaceState')
    })
  // Without a page the app cannot be mounted: it tries again until the connection is back.
  while (!(await openFirstPages())) await new Promise((resolve) => setTimeout(resolve, 2000))
}

/** Removes values from the page's address, so that a reload does not repeat the action that they started. */
export function dropFromAddress(page: Page, ...names: string[]) {
  const { path, query } = readAddress(page.address)
  for (const name of names) {
    delete query[name]
    delete page.query[name]
  }
  page.address = address(path, query)
  if (page === topPage.value) writeHistory('replaceState')
}

export const share = (card: ShareCard) => settings.share(card)

export const pageCount = () => openPages.value.length
export const currentPath = () => topPage.value?.path
export const currentQuery = () => topPage.value?.query ?? {}
export const currentTitle = () => topPage.value?.title.value

/** True for a mounted page that is not visible: another page lies over it, or another tab is open. */
export const isCovered = (page: Page) => topPage.value !== page && mountedPages.includes(page)

/** Call it before a request, and the returned function after it: if the user has gone back, the visible page gets "show" and reloads. */
export function prepareRefresh(): () => void {
  const previousPages = openPages.value
  return () => {
    const page = topPage.value
    if (page && openPages.value.length < previousPages.length && (page.route.tab || previousPages.includes(page))) page.emit('show')
  }
}

/** The `defineExpose` object of the page below the visible one; undefined when there is none. */
export const pageBelow = <T>() => (openPages.value.at(-2)?.exposed.value ?? undefined) as Partial<T> | undefined

export const pathBelow = () => openPages.value.at(-2)?.path

export const showTabBar = () => (isTabBarVisible.value = true)
export const hideTabBar = () => (isTabBarVisible.value = false)
