import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Server } from 'socket.io'
import { connect } from 'socket.io-client'
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { md5 } from '../../src/utils/digest.ts'
import { createUser } from '../organisation/spaces.ts'
import { queryRow } from '../storage/db.ts'
import { useServer } from '../testing.ts'
import { users } from './accounts.ts'
import { notify, openChannel } from './notices.ts'
import { startSession } from './sessions.ts'

const { server, ask, signIn, codeFor } = useServer()
const MINUTE = 60_000
/** Moves the clock alone; all timers go on. */
const passMinutes = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE)
afterEach(() => void vi.useRealTimers())

describe('the limit on guessing', () => {
  test('blocks a phone number for an hour after too many wrong codes, even if new codes are sent', async () => {
    const mobile = '13800000001'
    const other = '13800000002'
    const login = async (number: string, code: string) => (await ask('post', 'user/login', { mobile: number, code })).msg
    const send = async (number: string) => (await ask('post', 'sendSms', { type: '4', mobile: number })).msg
    for (let round = 0; round < 4; round++) {
      await send(mobile)
      for (let n = 0; n < 5; n++) expect(await login(mobile, 'wrong')).toBe('验证码错误')
    }
    for (const number of [mobile, other]) await send(number)
    expect(await login(mobile, await codeFor(mobile))).toBe('验证码错误次数过多，请一小时后再试')
    expect(await login(other, await codeFor(other))).toBe('')
    passMinutes(61)
    await send(mobile)
    expect(await login(mobile, await codeFor(mobile))).toBe('')
  })

  test('blocks an account for an hour after too many wrong passwords, even if it does not exist', async () => {
    const login = async (email: string, password: string) => (await ask('post', 'user/login', { email, password: md5(password) })).msg
    for (const email of ['zhoumin@example.com', 'nobody@example.com']) {
      for (let n = 0; n < 20; n++) expect(await login(email, 'wrong')).toBe('账号或密码错误')
      expect(await login(email, 'morvane123')).toBe('密码错误次数过多，请一小时后再试')
    }
    expect(await signIn('chenli')).toBeTruthy()
    passMinutes(61)
    expect(await login('zhoumin@example.com', 'morvane123')).toBe('')
  })

  test.each([
    ['sendSms', { type: '6', mobile: '13900000011' }],
    ['user/forget', { email: 'luqing@example.com' }],
    ['user/forget', { email: 'nobody@example.com' }],
  ])('lets %s send at most twenty codes to %j', async (path, data) => {
    for (let n = 0; n < 20; n++) expect(await ask('post', path, data)).toMatchObject({ code: 0 })
    expect(await ask('post', path, data)).toMatchObject({ code: 1, msg: '验证码发送过于频繁，请一小时后再试' })
  })

  test('lets an account send at most twenty codes to the addresses that it names', async () => {
    const token = startSession(createUser({ real_name: '钱某' }))
    const send = async (at: number) => (await ask('post', 'verification', { email: `address${at}@example.com` }, { token })).code
    for (let n = 0; n < 20; n++) expect(await send(n)).toBe(0)
    expect(await send(20)).toBe(1)
  })
})

test('guests get the same answers for an address or a number with an account and without one', async () => {
  const answersFor = async (email: string, mobile: string) => {
    const data = { name: '访客', email, mobile, code: 'wrong', token: 'wrong', password: md5('x') }
    const answers = []
    for (const [path, kept] of [
      ['sendSms', { type: '5', mobile }],
      ['user/forget', { email }],
      ['user/login', { email, password: data.password }],
      ['user/login', { mobile, code: data.code }],
      ['user/register', data],
      ['user/simpleRegister', data],
      ['user/checkRepwd', { ...data, check_type: 'email' }],
      ['user/checkRepwd', { ...data, check_type: 'mobile' }],
    ] as const)
      answers.push((await ask('post', path, kept)).msg)
    return answers
  }
  const { email, mobile } = users.find({ email: 'hexiaoyu@example.com' })!
  expect(await answersFor(email, mobile)).toEqual(await answersFor('somebody@example.com', '13900000016'))
})

