// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import type { Envelope, ListPage } from '@/api'
import { dropRequest } from '@/api/answers/droppedRequests'
import { readAddress } from '@/container'
import { PAGE, Page } from '@/container/page'
import { type PagedList, usePagedList } from './pagedList'

type Row = { id: number }
type Answer = Envelope<ListPage<Row>>

/** A server whose answers the test gives by hand, page by page. */
function openList(size = 20) {
  const server = { rows: Array.from({ length: 3 * size - 5 }, (_, at) => ({ id: at + 1 })) }
  const requests: { page: number; answer(): void; fail(): void; refuse(): void }[] = []
  const fetchPage = (page: number) =>
    new Promise<Answer>((resolve, reject) => {
      const data = () => ({
        data: server.rows.slice((page - 1) * size, page * size),
        last_page: Math.ceil(server.rows.length / size),
        current_page: page,
        total: server.rows.length,
      })
      requests.push({
        page,
        answer: () => resolve({ code: 0, msg: '', data: data() }),
        fail: () => reject(new Error('offline')),
        refuse: () => resolve({ code: 1, msg: '', data: data() }),
      })
    })
  const page = new Page(1, readAddress('list').path, { title: '', load: async () => ({ default: {} }) }, {})
  const box = { scrollTop: 0, clientHeight: 800, scrollHeight: 4000, offsetHeight: 800 }
  page.scrollBox = box as HTMLElement
  let list!: PagedList<Row>
  const app = createApp({
    setup() {
      list = usePagedList(fetchPage, ({ id }) => id)
      return () => null
    },
  })
  app.provide(PAGE, page).mount(document.createElement('div'))
  unmount = () => app.unmount()
  const scrollNearEnd = () => page.emit('nearEnd')
  const scrollToEnd = () => page.emit('reachBottom')
  return { server, requests, box, list, scrollNearEnd, scrollToEnd, ids: () => list.rows.value.map(({ id }) => id) }
}
let unmount: (() => void) | undefined
afterEach(() => unmount?.())

const settle = () => new Promise((resolve) => setTimeout(resolve, 40))
const upTo = (last: number) => Array.from({ length: last }, (_, at) => at + 1)

test('a page that failed to load is requested again, and no row is listed twice', async () => {
  const { server, requests, list, scrollToEnd, ids } = openList()
  scrollToEnd()
  expect(requests).toHaveLength(0)
  void list.reload()
  requests[0]!.answer()
  await settle()
  server.rows.unshift({ id: 99 })
  for (const end of ['fail', 'refuse', 'answer'] as const) {
    scrollToEnd()
    scrollToEnd()
    requests.at(-1)![end]()
    await settle()
  }
  expect(ids()).toEqual(upTo(39))
  scrollToEnd()
  requests.at(-1)!.answer()
  await settle()
  scrollToEnd()
  expect(requests.map(({ page }) => page)).toEqual([1, 2, 2, 2, 3])
  expect(ids()).toEqual(upTo(55))
  expect(list.complete.value).toBe(true)
})

test('a list loads more near its end, but repeats a failed page only when the user scrolls to the end', async () => {
  const { requests, list, scrollNearEnd, scrollToEnd } = openList()
  void list.reload()
  requests[0]!.answer()
  await settle()
  scrollNearEnd()
  scrollNearEnd()
  expect(requests).toHaveLength(2)
  requests[1]!.fail()
  await settle()
  scrollNearEnd()
  expect([requests.length, list.failed.value]).toEqual([2, true])
  scrollToEnd()
  requests[2]!.answer()
  await settle()
  scrollNearEnd()
  expect([requests.length, list.failed.value]).toEqual([4, false])
})

test('a list reports that it could not load, also when its request was dropped', async () => {
  const { requests, list } = openList()
  for (const end of [() => requests.at(-1)!.refuse(), dropRequest, () => requests.at(-1)!.answer()]) {
    const loading = list.reload()
    void end()
    await loading
    expect([list.failed.value, list.loaded.value]).toEqual(requests.length < 3 ? [true, false] : [false, true])
  }
})

test('only the answers to the latest load count', async () => {
  const { server, requests, list, ids } = openList()
  void list.reload()
  void list.restart()
  void list.reload()
  requests[2]!.answer()
  await settle()
  server.rows.splice(0, 20)
  requests[0]!.answer()
  requests[1]!.fail()
  await settle()
  expect(ids()).toEqual(upTo(20))
})

test('a reload loads all pages down to the scroll position, and a failed page leaves no gap', async () => {
  const { requests, box, list, scrollToEnd, ids } = openList()
  void list.reload()
  requests[0]!.answer()
  await settle()
  scrollToEnd()
  requests[1]!.answer()
  await settle()

  void list.reload()
  expect(requests.splice(0).map(({ page }) => page)).toEqual([1, 2, 1])
  box.scrollTop = 2500
  void list.reload()
  expect(requests.map(({ page }) => page)).toEqual([1, 2])
  requests[0]!.fail()
  requests[1]!.answer()
  await settle()
  expect(ids()).toEqual(upTo(40))

  void list.reload()
  requests[2]!.answer()
  requests[3]!.fail()
  await settle()
  expect(ids()).toEqual(upTo(20))
  scrollToEnd()
  expect(requests.at(-1)!.page).toBe(2)
})

test('restart() empties the list, even if the new request is refused', async () => {
  const { requests, list, ids } = openList()
  void list.reload()
  requests[0]!.answer()
  await settle()
  void list.restart()
  expect(ids()).toEqual(upTo(20))
  requests[1]!.refuse()
  await settle()
  expect([ids(), list.loaded.value]).toEqual([[], false])
})

test('no row is skipped after other rows were deleted or moved to the end', async () => {
  const { server, requests, list, scrollToEnd, ids } = openList()
  void list.reload()
  requests[0]!.answer()
  await settle()
  scrollToEnd()
  requests[1]!.answer()
  await settle()
  for (const id of [3, 4, 40]) {
    server.rows = server.rows.filter((row) => row.id !== id)
    await list.remove(id)
  }
  for (const id of [5, 6]) {
    server.rows.push(
      ...server.rows.splice(
        server.rows.findIndex((row) => row.id === id),
        1,
      ),
    )
    list.change(id, {})
  }
  while (!list.complete.value) {
    scrollToEnd()
    requests.at(-1)!.answer()
    await settle()
  }
  expect(ids().sort((a, b) => a - b)).toEqual(server.rows.map(({ id }) => id).sort((a, b) => a - b))
})

test('a short list loads the next page by itself, until it is unmounted', async () => {
  const { requests, box, list } = openList()
  box.scrollHeight = 1500
  void list.reload()
  requests[0]!.answer()
  await vi.waitFor(() => expect(requests).toHaveLength(2))
  unmount?.()
  unmount = undefined
  requests[1]!.answer()
  await settle()
  await nextTick()
  expect(requests).toHaveLength(2)
})
