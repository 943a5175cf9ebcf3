// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { dropRequest, onRequestDropped } from '@/api/answers/droppedRequests'
import { type CreationNonces, sendCreation } from '@/api/answers/nonces'
import { linkTo } from '@/container'
import { feedback, modals, resetLoading } from '@/container/feedback'
import { type HttpAnswer, request } from '@/phone/http'
import { dispatch, state } from '@/store'
import { cookieStorage } from '@/store/cookies'
import { quietly } from './quiet'
import { serve } from './serve'
import { upload } from './upload'

vi.mock('@/phone/http')
vi.mock('@/container', async (original) => ({ ...(await original<object>()), linkTo: vi.fn() }))

const http = vi.mocked(request)
const body = (code: number, msg = '', data: unknown = null) => ({ code, msg, data })
const answer = (status: number, body: unknown, headers = {}): HttpAnswer => ({ status, headers, body })
const tick = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

/** Whether the request has resolved, has rejected or still waits. */
async function outcome(promise: Promise<unknown>) {
  let how = 'waits'
  promise.then(() => (how = 'resolves')).catch(() => (how = 'rejects'))
  await tick()
  return how
}

/** Requests whose answers the test gives one by one. */
function holdAnswers() {
  const answers: ((answer: HttpAnswer | Error) => Promise<unknown>)[] = []
  http.mockImplementation(
    () =>
      new Promise((resolve, reject) => {
        answers.push((result) => {
          result instanceof Error ? reject(result) : resolve(result)
          return tick()
        })
      }),
  )
  return answers
}

vi.useFakeTimers()
beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  for (const dialog of modals.splice(0)) dialog.answer('dismiss')
  await tick(5000)
  vi.clearAllMocks()
  dispatch('set_user_info', { login: true, token: 'mine' })
})

const failure = '网络不流畅，请稍后再试'
const oops = 'Oops~操作出现异常！'

it.each<[string, HttpAnswer | Error, { outcome: string; toast?: string; dialog?: string }]>([
  ['lawcases/list', answer(200, body(0)), { outcome: 'resolves' }],
  ['lawcases/list', answer(200, body(0, '保存成功')), { outcome: 'resolves', toast: '保存成功' }],
  ['lawcases/list', answer(200, body(1, '无权限')), { outcome: 'resolves', dialog: '无权限' }],
  ['lawcases/list', answer(200, body(2, '请重新登录')), { outcome: 'waits', dialog: '请重新登录' }],
  ['user/apploginByWx', answer(200, body(1, '未注册')), { outcome: 'resolves', dialog: '未注册 注册账号 账号登录' }],
  ['lawcases/list', answer(500, body(1, '服务器维护')), { outcome: 'rejects', dialog: '服务器维护' }],
  ['lawcases/list', answer(502, '<html>'), { outcome: 'rejects', dialog: oops }],
  ['lawcases/list', answer(200, '<html>'), { outcome: 'rejects', dialog: oops }],
  ['lawcases/list', new Error('offline'), { outcome: 'rejects', toast: failure }],
  ['aiChat/2.0', answer(502, null), { outcome: 'waits' }],
  ['aiChat/2.0', answer(500, body(1, '次数已用完')), { outcome: 'waits', dialog: '次数已用完' }],
  ['aiChat/2.0', new Error('offline'), { outcome: 'waits' }],
])('a request to %s shows the message that fits the answer %o', async (path, result, expected) => {
  result instanceof Error ? http.mockRejectedValue(result) : http.mockResolvedValue(result)
  const how = await outcome(serve('get', path))
  await tick(100)
  const dialog = modals.map(({ text, confirm, cancel }) => [text, confirm, cancel].filter(Boolean).join(' ')).join()
  expect({ outcome: how, toast: feedback.toast.isVisible ? feedback.toast.text : undefined, dialog: dialog || undefined }).toEqual({
    toast: undefined,
    dialog: undefined,
    ...expected,
  })
  expect(feedback.loading.isVisible).toBe(false)
})

it('sends data in the address of a GET and in the body of all others', async () => {
  http.mockResolvedValue(answer(200, body(0)))
  const form = { title: ' A&B ', page: 1, note: null }
  await serve('get', 'lawcases/list', form)
  await serve('put', 'lawcases/7', form)
  await serve('delete', 'lawcases/7')
  const origin = `${location.origin}/api/`
  expect(http.mock.calls.map(([{ method, url, body }]) => [method, url.replace(origin, ''), body])).toEqual([
    ['GET', 'lawcases/list?title=A%26B&page=1&note=', undefined],
    ['PUT', 'lawcases/7', 'title=A%26B&page=1&note='],
    ['DELETE', 'lawcases/7', ''],
  ])
  expect(form).toEqual({ title: 'A&B', page: 1, note: '' })
  expect(http.mock.calls[0]![0].headers).toMatchObject({ authorization: 'Bearer mine', cookie: '' })
})