test('a code for no known purpose is refused', async () => {
  expect(await ask('post', 'sendSms', { type: 'constructor', mobile: '13900000013' })).toMatchObject({ code: 1, msg: '验证码类型有误' })
})

describe('a session', () => {
  const isOpen = async (token: string) => (await ask('get', 'user/me', {}, { token })).code === 0

  /** Opens live channels as the app does, one for each session. */
  async function liveChannels(tokens: string[]) {
    const channel = new Server(createServer().listen(0))
    openChannel(channel)
    onTestFinished(() => channel.close())
    const { port } = channel.httpServer.address() as AddressInfo
    return Promise.all(
      tokens.map(async (token) => {
        const socket = connect(`http://localhost:${port}`, { forceNew: true })
        onTestFinished(() => void socket.close())
        await new Promise<void>((resolve) => socket.once('connect', resolve))
        await ask('get', 'getUserVinfo', { sid: socket.id! }, { token })
        return socket
      }),
    )
  }

  test.each([
    ['reset', false],
    ['changed', true],
  ])('ends with its live channel when the password is %s, except the session that changed it', async (way, goesOn) => {
    const user = users.find({ email: 'luqing@example.com' })!
    const [ownToken, otherToken, colleagueToken] = [await signIn('luqing'), await signIn('luqing'), await signIn('shenyifan')] as [
      string,
      string,
      string,
    ]
    const channels = await liveChannels([ownToken, otherToken, colleagueToken])
    const events = channels.map((socket) => new Promise((resolve) => socket.once(`user_${user.id}`, resolve).once('disconnect', resolve)))
    const calendar = new URL((await ask('get', 'calendar/rssUrl', {}, { token: ownToken })).data.url).pathname

    const password = md5('morvane123')
    if (way === 'changed') await ask('post', 'user/setpwd', { old_password: password, password }, { token: ownToken })
    else {
      await ask('post', 'sendSms', { type: '5', mobile: user.mobile })
      const reset = { check_type: 'mobile', mobile: user.mobile, token: await codeFor(user.mobile), password }
      expect(await ask('post', 'user/checkRepwd', reset)).toMatchObject({ code: 0 })
    }
    expect([await isOpen(ownToken), await isOpen(otherToken), await isOpen(colleagueToken)]).toEqual([goesOn, false, true])
    expect((await server.request(calendar)).status).toBe(404)

    notify(user.id, { category: 1, type: 1, typet_text: '案件', action: '新消息', data: {} })
    const [first, second] = await Promise.all(events.slice(0, 2))
    expect(first).toEqual(goesOn ? expect.objectContaining({ action: '新消息' }) : 'io server disconnect')
    expect(second).toBe('io server disconnect')
    expect(channels.map(({ connected }) => connected)).toEqual([goesOn, false, true])
  })

  test('ends after thirty days without use, and is not written to the database on every request', async () => {
    const token = await signIn('chenli')
    const countWrites = () => queryRow<{ count: number }>('SELECT total_changes() AS count')!.count
    const writesBefore = countWrites()
    expect(await isOpen(token)).toBe(true)
    expect(countWrites()).toBe(writesBefore)
    for (let n = 0; n < 2; n++) {
      passMinutes(29 * 24 * 60)
      expect(await isOpen(token)).toBe(true)
    }
    passMinutes(31 * 24 * 60)
    expect(await isOpen(token)).toBe(false)
  })
})

