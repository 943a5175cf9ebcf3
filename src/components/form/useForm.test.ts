// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import type { Envelope } from '@/api'
import { dropRequest } from '@/api/answers/droppedRequests'
import { REPEATED_REQUEST } from '@/api/answers/envelope'
import { nonceFor } from '@/api/answers/nonces'
import { feedback, modals } from '@/container/feedback'
import { PAGE, Page } from '@/container/page'
import { mountedPages, openPages } from '@/container/stack'
import { dispatch, state } from '@/store'
import { changesIn, mergeChanges } from './changes'
import { useForm } from './useForm'

vi.mock('@/api', () => import('@/api/answers/droppedRequests'))

const answer = <T>(data: T, code = 0): Promise<Envelope<T>> => Promise.resolve({ code, msg: '', data })
const failure = () => Promise.reject(new Error())
const send = vi.fn(() => answer('saved'))
const closeForm = vi.fn()
type Form = ReturnType<typeof useForm>
/** `onSetup` is what the page does while it is created. */
function openForm(getFormData?: Parameters<typeof useForm>[0], onSetup?: (form: Form) => unknown) {
  const page = new Page(1, 'form', { title: '', load: async () => ({ default: {} }) }, {})
  page.scrollBox = document.createElement('div')
  let openedForm!: Form
  const app = createApp({
    setup() {
      openedForm = useForm(getFormData)
      onSetup?.(openedForm)
      return () => null
    },
  })
  app.provide(PAGE, page).mount(document.createElement('div'))
  return { ...openedForm, page, tap: () => page.scrollBox!.click(), leave: () => app.unmount() }
}
beforeEach(() => void vi.clearAllMocks())

test('a form saves nothing until its data are loaded, and a tap on save loads missing data again', async () => {
  const { load, submit } = openForm()
  const loadedRequest = vi.fn(() => answer('there'))
  const failingRequest = vi.fn<() => Promise<Envelope<string>>>(failure).mockReturnValueOnce(answer('refused', 1))
  const fillForm = vi.fn()
  await Promise.all([load(loadedRequest, vi.fn()), load(failingRequest, fillForm)])

  await submit(send, closeForm)
  expect(failingRequest).toHaveBeenCalledTimes(2)
  expect(fillForm).not.toHaveBeenCalled()
  failingRequest.mockReturnValue(answer('late'))
  await submit(send, closeForm)
  expect(fillForm).toHaveBeenCalledExactlyOnceWith('late')
  expect(loadedRequest).toHaveBeenCalledOnce()
  expect(send).not.toHaveBeenCalled()

  await submit(send, closeForm)
  expect(closeForm).toHaveBeenCalledExactlyOnceWith('saved')
})

test('a form stays hidden until all its data are loaded, even after a failure', async () => {
  const fetchData = vi.fn<() => Promise<Envelope<string>>>(failure)
  const { page } = openForm(undefined, ({ load }) => [load(fetchData, vi.fn()), load(() => answer('there'), vi.fn())])
  await new Promise(setImmediate)
  await page.loadFailure.value!.retry()
  expect(page.loadFailure.value).toBeDefined()
  fetchData.mockReturnValue(answer('late'))
  await page.loadFailure.value!.retry()
  expect(page.loadFailure.value).toBeUndefined()
  expect(fetchData).toHaveBeenCalledTimes(3)
})

test('data that an open form failed to load are requested again at the next tap', async () => {
  const { load, tap, page } = openForm()
  const fetchData = vi.fn<() => Promise<Envelope<string>>>(failure)
  const fillForm = vi.fn()
  await load(() => answer('there'), vi.fn())
  await load(fetchData, fillForm)
  expect(page.loadFailure.value).toBeUndefined()
  feedback.toast.isVisible = false
  tap()
  expect(feedback.toast).toMatchObject({ isVisible: true, text: '加载失败，正在重新加载' })
  await new Promise(setImmediate)
  fetchData.mockReturnValue(answer('late'))
  tap()
  tap()
  await new Promise(setImmediate)
  tap()
  expect(fetchData).toHaveBeenCalledTimes(3)
  expect(fillForm).toHaveBeenCalledExactlyOnceWith('late')
})

