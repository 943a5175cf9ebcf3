import { computed, markRaw, nextTick, ref, shallowReactive, shallowRef } from 'vue'
import { address, readAddress, type Values } from './address'
import { stopWaiting, toast } from './feedback'
import { isOwnTravel, travelTo } from './history'
import { Page, type Route, type ShareCard } from './page'
import { closeTopPopup } from './popups'

/** An open page as `history.state` keeps it. */
interface Entry {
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
/** The visible page was replaced by the same page with another address: there is no slide animation. */
export const isRenewed = ref(false)
export const tabBarShown = ref(true)
export const tabs = shallowRef<{ path: string; text: string; icon: string }[]>([])

/** The normalised address, or the home page's if the path has no route. */
function known(text: string): string {
  const wanted = address(text)
  return settings.routes[readAddress(wanted).path] ? wanted : settings.home()
}

function entryOf(text: string): Entry {
  const wanted = known(text)
  const { path } = readAddress(wanted)
  const tab = settings.routes[path]!.tab && mountedPages.find((page) => page.path === path)
  return tab ? { key: tab.key, address: tab.address } : { key: nextKey++, address: wanted }
}
const entries = (): Entry[] => openPages.value.map(({ key, address }) => ({ key, address }))

async function pageOf({ key, address }: Entry): Promise<Page> {
  const living = mountedPages.find((page) => page.key === key)
  if (living) return living
  const route = settings.routes[readAddress(address).path]!
  return new Page(key, address, route, markRaw((await route.load()).default))
}

function close(pages: Page[]) {
  for (const page of pages.reverse()) {
    page.emit('unload')
    mountedPages.splice(mountedPages.indexOf(page), 1)
  }
}

/** Opens and closes pages until `openPages` matches `wanted`. Push, back, tab switch, reload and deep link all use it. */
async function settle(wanted: Entry[], keepTabs = true) {
  const pages = await Promise.all(wanted.map(pageOf))
  const former = topPage.value
  const next = pages.at(-1)!
  close(mountedPages.filter((page) => !pages.includes(page) && !(keepTabs && page.route.tab)))
  if (former !== next) stopWaiting()
  isRenewed.value = pages.length === openPages.value.length && former !== next && former?.path === next.path
  mountedPages.push(...pages.filter((page) => !mountedPages.includes(page)))
  openPages.value = pages
  const again = next.drawn
  await nextTick()
  if (former === next) return
  if (former && mountedPages.includes(former)) former.emit('hide')
  // For a new page, `PageFrame` has emitted "show" before its first drawing.
  if (again) next.emit('show')
}

const write = (how: 'pushState' | 'replaceState') => history[how](entries(), '', `#/${topPage.value!.address}`)

/** Brings the browser's history to the entry that holds as many pages as `openPages`. */
async function follow() {
  await travelTo(openPages.value.length)
  write('replaceState')
}

let queue: Promise<unknown> = Promise.resolve()
const underWay = new Set<string>()

/** Whether the pages are as wanted: false if the file of a page could not be loaded. */
type Done = Promise<boolean>

/** Runs navigation steps one after the other. A step that the same page repeats meanwhile is a double tap and is ignored. */
function run(name: string, step: () => Promise<void>): Done {
  const tap = `${name} ${topPage.value?.key}`
  if (underWay.has(tap)) return Promise.resolve(true)
  underWay.add(tap)
  const done = queue
    .then(step)
    .then(
      () => true,
      (error) => {
        console.error(error)
        toast('网络不流畅，请稍后再试', { duration: 2000 })
        return false
      },
    )
    .finally(() => underWay.delete(tap))
  queue = done
  return done
}

/**
 * Call it before an `await`, and the returned function after it: false if the user has left the page meanwhile.
 * Then open no other page and no dialog.
 */
export function trackPage(asked = topPage.value): () => boolean {
  return () => topPage.value === asked
}

/** Also false when another page has become visible before the answer came, for example after a second tap. */
async function permitted(scope?: Scope): Promise<boolean> {
  if (!scope) return true
  const isHere = trackPage()
  return (await settings.allow(scope)) && isHere()
}

export async function navigateTo(path: string, query?: Values, scope?: Scope): Done {
  const wanted = known(address(path, query))
  const { tab, load } = settings.routes[readAddress(wanted).path]!
  if (tab) return switchTab(wanted, undefined, scope)
  const isHere = trackPage()
  if (!(await permitted(scope))) return true
  // Loads the page's file outside `run`, so that "back" works meanwhile. If it fails, `run` below tries again and shows the error.
  await load().catch(() => undefined)
  if (!isHere()) return true
  return run('open', async () => {
    await settle([...entries(), entryOf(wanted)])
    write('pushState')
  })
}

export async function redirectTo(path: string, query?: Values, scope?: Scope): Done {
  if (!(await permitted(scope))) return true
  return run('open', async () => {
    await settle([...entries().slice(0, -1), entryOf(address(path, query))])
    write('replaceState')
  })
}

export async function switchTab(path: string, query?: Values, scope?: Scope): Done {
  const wanted = address(path, query)
  if (!settings.routes[readAddress(wanted).path]?.tab || !(await permitted(scope))) return true
  return run(`tab ${path}`, async () => {
    const entry = entryOf(wanted)
    // A tab that is still mounted gets the new query before it is shown.
    const living = mountedPages.find((page) => page.key === entry.key)
    if (living) Object.assign(living.query, readAddress(wanted).query)
    await settle([entry])
    await follow()
  })
}

export function reLaunch(path: string, query?: Values): Done {
  return run('relaunch', async () => {
    const text = known(address(path, query))
    await settle([{ key: nextKey++, address: text }], false)
    await follow()
  })
}

export const navigateBack = () => closePages(1)

/** Closes the top `count` pages at once, without showing those in between. */
export function closePages(count: number): Done {
  return run('back', async () => {
    const left = entries().slice(0, -count)
    if (left.length) {
      await settle(left)
      await follow()
    } else if (topPage.value!.route.tab || topPage.value!.route.first) {
      settings.leave()
    } else {
      await settle([entryOf(settings.home())])
      write('replaceState')
    }
  })
}

/** The phone's back key: an open popup closes first. */
export const pressBack = () => (closeTopPopup(topPage.value) ? undefined : navigateBack())

/** Closes a tab page that is not visible, so that it is created anew when it opens next. */
export function discardTab(path: string) {
  close(mountedPages.filter((page) => page.path === path && page.route.tab && page !== topPage.value))
}

function travelled({ state }: PopStateEvent) {
  if (isOwnTravel()) return
  const wanted = state as Entry[] | null
  if (wanted && wanted.length <= openPages.value.length && closeTopPopup(topPage.value)) {
    void run('stay', follow)
    return
  }
  void run(`travel ${nextKey++}`, async () => {
    await settle(wanted ?? [entryOf(location.hash)])
    write('replaceState')
  })
}

export async function start(given: Settings) {
  settings = given
  tabs.value = Object.entries(given.routes).flatMap(([path, { tab }]) => (tab ? [{ path, ...tab }] : []))
  addEventListener('popstate', travelled)
  const kept = history.state as Entry[] | null
  await run('start', async () => {
    const intact = Array.isArray(kept) && kept.length && kept.every(({ address }) => settings.routes[readAddress(address).path])
    await settle(intact ? kept : [entryOf(location.hash)])
    write('replaceState')
  })
}

/** Removes values from the page's address, so that a reload does not repeat the action that they started. */
export function dropFromAddress(page: Page, ...names: string[]) {
  const { path, query } = readAddress(page.address)
  for (const name of names) {
    delete query[name]
    delete page.query[name]
  }
  page.address = address(path, query)
  if (page === topPage.value) write('replaceState')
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
  const open = openPages.value
  return () => {
    const here = topPage.value
    if (here && openPages.value.length < open.length && (here.route.tab || open.includes(here))) here.emit('show')
  }
}

/** The `defineExpose` object of the page below the visible one; undefined when there is none. */
export const pageBelow = <T>() => (openPages.value.at(-2)?.exposed.value ?? undefined) as Partial<T> | undefined

export const pathBelow = () => openPages.value.at(-2)?.path

export const showTabBar = () => (tabBarShown.value = true)
export const hideTabBar = () => (tabBarShown.value = false)
