import { computed, markRaw, nextTick, ref, shallowReactive, shallowRef } from 'vue'
import { address, readAddress, type Values } from './address'
import { stopWaiting, toast } from './feedback'
import { Page, type Route } from './page'
import { closeTopPopup } from './popups'

/** One open page as the browser's history keeps it. */
interface Entry {
  key: number
  address: string
}

/** The matter whose rights are asked before its page opens: 2 case, 3 project, 4 client. */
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
}

let settings: Settings
let nextKey = Date.now()

/** Every living page; the tabs that wait under or beside the open ones are among them. */
export const alive = shallowReactive<Page[]>([])
/** The open pages, the visible one last. Everything else follows this list. */
export const stack = shallowRef<Page[]>([])
export const top = computed(() => stack.value.at(-1))
/** The visible page has given way to itself under another address: nothing slides. */
export const isRenewed = ref(false)
export const tabBarShown = ref(true)
export const tabs = shallowRef<{ path: string; text: string; icon: string }[]>([])

/** An address as the app writes it; the home page for an unknown one. */
function known(text: string): string {
  const wanted = address(text)
  return settings.routes[readAddress(wanted).path] ? wanted : settings.home()
}

function entryOf(text: string): Entry {
  const wanted = known(text)
  const { path } = readAddress(wanted)
  const tab = settings.routes[path]!.tab && alive.find((page) => page.path === path)
  return tab ? { key: tab.key, address: tab.address } : { key: nextKey++, address: wanted }
}
const entries = (): Entry[] => stack.value.map(({ key, address }) => ({ key, address }))

async function pageOf({ key, address }: Entry): Promise<Page> {
  const living = alive.find((page) => page.key === key)
  if (living) return living
  const route = settings.routes[readAddress(address).path]!
  return new Page(key, address, route, markRaw((await route.load()).default))
}

function close(pages: Page[]) {
  for (const page of pages.reverse()) {
    page.emit('unload')
    alive.splice(alive.indexOf(page), 1)
  }
}

/** Brings the living pages in line with the wanted list: for push, back, tab switch, reload and deep link alike. */
async function settle(wanted: Entry[], keepTabs = true) {
  const pages = await Promise.all(wanted.map(pageOf))
  const former = top.value
  const next = pages.at(-1)!
  close(alive.filter((page) => !pages.includes(page) && !(keepTabs && page.route.tab)))
  if (former !== next) stopWaiting()
  isRenewed.value = pages.length === stack.value.length && former !== next && former?.path === next.path
  alive.push(...pages.filter((page) => !alive.includes(page)))
  stack.value = pages
  const again = next.drawn
  await nextTick()
  if (former === next) return
  if (former && alive.includes(former)) former.emit('hide')
  // A new page has been shown by its frame, before its first drawing.
  if (again) next.emit('show')
}

const write = (how: 'pushState' | 'replaceState') => history[how](entries(), '', `#/${top.value!.address}`)

/** Longer than the browser takes for a step of ours. */
const MOMENT = 500

let arrived: (() => void) | undefined
const travel = (steps: number, entry?: NavigationHistoryEntry) =>
  new Promise<void>((resolve) => {
    arrived = resolve
    setTimeout(resolve, MOMENT)
    if (entry) navigation.traverseTo(entry.key).committed?.catch(() => undefined)
    else history.go(steps)
  })

/** The entry so many steps away. A full history has lost some: then the nearest one that is still the app's own. */
function ownEntry(steps: number): NavigationHistoryEntry | undefined {
  const entries = navigation.entries()
  const { index } = navigation.currentEntry!
  if (steps > 0) return entries[index + steps]
  return entries.slice(Math.max(0, index + steps), index).find(({ sameDocument }) => sameDocument)
}

/** The browser's history goes to the entry that holds as many pages as are open now. */
async function follow() {
  const steps = () => stack.value.length - ((history.state as Entry[] | null)?.length ?? 1)
  // Steps that a web page takes in its frame lie in the same history, and bring no event. Only `navigation` counts without them.
  const counts = 'navigation' in window
  for (let tries = 0; steps() && tries < 20; tries++) {
    const entry = counts ? ownEntry(steps()) : undefined
    if (counts && !entry) break
    await travel(steps(), entry)
  }
  arrived = undefined
  write('replaceState')
}

let queue: Promise<unknown> = Promise.resolve()
const underWay = new Set<string>()

/** One step after the other. The same step from the same page twice is a double tap and counts once. */
function run(name: string, step: () => Promise<void>): Promise<void> {
  const tap = `${name} ${top.value?.key}`
  if (underWay.has(tap)) return Promise.resolve()
  underWay.add(tap)
  const done = queue
    .then(step)
    .catch((error) => {
      console.error(error)
      toast('网络不流畅，请稍后再试', { duration: 2000 })
    })
    .finally(() => underWay.delete(tap))
  queue = done
  return done
}

