// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import type { Envelope, ListPage } from '@/api'
import { dropRequest } from '@/api/answers/dropped'
import { readAddress } from '@/container'
import { PAGE, Page } from '@/container/page'
import { type PagedList, usePagedList } from './pagedList'

type Row = { id: number }
type Answer = Envelope<ListPage<Row>>

/** A server whose answers the test gives by hand, page by page. */
function openList(size = 20) {
  const server = { rows: Array.from({ length: 3 * size - 5 }, (_, at) => ({ id: at + 1 })) }
  const asked: { page: number; answer(): void; fail(): void; refuse(): void }[] = []
  const ask = (page: number) =>
    new Promise<Answer>((resolve, reject) => {
      const data = () => ({
        data: server.rows.slice((page - 1) * size, page * size),
        last_page: Math.ceil(server.rows.length / size),
        current_page: page,
        total: server.rows.length,
      })
      asked.push({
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
      list = usePagedList(ask, ({ id }) => id)
      return () => null
    },
  })
  app.provide(PAGE, page).mount(document.createElement('div'))
  close = () => app.unmount()
  const near = () => page.emit('nearEnd')
  const bottom = () => page.emit('reachBottom')
  return { server, asked, box, list, near, bottom, ids: () => list.rows.value.map(({ id }) => id) }
}
let close: (() => void) | undefined
afterEach(() => close?.())

const settled = () => new Promise((resolve) => setTimeout(resolve, 40))
const upTo = (last: number) => Array.from({ length: last }, (_, at) => at + 1)

test('a page that failed is asked for again, one page at a time, and no row comes twice', async () => {
  const { server, asked, list, bottom, ids } = openList()
  bottom()
  expect(asked).toHaveLength(0)
  void list.reload()
  asked[0]!.answer()
  await settled()
  server.rows.unshift({ id: 99 })
  for (const end of ['fail', 'refuse', 'answer'] as const) {
    bottom()
    bottom()
    asked.at(-1)![end]()
    await settled()
  }
  expect(ids()).toEqual(upTo(39))
  bottom()
  asked.at(-1)!.answer()
  await settled()
  bottom()
  expect(asked.map(({ page }) => page)).toEqual([1, 2, 2, 2, 3])
  expect(ids()).toEqual(upTo(55))
  expect(list.complete.value).toBe(true)
})

test('asks for more near its end, but for what failed only when the user pulls for it', async () => {
  const { asked, list, near, bottom } = openList()
  void list.reload()
  asked[0]!.answer()
  await settled()
  near()
  near()
  expect(asked).toHaveLength(2)
  asked[1]!.fail()
  await settled()
  near()
  expect([asked.length, list.failed.value]).toEqual([2, true])
  bottom()
  asked[2]!.answer()
  await settled()
  near()
  expect([asked.length, list.failed.value]).toEqual([4, false])
})

test('tells that it could not load, also when the answer will never come', async () => {
  const { asked, list } = openList()
  for (const end of [() => asked.at(-1)!.refuse(), dropRequest, () => asked.at(-1)!.answer()]) {
    const over = list.reload()
    void end()
    await over
    expect([list.failed.value, list.loaded.value]).toEqual(asked.length < 3 ? [true, false] : [false, true])
  }
})

test('only the answers to the latest load count', async () => {
  const { server, asked, list, ids } = openList()
  void list.reload()
  void list.restart()
  void list.reload()
  asked[2]!.answer()
  await settled()
  server.rows.splice(0, 20)
  asked[0]!.answer()
  asked[1]!.fail()
  await settled()
  expect(ids()).toEqual(upTo(20))
})

test('a reload brings back as much as the user looks at, and nothing is lost when it fails', async () => {
  const { asked, box, list, bottom, ids } = openList()
  void list.reload()
  asked[0]!.answer()
  await settled()
  bottom()
  asked[1]!.answer()
  await settled()

  void list.reload()
  expect(asked.splice(0).map(({ page }) => page)).toEqual([1, 2, 1])
  box.scrollTop = 2500
  void list.reload()
  expect(asked.map(({ page }) => page)).toEqual([1, 2])
  asked[0]!.fail()
  asked[1]!.answer()
  await settled()
  expect(ids()).toEqual(upTo(40))

  void list.reload()
  asked[2]!.answer()
  asked[3]!.fail()
  await settled()
  expect(ids()).toEqual(upTo(20))
  bottom()
  expect(asked.at(-1)!.page).toBe(2)
})

test('another question empties the list, also when it gets no answer', async () => {
  const { asked, list, ids } = openList()
  void list.reload()
  asked[0]!.answer()
  await settled()
  void list.restart()
  expect(ids()).toEqual(upTo(20))
  asked[1]!.refuse()
  await settled()
  expect([ids(), list.loaded.value]).toEqual([[], false])
})

test('after deletions, and after changes that move a row to the end, no row is passed over', async () => {
  const { server, asked, list, bottom, ids } = openList()
  void list.reload()
  asked[0]!.answer()
  await settled()
  bottom()
  asked[1]!.answer()
  await settled()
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
    bottom()
    asked.at(-1)!.answer()
    await settled()
  }
  expect(ids().sort((a, b) => a - b)).toEqual(server.rows.map(({ id }) => id).sort((a, b) => a - b))
})

test('a list whose end is near asks for the next page itself, until its list is gone', async () => {
  const { asked, box, list } = openList()
  box.scrollHeight = 1500
  void list.reload()
  asked[0]!.answer()
  await vi.waitFor(() => expect(asked).toHaveLength(2))
  close?.()
  close = undefined
  asked[1]!.answer()
  await settled()
  await nextTick()
  expect(asked).toHaveLength(2)
})