test('several taps on save send one request, also while the page is closing', async () => {
  const { submit } = openForm()
  let finishClosing = () => {}
  const closing = new Promise<void>((resolve) => (finishClosing = resolve))
  const first = submit(send, () => closing)
  await submit(send, closeForm)
  await new Promise(setImmediate)
  await submit(send, closeForm)
  finishClosing()
  await first
  expect(send).toHaveBeenCalledOnce()
})

test.each([
  ['refused', () => answer('no', 1)],
  ['failed', failure],
  ['incomplete', () => undefined],
])('a save that is %s leaves the form open for another', async (_name, first) => {
  const { submit } = openForm()
  await submit(first, closeForm)
  expect(closeForm).not.toHaveBeenCalled()
  await submit(send, closeForm)
  expect(closeForm).toHaveBeenCalledOnce()
})

test('changes() holds only the fields that the user has changed', async () => {
  const fields = { title: '', hours: ['9'], status: '1', mark: '', own: {} as Record<string, string> }
  const { load, submit, changes } = openForm(() => fields)
  const loads = [{ status: 2 }, { title: '开庭', own: { 7: '甲', 8: '乙' } }].map((storedRecord) =>
    load(
      () => answer(storedRecord),
      () => Object.assign(fields, storedRecord),
    ),
  )
  fields.mark = '带原件'
  await Promise.all(loads)
  // Text typed while the answers were on their way counts as a change.
  expect(changes()).toEqual({ mark: '带原件' })

  Object.assign(fields, { title: '第二次开庭', status: '2', own: { 7: '甲', 8: '' } })
  fields.hours.push('14')
  expect(changes()).toEqual({ title: '第二次开庭', mark: '带原件', hours: ['9', '14'], own: { 8: '' } })
  await submit(send, closeForm)
  expect(changes()).toEqual({})
  fields.title = '开庭'
  expect(changes()).toEqual({ title: '开庭' })
})

test('a field whose save got no answer is sent again, even if it has its loaded value again', async () => {
  const fields = { title: '开庭', own: { 7: '甲', 8: '乙' } }
  const { submit, changes } = openForm(() => fields)
  Object.assign(fields, { title: '庭审', own: { 7: '丙', 8: '乙' } })
  await submit(failure, closeForm)
  expect(changes()).toEqual({ title: '庭审', own: { 7: '丙' } })
  Object.assign(fields, { title: '开庭', own: { 7: '甲', 8: '乙' } })
  expect(changes()).toEqual({ title: '开庭', own: { 7: '甲' } })
  await submit(send, closeForm)
  expect(changes()).toEqual({})
})

test('what a colleague has changed meanwhile is overwritten only if the user wants it', async () => {
  const fields = { mark: '', phone: '', title: '' }
  const storedRecord = { data: { id: 5, mark: '旧', phone: '1', title: '' } }
  const { load, submit, changes } = openForm(() => fields)
  await load(
    () => answer(storedRecord),
    ({ data }) => Object.assign(fields, { mark: data.mark, phone: data.phone }),
  )
  const save = async (choice?: 'cancel' | 'confirm') => {
    const saving = submit(() => answer(changes()), closeForm)
    if (choice) {
      await vi.waitFor(() => expect(modals).toHaveLength(1))
      expect(modals[0]!.text).toContain('同事写的')
      modals.shift()!.answer(choice)
    }
    await saving
  }
  storedRecord.data = { ...storedRecord.data, mark: '同事写的', phone: '2' }
  fields.mark = '自己写的'
  await save('cancel')
  expect(closeForm).not.toHaveBeenCalled()
  await save('confirm')
  expect(closeForm).toHaveBeenLastCalledWith({ mark: '自己写的' })

  // Nobody else has changed these fields since.
  fields.mark = '自己又写的'
  fields.title = '新'
  await save()
  expect(closeForm).toHaveBeenLastCalledWith({ mark: '自己又写的', title: '新' })
})