/**
 * Tells, once an answer has come, whether the user is still on the page that is visible now, or on the given one.
 * Who has left it is led nowhere and asked nothing.
 */
export function whileHere(asked = top.value): () => boolean {
  return () => top.value === asked
}

/** The answer takes a while: a second tap, or who has left the page since, opens nothing more. */
async function permitted(scope?: Scope): Promise<boolean> {
  if (!scope) return true
  const isHere = whileHere()
  return (await settings.allow(scope)) && isHere()
}

export async function navigateTo(path: string, query?: Values, scope?: Scope): Promise<void> {
  const wanted = known(address(path, query))
  const { tab, load } = settings.routes[readAddress(wanted).path]!
  if (tab) return switchTab(wanted, undefined, scope)
  const isHere = whileHere()
  if (!(await permitted(scope))) return
  // Back works while the page's file is on its way. If it fails to come, the step below tells so.
  await load().catch(() => undefined)
  if (!isHere()) return
  return run('open', async () => {
    await settle([...entries(), entryOf(wanted)])
    write('pushState')
  })
}

export async function redirectTo(path: string, query?: Values, scope?: Scope): Promise<void> {
  if (!(await permitted(scope))) return
  return run('open', async () => {
    await settle([...entries().slice(0, -1), entryOf(address(path, query))])
    write('replaceState')
  })
}

export async function switchTab(path: string, query?: Values, scope?: Scope): Promise<void> {
  const wanted = address(path, query)
  if (!settings.routes[readAddress(wanted).path]?.tab || !(await permitted(scope))) return
  return run(`tab ${path}`, async () => {
    const entry = entryOf(wanted)
    // A tab that lives on gets the new values before it is shown.
    const living = alive.find((page) => page.key === entry.key)
    if (living) Object.assign(living.query, readAddress(wanted).query)
    await settle([entry])
    await follow()
  })
}

export function reLaunch(path: string, query?: Values): Promise<void> {
  return run('relaunch', async () => {
    const text = known(address(path, query))
    await settle([{ key: nextKey++, address: text }], false)
    await follow()
  })
}

export const navigateBack = () => closePages(1)

/** Goes back over so many pages at once; those in between close without being shown. */
export function closePages(count: number): Promise<void> {
  return run('back', async () => {
    const left = entries().slice(0, -count)
    if (left.length) {
      await settle(left)
      await follow()
    } else if (top.value!.route.tab || top.value!.route.first) {
      settings.leave()
    } else {
      await settle([entryOf(settings.home())])
      write('replaceState')
    }
  })
}

/** The phone's back key: an open popup closes first. */
export const pressBack = () => (closeTopPopup(top.value) ? undefined : navigateBack())

/** Drops a tab page that waits beside or under the visible page, so that it opens anew. */
export function discardTab(path: string) {
  close(alive.filter((page) => page.path === path && page.route.tab && page !== top.value))
}

function travelled({ state }: PopStateEvent) {
  if (arrived) {
    arrived()
    arrived = undefined
    return
  }
  const wanted = state as Entry[] | null
  if (wanted && wanted.length <= stack.value.length && closeTopPopup(top.value)) {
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

/** What the page's address asked for is done: a reload does not ask again. */
export function dropFromAddress(page: Page, ...names: string[]) {
  const { path, query } = readAddress(page.address)
  for (const name of names) {
    delete query[name]
    delete page.query[name]
  }
  page.address = address(path, query)
  if (page === top.value) write('replaceState')
}

export const pageCount = () => stack.value.length
export const currentPath = () => top.value?.path
export const currentQuery = () => top.value?.query ?? {}
export const currentTitle = () => top.value?.title.value

/** Whether another page lies over this one, or it waits beside the visible tab. */
export const isCovered = (page: Page) => top.value !== page && alive.includes(page)

/** For a change whose answer is on its way: who has gone back by then sees it on the page where they are. */
export function showBelow(): () => void {
  const open = stack.value
  return () => {
    const here = top.value
    if (here && stack.value.length < open.length && (here.route.tab || open.includes(here))) here.emit('show')
  }
}

/** What the page below the visible one offers (`defineExpose`); nothing when there is none. */
export const pageBelow = <T>() => (stack.value.at(-2)?.offered.value ?? undefined) as Partial<T> | undefined

/** Where the way back leads. */
export const pathBelow = () => stack.value.at(-2)?.path

export const showTabBar = () => (tabBarShown.value = true)
export const hideTabBar = () => (tabBarShown.value = false)