it.each<[string, string[], number[]]>([
  ['the same again', ['a!', 'a', 'a'], [0, 0, 2]],
  ['lost twice', ['a!', 'a!', 'a'], [0, 0, 0]],
  ['a gateway gave up', ['a?', 'a'], [0, 0]],
  ['another of its group came in between', ['a!', 'b', 'a'], [0, 1, 2]],
  ['another of its group was lost as well', ['a!', 'b!', 'a'], [0, 1, 2]],
  ['another group', ['a!', 'folder', 'a'], [0, 1, 0]],
])('a save whose answer was lost keeps its nonce until it is answered: %s', async (_, saves, expectedIndexes) => {
  for (const save of saves) {
    if (save.endsWith('!')) http.mockRejectedValueOnce(new Error('offline'))
    else http.mockResolvedValueOnce(answer(save.endsWith('?') ? 504 : 200, body(0)))
    const title = save.replace(/\W/, '')
    await serve('post', title === 'folder' ? title : 'receivables', { title }).catch(() => undefined)
  }
  const nonces = http.mock.calls.map(([{ headers }]) => headers!['x-nembro-open-nonce'])
  expect(nonces.map((nonce) => nonces.indexOf(nonce))).toEqual(expectedIndexes)
})

it('all saves of a new record share one nonce until one is accepted, even if its values change', async () => {
  const nonces: unknown[] = []
  http.mockImplementation(async ({ headers }) => {
    nonces.push(headers!['x-nembro-open-nonce'])
    throw new Error('offline')
  })
  const form = {}
  const other = {}
  const save = (creation: CreationNonces, path: string, title: string) =>
    sendCreation(creation, () => serve('post', path, { title }))!.catch(() => undefined)
  await save(form, 'receivables', 'a')
  await save(other, 'receivables', 'b')
  await save(form, 'receivables', 'c')
  await save(form, 'receiverecord', 'c')
  void sendCreation(form, dropRequest)
  await serve('post', 'receivables', { title: 'd' }).catch(() => undefined)
  expect(nonces.map((nonce) => nonces.indexOf(nonce))).toEqual([0, 1, 0, 3, 4])
})

it('shows one loading indicator until the last answer, but not after a failed connection', async () => {
  const answers = holdAnswers()
  const isLoadingVisible = () => feedback.loading.isVisible
  for (const path of ['a', 'b', 'c']) serve('get', path).catch(() => undefined)
  expect(isLoadingVisible()).toBe(true)
  await answers[0]!(answer(200, body(0)))
  expect(isLoadingVisible()).toBe(true)
  await answers[1]!(new Error('offline'))
  expect(isLoadingVisible()).toBe(false)
  await answers[2]!(answer(200, body(0)))
  serve('get', 'd')
  expect(isLoadingVisible()).toBe(true)
  await answers[3]!(answer(200, body(0)))
  expect(isLoadingVisible()).toBe(false)
})

it('reads null as an empty list where a list belongs', async () => {
  const rows = [{ file_arr: null, time: null }]
  http.mockResolvedValue(answer(200, body(0, '', { custom_fields: null, code: null, page: { data: null }, rows })))
  const { data } = await serve('get', 'lawcases/create')
  expect(data).toEqual({ custom_fields: [], code: null, page: { data: [] }, rows: [{ file_arr: [], time: null }] })
})

it('shows no loading indicator for quiet requests or for those of a page that the user has left', async () => {
  const answers = holdAnswers()
  const isLoadingVisible = () => feedback.loading.isVisible
  quietly(() => serve('get', 'quiet'))
  expect(isLoadingVisible()).toBe(false)
  serve('post', 'save')
  await answers[0]!(answer(200, body(0)))
  expect(isLoadingVisible()).toBe(true)
  resetLoading()
  expect(isLoadingVisible()).toBe(false)
  serve('get', 'next page')
  await answers[1]!(answer(200, body(0)))
  expect(isLoadingVisible()).toBe(true)
  await answers[2]!(answer(200, body(0)))
  expect(isLoadingVisible()).toBe(false)
})

