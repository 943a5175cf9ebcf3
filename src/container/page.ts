import { type Component, type InjectionKey, inject, onUnmounted, type Ref, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { type Query, readAddress } from './address'

export interface Route {
  title: string
  load: () => Promise<{ default: Component }>
  tab?: { text: string; icon: string }
  /** Going back leaves the app, as on a tab. */
  isRoot?: boolean
  /** The page draws its own navigation bar. */
  ownBar?: boolean
  /** Its title stands white on a dark bar. */
  darkBar?: boolean
  /** The page can be pulled down to refresh. */
  pullDown?: boolean
}

export interface ShareCard {
  title: string
  path: string
  imageUrl?: string
}

interface Hooks {
  load(query: Query): void
  show(): void
  hide(): void
  unload(): void
  nearEnd(): void
  reachBottom(): void
  pullDownRefresh(): unknown
  shareAppMessage(): ShareCard
}

/** One open page: its address, its title, and the hooks that it registered while it was created. */
export class Page {
  readonly path: string
  /** The values in the page's address. The page may add more. */
  readonly query: Query
  readonly title: Ref<string>
  /** The `defineExpose` object of the page, which the page above reads with `pageBelow`. */
  readonly exposed = shallowRef<object | null>(null)
  isDrawn = false
  /** The page has an `onShareAppMessage` hook, so its bar shows the share button. */
  readonly canShare = ref(false)
  /** Functions that repeat failed requests when the page is pulled down. */
  readonly retries = shallowReactive(new Set<() => unknown>())
  /**
   * Set when the record of the page's form failed to load: `retry` repeats the request, `refusal` is the server's refusal.
   * The form is hidden meanwhile, because it would look like an empty one.
   */
  readonly loadFailure = shallowRef<{ retry: () => unknown; refusal?: string }>()
  /** The element that scrolls. */
  scrollBox: HTMLElement | null = null
  private hooks: { [K in keyof Hooks]?: Hooks[K][] } = {}

  constructor(
    readonly key: number,
    public address: string,
    readonly route: Route,
    readonly view: Component,
  ) {
    const { path, query } = readAddress(address)
    this.path = path
    this.query = reactive(query)
    this.title = ref(route.title)
  }

  on<K extends keyof Hooks>(name: K, hook: Hooks[K]) {
    const hooks = (this.hooks[name] ??= []) as Hooks[K][]
    hooks.push(hook)
    if (name === 'shareAppMessage') this.canShare.value = true
    onUnmounted(() => hooks.splice(hooks.indexOf(hook), 1))
  }

  /** Runs the hooks. An error in a hook is logged and stops neither the other hooks nor the navigation. */
  emit<K extends keyof Hooks>(name: K, ...args: Parameters<Hooks[K]>): ReturnType<Hooks[K]>[] {
    const results: ReturnType<Hooks[K]>[] = []
    for (const hook of [...((this.hooks[name] ?? []) as ((...args: unknown[]) => ReturnType<Hooks[K]>)[])]) {
      try {
        results.push(hook(...args))
      } catch (error) {
        console.error(error)
      }
    }
    return results
  }
}

export const PAGE: InjectionKey<Page> = Symbol('page')

export function usePage(): Page {
  const page = inject(PAGE)
  if (!page) throw new Error('Only a page and its components have a page.')
  return page
}

/** The title in the page's bar; can be read and set. */
export const pageTitle = () => usePage().title

type Register<K extends keyof Hooks> = (hook: Hooks[K]) => void
const register =
  <K extends keyof Hooks>(name: K): Register<K> =>
  (hook) =>
    usePage().on(name, hook)

export const onLoad = register('load')
export const onShow = register('show')
export const onHide = register('hide')
export const onUnload = register('unload')
/** Runs before the user reaches the end, so that the next rows can load in time. */
export const onNearEnd = register('nearEnd')
export const onReachBottom = register('reachBottom')
export const onPullDownRefresh = register('pullDownRefresh')
export const onShareAppMessage = register('shareAppMessage')