test('a user cannot take an e-mail address that somebody else has registered meanwhile', async () => {
  const token = await signIn('suwei')
  const address = 'both@example.com'
  const mobile = '13900000012'
  const verify = async (id: number, target: string, data = {}) =>
    ask('get', `verification/${id}`, { ...data, code: await codeFor(target) }, { token })
  const { data: ownVerification } = await ask('post', 'verification', { email: 'suwei@example.com' }, { token })
  const { ver_id, ver_code } = (await verify(ownVerification.id, 'suwei@example.com')).data
  const { data: nextVerification } = await ask('post', 'verification', { email: address, ver_id: String(ver_id), ver_code }, { token })
  await ask('post', 'sendSms', { type: '6', mobile })
  const form = { email: address, mobile, name: '新用户', password: md5('x'), code: await codeFor(mobile) }
  expect(await ask('post', 'user/register', form)).toMatchObject({ code: 0 })
  expect(await verify(nextVerification.id, address, { email: address })).toMatchObject({ code: 1, msg: '该邮箱已被使用' })
  expect(await ask('post', 'user/login', { email: address, password: md5('x') })).toMatchObject({ code: 0 })
})

test('resetting the password by e-mail locks out a stranger who registered with that address', async () => {
  const email = 'colleague@example.com'
  const mobile = '13900000014'
  const password = md5('x')
  const bySms = async (number: string) => {
    await ask('post', 'sendSms', { type: '4', mobile: number })
    return (await ask('post', 'user/login', { mobile: number, code: await codeFor(number) })).code
  }
  const reset = async () => {
    await ask('post', 'user/forget', { email })
    return (await ask('post', 'user/checkRepwd', { check_type: 'email', email, token: await codeFor(email), password: md5('y') })).msg
  }
  await ask('post', 'sendSms', { type: '6', mobile })
  const code = await codeFor(mobile)
  const { token } = (await ask('post', 'user/register', { email, mobile, name: '冒名者', password, code })).data
  const { id } = users.find({ email })!
  users.update(id, { wxapp_openid: 'other', apple_openid: 'demo-other' })
  const calendar = new URL((await ask('get', 'calendar/rssUrl', {}, { token })).data.url).pathname
  expect([await bySms(mobile), (await server.request(calendar)).status]).toEqual([0, 200])

  expect(await reset()).toBe('密码重置成功，请用邮箱登录并重新绑定手机号')
  expect([await bySms(mobile), (await server.request(calendar)).status]).toEqual([1, 404])
  expect(users.get(id)).toMatchObject({ active: 1, mobile: '', wxapp_openid: '', apple_openid: '' })
  expect(await ask('get', 'user/me', {}, { token })).toMatchObject({ code: 2 })

  users.update(id, { mobile: '13900000015', bind_mobile: 1 })
  expect(await reset()).toBe('密码重置成功，请重新登录')
  expect(await bySms('13900000015')).toBe(0)
})

test('the link that activates an e-mail address can be opened twice', async () => {
  const email = 'suwei@example.com'
  users.update(users.find({ email })!.id, { active: 0 })
  await ask('post', 'user/sendActiveEmail', {}, { token: await signIn('suwei') })
  const code = await codeFor(email)
  const open = async (key: string) => (await server.request(`/activate?email=${email}&code=${key}`)).text()
  expect([await open('wrong'), users.find({ email })!.active]).toEqual([expect.stringContaining('验证码错误'), 0])
  for (let n = 0; n < 2; n++) expect(await open(code)).toContain('邮箱已激活')
  expect(users.find({ email })!.active).toBe(1)
})

test('a name that consists of blanks is refused', async () => {
  const token = await signIn('suwei')
  const { id } = users.find({ email: 'suwei@example.com' })!
  expect(await ask('put', `user/${id}`, { real_name: '  ' }, { token })).toMatchObject({ code: 1, msg: '姓名不能为空' })
})

test('an Apple id alone signs nobody in', async () => {
  users.update(users.find({ email: 'hexiaoyu@example.com' })!.id, { apple_openid: 'apple' })
  const signInBy = async (identity_token: string) =>
    (await ask('post', 'user/loginByAppleOpenid', { apple_openid: 'apple', identity_token })).code
  expect(await signInBy('')).toBe(1)
  expect(await signInBy('demo-apple')).toBe(0)
})