test('a list that a colleague has changed is merged without a question', async () => {
  const fields = { tags: [] as string[] }
  const storedRecord = { data: { id: 5, tags: '甲' } }
  const { load, submit, changes } = openForm(() => fields)
  const tagsIn = ({ data }: typeof storedRecord) => ({ tags: data.tags.split(',') })
  await load(
    () => answer(storedRecord),
    (loaded) => Object.assign(fields, tagsIn(loaded)),
    tagsIn,
  )
  storedRecord.data = { id: 5, tags: '甲,乙' }
  fields.tags = ['甲', '丙']
  await submit(() => answer(changes()), closeForm)
  expect(closeForm).toHaveBeenLastCalledWith({ tags: ['甲', '丙', '乙'] })
})

test('a field that a colleague has filled first is overwritten only if the user wants it', async () => {
  const fields = { day: '' }
  const storedRecord = { id: 5, day: null as string | null }
  const { load, submit, changes } = openForm(() => fields)
  await load(() => answer({ ...storedRecord }), vi.fn())
  storedRecord.day = '2026-12-01'
  fields.day = '2026-12-24'
  const saving = submit(() => answer(changes()), closeForm)
  await vi.waitFor(() => expect(modals).toHaveLength(1))
  modals.shift()!.answer('cancel')
  await saving
  expect(closeForm).not.toHaveBeenCalled()
})

test('words inside a list are overwritten only if the user wants it; the rest of the list is merged', async () => {
  const fields = { own: { 7: '旧', 8: '旧', 9: ['a'] } }
  let storedOwn = { 7: '同事写的', 8: '旧', 9: ['a', 'b'] }
  const fetchData = vi.fn(() => answer({ id: 5, own: storedOwn })).mockReturnValueOnce(answer({ id: 5, own: fields.own }))
  const { load, submit, changes } = openForm(() => fields)
  await load(
    fetchData,
    () => undefined,
    ({ own }) => ({ own }),
  )
  fields.own = { 7: '旧', 8: '自己写的', 9: ['a', 'c'] }
  storedOwn = { ...storedOwn }
  await submit(() => answer(changes(), 1), closeForm)
  expect(changes()).toEqual({ own: { 7: '同事写的', 8: '自己写的', 9: ['a', 'c', 'b'] } })
  fields.own[7] = '也改了'
  const saving = submit(send, closeForm)
  await vi.waitFor(() => expect(modals).toHaveLength(1))
  modals.shift()!.answer('cancel')
  await saving
  expect(send).not.toHaveBeenCalled()
})

test('linktype and linkid are sent together, even if only one of them has changed', () => {
  const link = ['linktype', 'linkid']
  expect(changesIn({ linktype: 2, linkid: 5, title: '' }, { linktype: 1, linkid: 5 }, link)).toEqual({ linktype: 2, linkid: 5 })
  expect(changesIn({ linktype: '1', linkid: 5 }, { linktype: 1, linkid: '5' }, link)).toEqual({})
})

test.each<[string, { previousValues: unknown[]; currentValue: unknown; storedValue: unknown }, unknown]>([
  ['what both have changed', { previousValues: [[1, 2, 3]], currentValue: [1, 3, 4], storedValue: [1, 2, 5] }, [1, 4, 5]],
  ['the same change of both', { previousValues: [[1, 2]], currentValue: [1, 3], storedValue: [1, 3] }, [1, 3]],
  ['the first entry', { previousValues: [undefined], currentValue: [1], storedValue: [] }, [1]],
  ['an addition that may be stored already', { previousValues: [[1], [1, 2]], currentValue: [1, 2], storedValue: [1] }, [1, 2]],
  ['the removal of such an addition', { previousValues: [[1], [1, 2]], currentValue: [1], storedValue: [1, 2] }, [1]],
  [
    'fields and records of both',
    {
      previousValues: [{ 1: { fee: 5, rate: 8 }, 2: { fee: 1 } }],
      currentValue: { 1: { fee: 6, rate: 8 }, 3: {} },
      storedValue: { 1: { fee: 5, rate: 9 }, 2: {}, 4: {} },
    },
    { 1: { fee: 6, rate: 9 }, 3: {}, 4: {} },
  ],
])('merging the changes of two people to a list keeps %s', (_name, { previousValues, currentValue, storedValue }, expected) => {
  expect(mergeChanges(currentValue, previousValues, storedValue)).toEqual(expected)
})

