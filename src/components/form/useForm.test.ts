// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import type { Envelope } from '@/api'
import { dropRequest } from '@/api/answers/dropped'
import { REPEATED } from '@/api/answers/envelope'
import { nonceFor } from '@/api/answers/lost'
import { feedback, modals } from '@/container/feedback'
import { PAGE, Page } from '@/container/page'
import { mountedPages, openPages } from '@/container/stack'
import { dispatch, state } from '@/store'
import { changedList, changesIn } from './changes'
import { useForm } from './useForm'

vi.mock('@/api', () => import('@/api/answers/dropped'))

const answer = <T>(data: T, code = 0): Promise<Envelope<T>> => Promise.resolve({ code, msg: '', data })
const failure = () => Promise.reject(new Error())
const send = vi.fn(() => answer('saved'))
const saved = vi.fn()
type Form = ReturnType<typeof useForm>
/** `begin` is what the page does while it is created. */
function form(request?: Parameters<typeof useForm>[0], begin?: (opened: Form) => unknown) {
  const page = new Page(1, 'form', { title: '', load: async () => ({ default: {} }) }, {})
  page.scrollBox = document.createElement('div')
  let opened!: Form
  const app = createApp({
    setup() {
      opened = useForm(request)
      begin?.(opened)
      return () => null
    },
  })
  app.provide(PAGE, page).mount(document.createElement('div'))
  return { ...opened, page, tap: () => page.scrollBox!.click(), leave: () => app.unmount() }
}
beforeEach(() => void vi.clearAllMocks())

test('saves nothing before everything has arrived; a tap on save asks again for what is missing', async () => {
  const { load, submit } = form()
  const present = vi.fn(() => answer('there'))
  const missing = vi.fn<() => Promise<Envelope<string>>>(failure).mockReturnValueOnce(answer('refused', 1))
  const take = vi.fn()
  await Promise.all([load(present, vi.fn()), load(missing, take)])

  await submit(send, saved)
  expect(missing).toHaveBeenCalledTimes(2)
  expect(take).not.toHaveBeenCalled()
  missing.mockReturnValue(answer('late'))
  await submit(send, saved)
  expect(take).toHaveBeenCalledExactlyOnceWith('late')
  expect(present).toHaveBeenCalledOnce()
  expect(send).not.toHaveBeenCalled()

  await submit(send, saved)
  expect(saved).toHaveBeenCalledExactlyOnceWith('saved')
})

test('a form is not in sight before everything has arrived, though something failed to', async () => {
  const ask = vi.fn<() => Promise<Envelope<string>>>(failure)
  const { page } = form(undefined, ({ load }) => [load(ask, vi.fn()), load(() => answer('there'), vi.fn())])
  await new Promise(setImmediate)
  await page.loadFailure.value!.retry()
  expect(page.loadFailure.value).toBeDefined()
  ask.mockReturnValue(answer('late'))
  await page.loadFailure.value!.retry()
  expect(page.loadFailure.value).toBeUndefined()
  expect(ask).toHaveBeenCalledTimes(3)
})

test('what a form could not load later is asked for again at the first tap', async () => {
  const { load, tap, page } = form()
  const ask = vi.fn<() => Promise<Envelope<string>>>(failure)
  const take = vi.fn()
  await load(() => answer('there'), vi.fn())
  await load(ask, take)
  expect(page.loadFailure.value).toBeUndefined()
  feedback.toast.shown = false
  tap()
  expect(feedback.toast).toMatchObject({ shown: true, text: '加载失败，正在重新加载' })
  await new Promise(setImmediate)
  ask.mockReturnValue(answer('late'))
  tap()
  tap()
  await new Promise(setImmediate)
  tap()
  expect(ask).toHaveBeenCalledTimes(3)
  expect(take).toHaveBeenCalledExactlyOnceWith('late')
})

test('sends once for several taps, also while the page is closing', async () => {
  const { submit } = form()
  let closed = () => {}
  const closing = new Promise<void>((resolve) => (closed = resolve))
  const first = submit(send, () => closing)
  await submit(send, saved)
  await new Promise(setImmediate)
  await submit(send, saved)
  closed()
  await first
  expect(send).toHaveBeenCalledOnce()
})

test.each([
  ['refused', () => answer('no', 1)],
  ['failed', failure],
  ['incomplete', () => undefined],
])('a save that is %s leaves the form open for another', async (_name, first) => {
  const { submit } = form()
  await submit(first, saved)
  expect(saved).not.toHaveBeenCalled()
  await submit(send, saved)
  expect(saved).toHaveBeenCalledOnce()
})

