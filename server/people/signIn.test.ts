import { afterEach, describe, expect, test, vi } from 'vitest'
import { md5 } from '../../src/utils/digest.ts'
import { useServer } from '../testing.ts'

const { ask, signIn, codeFor } = useServer()
const MINUTE = 60_000
/** Moves the clock alone; all timers go on. */
const pass = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE)
afterEach(() => void vi.useRealTimers())

describe('guessing ends after a few tries, for an hour and for its target alone:', () => {
  test('codes, though each new code gives new tries', async () => {
    const [mobile, other] = ['13800000001', '13800000002']
    const login = async (number: string, code: string) => (await ask('post', 'user/login', { mobile: number, code })).msg
    const send = async (number: string) => (await ask('post', 'sendSms', { type: '4', mobile: number })).msg
    for (let sent = 0; sent < 4; sent++) {
      await send(mobile)
      for (let n = 0; n < 5; n++) expect(await login(mobile, 'wrong')).toBe('验证码错误')
    }
    for (const number of [mobile, other]) await send(number)
    expect(await login(mobile, await codeFor(mobile))).toBe('验证码错误次数过多，请一小时后再试')
    expect(await login(other, await codeFor(other))).toBe('')
    pass(61)
    await send(mobile)
    expect(await login(mobile, await codeFor(mobile))).toBe('')
  })

  test('passwords, also of names that nobody has', async () => {
    const login = async (email: string, password: string) => (await ask('post', 'user/login', { email, password: md5(password) })).msg
    for (const email of ['zhoumin@example.com', 'nobody@example.com']) {
      for (let n = 0; n < 20; n++) expect(await login(email, 'wrong')).toBe('账号或密码错误')
      expect(await login(email, 'morvane123')).toBe('密码错误次数过多，请一小时后再试')
    }
    expect(await signIn('chenli')).toBeTruthy()
    pass(61)
    expect(await login('zhoumin@example.com', 'morvane123')).toBe('')
  })

  test.each([
    ['sendSms', { type: '6', mobile: '13900000011' }],
    ['user/forget', { email: 'luqing@example.com' }],
    ['user/forget', { email: 'nobody@example.com' }],
  ])('by %s no more than twenty codes go to %j', async (path, data) => {
    for (let n = 0; n < 20; n++) expect(await ask('post', path, data)).toMatchObject({ code: 0 })
    expect(await ask('post', path, data)).toMatchObject({ code: 1, msg: '验证码发送过于频繁，请一小时后再试' })
  })
})