test('after a lost answer, the next save changes the stored record instead of creating a second one', async () => {
  const fields = { title: '开庭', mark: '' }
  const { submit, changes } = openForm(() => fields)
  const answerRepeated = (): Promise<Envelope<object>> => Promise.resolve({ code: 1, msg: REPEATED_REQUEST, data: { id: 7 } })
  fields.title = '庭审'
  await submit(failure, closeForm)
  fields.mark = '带原件'
  const onSaved = vi.fn()
  await submit((id) => (id === '7' ? answer(changes()) : answerRepeated()), closeForm, onSaved)
  expect(closeForm).toHaveBeenCalledExactlyOnceWith({ mark: '带原件' })
  expect(onSaved).toHaveBeenCalledExactlyOnceWith({ mark: '带原件' }, '7')

  for (const [choice, outcome] of [
    ['cancel', { id: 7 }],
    ['confirm', { id: 8 }],
  ] as const) {
    const create = vi.fn(answerRepeated)
    const saving = submit(create, closeForm)
    await vi.waitFor(() => expect(modals).toHaveLength(1))
    create.mockReturnValue(answer({ id: 8 }))
    modals.shift()!.answer(choice)
    await saving
    expect(closeForm).toHaveBeenLastCalledWith(outcome)
  }
})

test('repeated saves of a new record share one nonce until the form begins another record', async () => {
  dispatch('set_user_info', { ...state.user_info, token: 'valid' })
  const { submit, beginAnother } = openForm()
  const nonces: unknown[] = []
  const lose = (content: string) =>
    submit(() => {
      const { nonce, onAnswerLost } = nonceFor('post', 'recordsub', content)
      nonces.push(nonce)
      onAnswerLost()
      return failure()
    }, closeForm)
  await lose('阅卷')
  await lose('阅卷笔录')
  beginAnother()
  await lose('复印')
  const accept = (hasOpened: boolean) =>
    submit(
      () => {
        nonces.push(nonceFor('post', 'recordsub', '归档').nonce)
        return send()
      },
      () => hasOpened,
    )
  await accept(false)
  await accept(true)
  await accept(true)
  expect(nonces.map((nonce) => nonces.indexOf(nonce))).toEqual([0, 0, 2, 2, 2, 5])
})

test('a save whose request was dropped does not block the next one', async () => {
  const { submit } = openForm()
  void submit(dropRequest, closeForm)
  await new Promise(setImmediate)
  await submit(send, closeForm)
  expect(closeForm).toHaveBeenCalledOnce()
})

test('a save that succeeds after the user has left the form opens no page, but refreshes the list below', async () => {
  const list = new Page(0, 'list', { title: '', load: async () => ({ default: {} }) }, {})
  const emit = vi.spyOn(list, 'emit')
  openPages.value = [list, list]
  const { submit, leave } = openForm()
  const onSaved = vi.fn(() => expect(emit).not.toHaveBeenCalled())
  const saving = submit(send, closeForm, onSaved)
  openPages.value = [list]
  leave()
  await saving
  expect(send).toHaveBeenCalledOnce()
  expect(closeForm).not.toHaveBeenCalled()
  expect(onSaved).toHaveBeenCalledExactlyOnceWith('saved', undefined)
  expect(emit).toHaveBeenCalledExactlyOnceWith('show')
})

test('a form that another page covers when it is saved closes once it is visible again', async () => {
  const { submit, page } = openForm()
  const notice = new Page(2, 'notice', { title: '', load: async () => ({ default: {} }) }, {})
  mountedPages.push(page, notice)
  openPages.value = [page, notice]
  const saving = submit(send, closeForm)
  await new Promise(setImmediate)
  expect(closeForm).not.toHaveBeenCalled()
  openPages.value = [page]
  page.emit('show')
  await saving
  expect(closeForm).toHaveBeenCalledOnce()
})