test('a stored record is saved with what was changed on the form alone', async () => {
  const fields = { title: '', hours: ['9'], status: '1', mark: '', own: {} as Record<string, string> }
  const { load, submit, changes } = form(() => fields)
  const loaded = [{ status: 2 }, { title: '开庭', own: { 7: '甲', 8: '乙' } }].map((stored) =>
    load(
      () => answer(stored),
      () => Object.assign(fields, stored),
    ),
  )
  fields.mark = '带原件'
  await Promise.all(loaded)
  // Text typed while the answers were on their way counts as a change.
  expect(changes()).toEqual({ mark: '带原件' })

  Object.assign(fields, { title: '第二次开庭', status: '2', own: { 7: '甲', 8: '' } })
  fields.hours.push('14')
  expect(changes()).toEqual({ title: '第二次开庭', mark: '带原件', hours: ['9', '14'], own: { 8: '' } })
  await submit(send, saved)
  expect(changes()).toEqual({})
  fields.title = '开庭'
  expect(changes()).toEqual({ title: '开庭' })
})

test('what was sent when the answer was lost travels again, though it is as it was loaded by now', async () => {
  const fields = { title: '开庭', own: { 7: '甲', 8: '乙' } }
  const { submit, changes } = form(() => fields)
  Object.assign(fields, { title: '庭审', own: { 7: '丙', 8: '乙' } })
  await submit(failure, saved)
  expect(changes()).toEqual({ title: '庭审', own: { 7: '丙' } })
  Object.assign(fields, { title: '开庭', own: { 7: '甲', 8: '乙' } })
  expect(changes()).toEqual({ title: '开庭', own: { 7: '甲' } })
  await submit(send, saved)
  expect(changes()).toEqual({})
})

test('what a colleague has changed meanwhile is overwritten only if the user wants it', async () => {
  const fields = { mark: '', phone: '', title: '' }
  const stored = { data: { id: 5, mark: '旧', phone: '1', title: '' } }
  const { load, submit, changes } = form(() => fields)
  await load(
    () => answer(stored),
    ({ data }) => Object.assign(fields, { mark: data.mark, phone: data.phone }),
  )
  const save = async (choice?: 'cancel' | 'confirm') => {
    const done = submit(() => answer(changes()), saved)
    if (choice) {
      await vi.waitFor(() => expect(modals).toHaveLength(1))
      expect(modals[0]!.text).toContain('同事写的')
      modals.shift()!.answer(choice)
    }
    await done
  }
  stored.data = { ...stored.data, mark: '同事写的', phone: '2' }
  fields.mark = '自己写的'
  await save('cancel')
  expect(saved).not.toHaveBeenCalled()
  await save('confirm')
  expect(saved).toHaveBeenLastCalledWith({ mark: '自己写的' })

  // Nobody else has changed these fields since.
  fields.mark = '自己又写的'
  fields.title = '新'
  await save()
  expect(saved).toHaveBeenLastCalledWith({ mark: '自己又写的', title: '新' })
})

test('a list that a colleague has changed is merged without a question', async () => {
  const fields = { tags: [] as string[] }
  const stored = { data: { id: 5, tags: '甲' } }
  const { load, submit, changes } = form(() => fields)
  const tagsIn = ({ data }: typeof stored) => ({ tags: data.tags.split(',') })
  await load(
    () => answer(stored),
    (loaded) => Object.assign(fields, tagsIn(loaded)),
    tagsIn,
  )
  stored.data = { id: 5, tags: '甲,乙' }
  fields.tags = ['甲', '丙']
  await submit(() => answer(changes()), saved)
  expect(saved).toHaveBeenLastCalledWith({ tags: ['甲', '丙', '乙'] })
})

test('a field that a colleague has filled first is overwritten only if the user wants it', async () => {
  const fields = { day: '' }
  const stored = { id: 5, day: null as string | null }
  const { load, submit, changes } = form(() => fields)
  await load(() => answer({ ...stored }), vi.fn())
  stored.day = '2026-12-01'
  fields.day = '2026-12-24'
  const done = submit(() => answer(changes()), saved)
  await vi.waitFor(() => expect(modals).toHaveLength(1))
  modals.shift()!.answer('cancel')
  await done
  expect(saved).not.toHaveBeenCalled()
})

test('words inside a list are overwritten only if the user wants it; the rest of the list is merged', async () => {
  const fields = { own: { 7: '旧', 8: '旧', 9: ['a'] } }
  let own = { 7: '同事写的', 8: '旧', 9: ['a', 'b'] }
  const loaded = vi.fn(() => answer({ id: 5, own })).mockReturnValueOnce(answer({ id: 5, own: fields.own }))
  const { load, submit, changes } = form(() => fields)
  await load(
    loaded,
    () => undefined,
    ({ own }) => ({ own }),
  )
  fields.own = { 7: '旧', 8: '自己写的', 9: ['a', 'c'] }
  own = { ...own }
  await submit(() => answer(changes(), 1), saved)
  expect(changes()).toEqual({ own: { 7: '同事写的', 8: '自己写的', 9: ['a', 'c', 'b'] } })
  fields.own[7] = '也改了'
  const done = submit(send, saved)
  await vi.waitFor(() => expect(modals).toHaveLength(1))
  modals.shift()!.answer('cancel')
  await done
  expect(send).not.toHaveBeenCalled()
})

test('the number of a link travels with its kind, though it is the same', () => {
  const link = ['linktype', 'linkid']
  expect(changesIn({ linktype: 2, linkid: 5, title: '' }, { linktype: 1, linkid: 5 }, link)).toEqual({ linktype: 2, linkid: 5 })
  expect(changesIn({ linktype: '1', linkid: 5 }, { linktype: 1, linkid: '5' }, link)).toEqual({})
})

