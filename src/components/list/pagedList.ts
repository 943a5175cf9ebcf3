import { computed, nextTick, onScopeDispose, type Ref, ref } from 'vue'
import { type Envelope, type ListPage, onRequestDropped, quietly } from '@/api'
import { isNearEnd, onNearEnd, onReachBottom, usePage, waitForDrawing } from '@/container'

export interface PagedList<Row> {
  rows: Ref<Row[]>
  /** The first answer has come, so an empty list is really empty. */
  loaded: Ref<boolean>
  /** An answer is on its way. */
  loading: Ref<boolean>
  /** The latest load failed. */
  failed: Ref<boolean>
  /** There is no further page. */
  complete: Readonly<Ref<boolean>>
  /** Loads the same list again. The rows stay until the answer comes, and the scroll position is kept. */
  reload(): Promise<void>
  /** Loads another list, for example with a new filter. The former rows are removed when the request is answered or fails. */
  restart(): Promise<void>
  /** Loads the next page. Runs automatically near the end of the list. */
  loadNext(): Promise<void>
  /** Updates a row that has changed on the server. It keeps its place, even if the server now sorts it elsewhere. */
  change(id: unknown, changes: Partial<Row>): void
  /** Removes a row that the server has deleted. */
  remove(id: unknown): Promise<void>
}

/**
 * A list that grows page by page, each row once. Only the answers to the latest load count.
 * `<ListEnd :list="list">暂无公告</ListEnd>` below the rows shows whether the list is empty, loading or failed.
 */
export function usePagedList<Row>(
  fetchPage: (page: number) => Promise<Envelope<ListPage<Row>>>,
  idOf: (row: Row) => unknown,
  /** Whether the end of the list is near. Needed only for a list that scrolls in a box of its own. */
  isEndNear?: () => boolean,
): PagedList<Row> {
  const page = usePage()
  const rows = ref([]) as Ref<Row[]>
  const loaded = ref(false)
  const loading = ref(false)
  const failed = ref(false)
  /** `loadedPages` is 0 before the first load, like `serverPages`: then scrolling loads nothing. */
  const loadedPages = ref(0)
  const serverPages = ref(0)
  const complete = computed(() => loadedPages.value >= serverPages.value)
  let pageSize = 1
  /** Rows removed or changed since the last fetch. As many unseen rows moved up into fetched pages, which are fetched again. */
  let shiftedRows = 0
  let latestLoad = 0
  let giveUp: () => void
  onRequestDropped(() => giveUp?.())

  /** [] when a newer load has begun. Pages after a failed one are left out, so that no rows are missing in between. */
  async function fetchPages(first: number, count: number, quiet = rows.value.length > 0): Promise<ListPage<Row>[]> {
    const thisLoad = latestLoad
    const shiftedBefore = shiftedRows
    loading.value = true
    const fetchAll = () => Promise.all(Array.from({ length: count }, (_, at) => fetchPage(first + at).catch(() => undefined)))
    const answers = await Promise.race([quiet ? quietly(fetchAll) : fetchAll(), new Promise<[]>((resolve) => (giveUp = () => resolve([])))])
    if (thisLoad !== latestLoad) return []
    loading.value = false
    const firstFailure = answers.findIndex((answer) => answer?.code !== 0)
    const pages = answers.slice(0, firstFailure < 0 ? count : firstFailure).map((answer) => answer!.data)
    if (pages.length) shiftedRows -= shiftedBefore
    failed.value = !pages.length
    return pages
  }

  function showPages(previousRows: Row[], pages: ListPage<Row>[], lastPage: number) {
    const latest = pages.at(-1)!
    // With a total of 0 the rows of the former pages have gone too.
    const rowsById = new Map((latest.total === 0 ? [] : previousRows).map((row) => [idOf(row), row]))
    // Some lists answer with an empty record when there is nothing.
    for (const row of pages.flatMap(({ data }) => data ?? [])) if (!rowsById.has(idOf(row))) rowsById.set(idOf(row), row)
    rows.value = [...rowsById.values()]
    loadedPages.value = lastPage
    serverPages.value = latest.last_page ?? 0
    pageSize = Math.max(pageSize, pages[0]!.data?.length ?? 0)
    loaded.value = true
    void fillScreen()
  }

  /** Loads pages until the end is far enough below the visible part. */
  async function fillScreen() {
    const thisLoad = latestLoad
    await waitForDrawing()
    if (thisLoad !== latestLoad) return
    if (isEndNear ? isEndNear() : page.scrollBox && isNearEnd(page.scrollBox)) await loadNext()
  }

  async function loadNext() {
    if (loading.value || complete.value) return
    // Pages into which unseen rows have moved up are fetched again.
    const nextPage = Math.max(1, loadedPages.value + 1 - Math.ceil(shiftedRows / pageSize))
    const previousCount = rows.value.length
    const pages = await fetchPages(nextPage, 1)
    if (!pages.length) return
    showPages(rows.value, pages, nextPage)
    if (pages[0]!.data?.length && rows.value.length === previousCount) await loadNext()
  }

  /** The number of pages from the top of the list to the visible part. */
  function pagesInUse() {
    const { scrollTop, clientHeight, scrollHeight } = page.scrollBox ?? { scrollTop: 0, clientHeight: 0, scrollHeight: 1 }
    return Math.max(1, Math.ceil((loadedPages.value * (scrollTop + clientHeight)) / scrollHeight))
  }

  async function reload() {
    latestLoad++
    serverPages.value ||= 1
    const pages = await fetchPages(1, pagesInUse())
    if (pages.length) showPages([], pages, pages.length)
  }

  async function restart() {
    const thisLoad = ++latestLoad
    const pages = await fetchPages(1, 1, false)
    if (thisLoad !== latestLoad) return
    rows.value = []
    loaded.value = false
    loadedPages.value = 0
    serverPages.value = 1
    await nextTick()
    // Reading the height makes the browser lay out the empty page, which scrolls it back to the start of the list.
    void page.scrollBox?.offsetHeight
    if (pages.length) showPages([], pages, 1)
  }

  function change(id: unknown, changes: Partial<Row>) {
    for (const row of rows.value) if (idOf(row) === id) Object.assign(row as object, changes)
    shiftedRows++
  }

  function remove(id: unknown) {
    rows.value = rows.value.filter((row) => idOf(row) !== id)
    if (loading.value) return reload()
    shiftedRows++
    return fillScreen()
  }

  // After a failure only `onReachBottom` tries again, not every scroll.
  onNearEnd(() => void (failed.value || loadNext()))
  onReachBottom(loadNext)
  onScopeDispose(() => latestLoad++)
  return { rows, loaded, loading, failed, complete, reload, restart, loadNext, change, remove }
}