describe('an ended session', () => {
  it('is reported once, clears the session on confirmation and drops the waiting requests', async () => {
    const onDropped = vi.fn()
    onRequestDropped(onDropped)
    cookieStorage.set('user_org_id', 5)
    http.mockResolvedValue(answer(200, body(2, '请重新登录')))
    for (const path of ['a', 'b', 'c']) serve('get', path)
    await tick()
    expect(onDropped).toHaveBeenCalledTimes(3)
    expect(modals).toHaveLength(1)
    modals[0]!.answer('confirm')
    await tick()
    expect([state.user_info, state.hasModel, cookieStorage.get('user_org_id')]).toEqual([{}, false, {}])
    expect(linkTo).toHaveBeenCalledWith({ url: '/packageOther/login-guide/index', routerType: 'reLaunch' })
  })

  it('is kept when the dialog is dismissed, and reported again by the next request', async () => {
    http.mockResolvedValue(answer(200, body(2)))
    serve('get', 'a')
    await tick()
    modals[0]!.answer('dismiss')
    await tick()
    expect(state.user_info.login).toBe(true)
    serve('get', 'a')
    await tick()
    expect(modals).toHaveLength(2)
  })
})

describe('a renewed token', () => {
  const renewal = (token: string, code = 0) => answer(code === 500 ? 500 : 200, body(code), { authorization: `Bearer ${token}` })

  it('is taken from every answer of the running session, and stored', async () => {
    const answers = holdAnswers()
    for (const path of ['a', 'b']) serve('get', path).catch(() => undefined)
    await answers[0]!(renewal('second'))
    await answers[1]!(renewal('third', 500))
    expect(JSON.parse(localStorage.getItem('oa_storage_user_info')!)).toEqual({ login: true, token: 'third' })
  })

  it('is used to repeat a request that was refused with the former token', async () => {
    const answers = holdAnswers()
    const first = serve('get', 'a')
    const second = serve('get', 'b')
    // The refusal may overtake the answer that brings the token.
    await answers[1]!(answer(200, body(2)))
    expect(answers).toHaveLength(2)
    await answers[0]!(renewal('second'))
    expect(http.mock.calls.map(([{ headers }]) => headers!.authorization)).toEqual(['Bearer mine', 'Bearer mine', 'Bearer second'])
    await answers[2]!(answer(200, body(0)))
    expect(await Promise.all([outcome(first), outcome(second)])).toEqual(['resolves', 'resolves'])
    serve('get', 'c')
    await answers[3]!(answer(200, body(2, '请重新登录')))
    expect([answers.length, modals.map(({ text }) => text)]).toEqual([4, ['请重新登录']])
  })

  it('of a former session is ignored, and so is the end of that session', async () => {
    const answers = holdAnswers()
    feedback.toast.isVisible = false
    const [first] = ['a', 'b'].map((path) => serve('get', path))
    dispatch('set_user_info', null)
    await answers[0]!({ ...renewal('former'), body: body(0, '保存成功') })
    expect([state.user_info, await outcome(first!), feedback.toast.isVisible]).toEqual([{}, 'waits', false])
    dispatch('set_user_info', { login: true, token: 'next' })
    await answers[1]!(renewal('former', 2))
    expect(state.user_info.token).toBe('next')
    expect(modals).toHaveLength(0)
  })
})

it('logs a failed request without its secrets', async () => {
  http.mockResolvedValue(answer(500, { code: 1, msg: '失败', data: { token: 'S1' } }, { authorization: 'Bearer S2' }))
  const data = { mobile: '13800138000', password: 'S3', old_password: 'S4', code: 'S5', access_token: 'S6', wxapp_openid: 'S7' }
  const uncaught = await serve('post', 'user/login', data).catch((error: Error) => ({ ...error, message: error.message }))
  const log = JSON.stringify([vi.mocked(console.error).mock.calls, uncaught])
  expect(log).toContain('13800138000')
  expect(log).not.toMatch(/S\d/)
})

it.each<[string, HttpAnswer | Error, string, string[]]>([
  ['stored', answer(200, body(0, '', { path: 'a.png' })), 'resolves', []],
  ['refused', answer(200, body(1, '文件过大')), 'waits', ['文件过大']],
  ['lost', new Error('offline'), 'waits', []],
])('an upload that is %s hides the loading indicator', async (_, result, how, messages) => {
  result instanceof Error ? http.mockRejectedValue(result) : http.mockResolvedValue(result)
  feedback.loading = { isVisible: true, text: '正在上传...' }
  expect(await outcome(upload(new File(['x'], 'a.png'), 'avatar', 'user/uploadAvatar/3'))).toBe(how)
  expect([feedback.loading.isVisible, modals.map(({ text }) => text)]).toEqual([false, messages])
  // `FormData` sets its own content type, with the boundary between its parts.
  expect(http.mock.lastCall![0].headers).not.toHaveProperty('content-type')
})