test.each<[string, { before: unknown[]; now: unknown; stored: unknown }, unknown]>([
  ['what both have changed', { before: [[1, 2, 3]], now: [1, 3, 4], stored: [1, 2, 5] }, [1, 4, 5]],
  ['the same change of both', { before: [[1, 2]], now: [1, 3], stored: [1, 3] }, [1, 3]],
  ['the first one', { before: [undefined], now: [1], stored: [] }, [1]],
  ['an addition that may be stored already', { before: [[1], [1, 2]], now: [1, 2], stored: [1] }, [1, 2]],
  ['one that was taken back since', { before: [[1], [1, 2]], now: [1], stored: [1, 2] }, [1]],
  [
    'fields and records of both',
    {
      before: [{ 1: { fee: 5, rate: 8 }, 2: { fee: 1 } }],
      now: { 1: { fee: 6, rate: 8 }, 3: {} },
      stored: { 1: { fee: 5, rate: 9 }, 2: {}, 4: {} },
    },
    { 1: { fee: 6, rate: 9 }, 3: {}, 4: {} },
  ],
])('a list that travels whole keeps %s', (_name, { before, now, stored }, expected) => {
  expect(changedList(now, before, stored)).toEqual(expected)
})

test('a record that was made though the answer was lost is changed by the next save; a form that makes another one asks first', async () => {
  const fields = { title: '开庭', mark: '' }
  const { submit, changes } = form(() => fields)
  const repeated = (): Promise<Envelope<object>> => Promise.resolve({ code: 1, msg: REPEATED, data: { id: 7 } })
  fields.title = '庭审'
  await submit(failure, saved)
  fields.mark = '带原件'
  const tell = vi.fn()
  await submit((id) => (id === '7' ? answer(changes()) : repeated()), saved, tell)
  expect(saved).toHaveBeenCalledExactlyOnceWith({ mark: '带原件' })
  expect(tell).toHaveBeenCalledExactlyOnceWith({ mark: '带原件' }, '7')

  for (const [choice, outcome] of [
    ['cancel', { id: 7 }],
    ['confirm', { id: 8 }],
  ] as const) {
    const create = vi.fn(repeated)
    const done = submit(create, saved)
    await vi.waitFor(() => expect(modals).toHaveLength(1))
    create.mockReturnValue(answer({ id: 8 }))
    modals.shift()!.answer(choice)
    await done
    expect(saved).toHaveBeenLastCalledWith(outcome)
  }
})

test('saves without an answer, or whose next page does not open, count as one record until another is begun', async () => {
  dispatch('set_user_info', { ...state.user_info, token: 'valid' })
  const { submit, beginAnother } = form()
  const nonces: unknown[] = []
  const lose = (content: string) =>
    submit(() => {
      const { nonce, answerLost } = nonceFor('post', 'recordsub', content)
      nonces.push(nonce)
      answerLost()
      return failure()
    }, saved)
  await lose('阅卷')
  await lose('阅卷笔录')
  beginAnother()
  await lose('复印')
  const accept = (opened: boolean) =>
    submit(
      () => {
        nonces.push(nonceFor('post', 'recordsub', '归档').nonce)
        return send()
      },
      () => opened,
    )
  await accept(false)
  await accept(true)
  await accept(true)
  expect(nonces.map((nonce) => nonces.indexOf(nonce))).toEqual([0, 0, 2, 2, 2, 5])
})

test('a save whose request was dropped does not block the next one', async () => {
  const { submit } = form()
  void submit(dropRequest, saved)
  await new Promise(setImmediate)
  await submit(send, saved)
  expect(saved).toHaveBeenCalledOnce()
})

test('a save that comes through after the form was left opens nothing, but is told, and shows in the list below', async () => {
  const list = new Page(0, 'list', { title: '', load: async () => ({ default: {} }) }, {})
  const emit = vi.spyOn(list, 'emit')
  openPages.value = [list, list]
  const { submit, leave } = form()
  const tell = vi.fn(() => expect(emit).not.toHaveBeenCalled())
  const done = submit(send, saved, tell)
  openPages.value = [list]
  leave()
  await done
  expect(send).toHaveBeenCalledOnce()
  expect(saved).not.toHaveBeenCalled()
  expect(tell).toHaveBeenCalledExactlyOnceWith('saved', undefined)
  expect(emit).toHaveBeenCalledExactlyOnceWith('show')
})

test('a form that another page covers when its save has come leads on when it is in front again', async () => {
  const { submit, page } = form()
  const notice = new Page(2, 'notice', { title: '', load: async () => ({ default: {} }) }, {})
  mountedPages.push(page, notice)
  openPages.value = [page, notice]
  const done = submit(send, saved)
  await new Promise(setImmediate)
  expect(saved).not.toHaveBeenCalled()
  openPages.value = [page]
  page.emit('show')
  await done
  expect(saved).toHaveBeenCalledOnce()
})
