import { computed, nextTick, onScopeDispose, type Ref, ref } from 'vue'
import { type Envelope, type ListPage, onRequestDropped, quietly } from '@/api'
import { isNearEnd, nextDrawing, onNearEnd, onReachBottom, usePage } from '@/container'

export interface PagedList<Row> {
  rows: Ref<Row[]>
  /** The first answer has come, so an empty list is really empty. */
  loaded: Ref<boolean>
  /** An answer is on its way. */
  asking: Ref<boolean>
  /** The latest load failed. */
  failed: Ref<boolean>
  /** There is no further page. */
  complete: Readonly<Ref<boolean>>
  /** Loads the same list again. The rows stay until the answer comes, and the scroll position is kept. */
  reload(): Promise<void>
  /** Loads another list, for example with a new filter. The former rows are removed when the request is answered or fails. */
  restart(): Promise<void>
  /** Loads the next page. Runs automatically near the end of the list. */
  next(): Promise<void>
  /** Updates a row that has changed on the server. It keeps its place, even if the server now sorts it elsewhere. */
  change(id: unknown, changed: Partial<Row>): void
  /** Removes a row that the server has deleted. */
  remove(id: unknown): Promise<void>
}

/**
 * A list that grows page by page, each row once. Only the answers to the latest load count.
 * `<ListEnd :list="list">暂无公告</ListEnd>` below the rows shows whether the list is empty, loading or failed.
 */
export function usePagedList<Row>(
  ask: (page: number) => Promise<Envelope<ListPage<Row>>>,
  idOf: (row: Row) => unknown,
  /** Whether the end of the list is near. Needed only for a list that scrolls in a box of its own. */
  hasRoom?: () => boolean,
): PagedList<Row> {
  const page = usePage()
  const rows = ref([]) as Ref<Row[]>
  const loaded = ref(false)
  const asking = ref(false)
  const failed = ref(false)
  /** `here`: the number of loaded pages. `all`: the number of pages on the server. */
  const here = ref(0)
  const all = ref(0)
  const complete = computed(() => here.value >= all.value)
  let pageSize = 1
  /** Rows removed or changed since the last fetch. As many unseen rows moved up into fetched pages, which are fetched again. */
  let left = 0
  let load = 0
  let giveUp: () => void
  onRequestDropped(() => giveUp?.())

  /** [] when a newer load has begun. Pages after a failed one are left out, so that no rows are missing in between. */
  async function fetchPages(first: number, count: number, quiet = rows.value.length > 0): Promise<ListPage<Row>[]> {
    const mine = load
    const leftBefore = left
    asking.value = true
    const askAll = () => Promise.all(Array.from({ length: count }, (_, at) => ask(first + at).catch(() => undefined)))
    const answers = await Promise.race([quiet ? quietly(askAll) : askAll(), new Promise<[]>((resolve) => (giveUp = () => resolve([])))])
    if (mine !== load) return []
    asking.value = false
    const missing = answers.findIndex((answer) => answer?.code !== 0)
    const pages = answers.slice(0, missing < 0 ? count : missing).map((answer) => answer!.data)
    if (pages.length) left -= leftBefore
    failed.value = !pages.length
    return pages
  }

  function show(former: Row[], pages: ListPage<Row>[], last: number) {
    const latest = pages.at(-1)!
    // With a total of 0 the rows of the former pages have gone too.
    const known = new Map((latest.total === 0 ? [] : former).map((row) => [idOf(row), row]))
    // Some lists answer with an empty record when there is nothing.
    for (const row of pages.flatMap(({ data }) => data ?? [])) if (!known.has(idOf(row))) known.set(idOf(row), row)
    rows.value = [...known.values()]
    here.value = last
    all.value = latest.last_page ?? 0
    pageSize = Math.max(pageSize, pages[0]!.data?.length ?? 0)
    loaded.value = true
    void fill()
  }

  /** Loads pages until the end is far enough below the visible part. */
  async function fill() {
    const mine = load
    await nextDrawing()
    if (mine !== load) return
    if (hasRoom ? hasRoom() : page.scrollBox && isNearEnd(page.scrollBox)) await next()
  }

  async function next() {
    if (asking.value || complete.value) return
    // Pages into which unseen rows have moved up are fetched again.
    const wanted = Math.max(1, here.value + 1 - Math.ceil(left / pageSize))
    const former = rows.value.length
    const pages = await fetchPages(wanted, 1)
    if (!pages.length) return
    show(rows.value, pages, wanted)
    if (pages[0]!.data?.length && rows.value.length === former) await next()
  }

  /** The number of pages from the top of the list to the visible part. */
  function pagesInUse() {
    const { scrollTop, clientHeight, scrollHeight } = page.scrollBox ?? { scrollTop: 0, clientHeight: 0, scrollHeight: 1 }
    return Math.max(1, Math.ceil((here.value * (scrollTop + clientHeight)) / scrollHeight))
  }

  async function reload() {
    load++
    all.value ||= 1
    const pages = await fetchPages(1, pagesInUse())
    if (pages.length) show([], pages, pages.length)
  }

  async function restart() {
    const mine = ++load
    const pages = await fetchPages(1, 1, false)
    if (mine !== load) return
    rows.value = []
    loaded.value = false
    here.value = 0
    all.value = 1
    await nextTick()
    // Reading the height makes the browser lay out the empty page, which scrolls it back to the start of the list.
    void page.scrollBox?.offsetHeight
    if (pages.length) show([], pages, 1)
  }

  function change(id: unknown, changed: Partial<Row>) {
    for (const row of rows.value) if (idOf(row) === id) Object.assign(row as object, changed)
    left++
  }

  function remove(id: unknown) {
    rows.value = rows.value.filter((row) => idOf(row) !== id)
    if (asking.value) return reload()
    left++
    return fill()
  }

  // After a failure only `onReachBottom` tries again, not every scroll.
  onNearEnd(() => void (failed.value || next()))
  onReachBottom(next)
  onScopeDispose(() => load++)
  return { rows, loaded, asking, failed, complete, reload, restart, next, change, remove }
}
