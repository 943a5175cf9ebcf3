import { type Ref, ref } from 'vue'
import { type Envelope, type ListPage, onRequestDropped } from '@/api'
import { nextDrawing, onReachBottom, usePage } from '@/container'

export interface PagedList<Row> {
  rows: Ref<Row[]>
  /** The first answer has come: an empty list is empty now, not on its way. */
  loaded: Ref<boolean>
  /** Asks for the first page again; the rows stay until it arrives. */
  reload(): Promise<void>
  /** Asks for the next page; the page's bottom does so by itself. */
  next(): Promise<void>
}

/** A list that grows page by page, each row once. Only the answers to the latest load count. */
export function usePagedList<Row>(
  ask: (page: number) => Promise<Envelope<ListPage<Row>>>,
  idOf: (row: Row) => unknown,
  /** Whether there is room for more; a list that scrolls in a box of its own tells by itself. */
  hasRoom?: () => boolean,
): PagedList<Row> {
  const page = usePage()
  const rows = ref([]) as Ref<Row[]>
  const loaded = ref(false)
  let last = 0
  let more = true
  let asking = false
  let load = 0

  function take({ data, last_page }: ListPage<Row>) {
    const former = last ? rows.value : []
    const known = new Set(former.map(idOf))
    rows.value = [...former, ...data.filter((row) => !known.has(idOf(row)))]
    last++
    more = last < last_page
    loaded.value = true
  }

  async function next() {
    if (asking || !more) return
    asking = true
    const mine = load
    const answer = await ask(last + 1).catch(() => undefined)
    if (mine !== load) return
    asking = false
    if (answer?.code !== 0) return
    take(answer.data)
    await nextDrawing()
    // A short page has no bottom to come to.
    if (hasRoom ? hasRoom() : page.box && page.box.scrollHeight <= page.box.clientHeight) await next()
  }

  function reload() {
    load++
    last = 0
    more = true
    asking = false
    return next()
  }

  onReachBottom(next)
  onRequestDropped(() => (asking = false))
  return { rows, loaded, reload, next }
}
