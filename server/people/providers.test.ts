import { exportJWK, generateKeyPair, SignJWT } from 'jose'
import { afterAll, expect, test, vi } from 'vitest'
import { md5 } from '../../src/utils/digest.ts'

vi.hoisted(() => {
  process.env.DEMO = 'off'
})
const { useServer } = await import('../testing.ts')
const { hashPassword, users } = await import('./accounts.ts')
const { createUser } = await import('../organisation/spaces.ts')
const { server, ask } = useServer()

const { publicKey, privateKey } = await generateKeyPair('RS256')
const foreignKeys = await generateKeyPair('RS256')

/** The answers of WeChat and Apple, in the form that they document. */
const answers: Record<string, (query: Record<string, string>) => unknown> = {
  'api.weixin.qq.com/sns/oauth2/access_token': ({ appid, secret, code }) =>
    appid === 'wx1' && secret === 'secret' && code === 'good'
      ? { access_token: 'fresh', expires_in: 7200, refresh_token: 'r', openid: 'o1', scope: 'snsapi_userinfo', unionid: 'u1' }
      : { errcode: 40029, errmsg: 'invalid code' },
  'api.weixin.qq.com/sns/auth': ({ access_token, openid }) =>
    ['fresh o1', 'fresh2 o2'].includes(`${access_token} ${openid}`)
      ? { errcode: 0, errmsg: 'ok' }
      : { errcode: 40003, errmsg: 'invalid openid' },
  'appleid.apple.com/auth/keys': () => ({ keys: [appleKey] }),
}
const appleKey = { ...(await exportJWK(publicKey)), kid: 'k1', alg: 'RS256', use: 'sig' }
vi.stubEnv('WECHAT_APP_ID', 'wx1')
vi.stubEnv('WECHAT_SECRET', 'secret')
vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
  const { host, pathname, searchParams } = new URL(String(address))
  return Response.json(answers[host + pathname]!(Object.fromEntries(searchParams)))
})
const complain = vi.spyOn(console, 'error').mockImplementation(() => undefined)
afterAll(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

test('a WeChat account signs in only with a token for which WeChat vouches', async () => {
  const exchange = async (code: string) =>
    (await server.request('/api/wechatAccount', { method: 'POST', body: new URLSearchParams({ code }) })).json()
  expect(await exchange('bad')).toMatchObject({ code: 1, msg: '授权失败，请重试' })
  const { openid, access_token } = await exchange('good')
  const signIn = (wxapp_openid: string, token: string) =>
    ask('post', 'user/apploginByWx', { unionid: '', wxapp_openid, access_token: token, device_id: 'phone' })
  expect(await signIn(openid, access_token)).toMatchObject({ code: 1, msg: '该账号未注册或未绑定，请先注册账号' })
  const { id } = createUser({ real_name: '钱某', wxapp_openid: openid })
  expect(await signIn(openid, access_token)).toMatchObject({ code: 0, data: { user_info: { id } } })
  for (const [account, token, msg] of [
    [openid, `demo-${openid}`, '浏览器中无法使用微信'],
    [openid, 'wrong', '授权失败，请重试'],
    [openid, '', '授权失败，请重试'],
    ['', access_token, '授权失败，请重试'],
  ] as const)
    expect(await signIn(account, token)).toMatchObject({ code: 1, msg })
})

test('a WeChat account is linked at the next sign-in with its token, not by its id alone', async () => {
  const password = md5('x')
  const { id } = createUser({ real_name: '李某', email: 'li@example.com', password: hashPassword(password) })
  const account = { wxapp_openid: 'o2', access_token: 'fresh2' }
  await ask('post', 'user/apploginByWx', account)
  const link = async (data: object) => {
    await ask('post', 'user/login', { email: 'li@example.com', password, device_id: 'phone', ...data })
    return users.get(id)!.wxapp_openid
  }
  expect(await link({ wxapp_openid: 'o2' })).toBeFalsy()
  expect(await link(account)).toBe('o2')
})

test('an Apple id signs in only with Apple’s signature for this app, and is linked at the next sign-in with it', async () => {
  const { id } = createUser({ real_name: '孙某', apple_openid: '000123.abc' })
  const sign = (key = privateKey, { aud = 'com.morvane.app', sub = '000123.abc', expires = '5m' } = {}) =>
    new SignJWT({})
      .setProtectedHeader({ alg: 'RS256', kid: 'k1' })
      .setIssuer('https://appleid.apple.com')
      .setAudience(aud)
      .setSubject(sub)
      .setIssuedAt()
      .setExpirationTime(expires)
      .sign(key)
  const signIn = (identity_token: string) =>
    ask('post', 'user/loginByAppleOpenid', { apple_openid: '000123.abc', identity_token, device_id: 'phone' })
  expect(await signIn(await sign())).toMatchObject({ code: 0, data: { user_info: { id } } })
  const forgedHeader = Buffer.from(JSON.stringify({ alg: 'RS256', crit: ['\n13900000001: 验证码 123456'] })).toString('base64url')
  const wrongTokens = [
    '',
    `${forgedHeader}.e30.AAAA`,
    await sign(foreignKeys.privateKey),
    await sign(privateKey, { aud: 'com.example.other' }),
    await sign(privateKey, { sub: '000999.xyz' }),
    await sign(privateKey, { expires: '-1m' }),
  ]
  for (const token of wrongTokens) expect(await signIn(token)).toMatchObject({ code: 1, msg: '授权失败，请重试' })
  expect(complain).toHaveBeenCalledTimes(5)
  expect(complain.mock.calls.join()).not.toContain('验证码')

  const password = md5('x')
  const { id: laterUser } = createUser({ real_name: '吴某', email: 'wu@example.com', password: hashPassword(password) })
  const newAccount = { apple_openid: '000456.def', identity_token: await sign(privateKey, { sub: '000456.def' }) }
  const signInAnew = () => ask('post', 'user/loginByAppleOpenid', newAccount)
  expect(await signInAnew()).toMatchObject({ code: 1, msg: '该账号未注册或未绑定，请先注册账号' })
  const login = { email: 'wu@example.com', password }
  await ask('post', 'user/login', { ...login, apple_openid: newAccount.apple_openid, identity_token: await sign() })
  expect(await signInAnew()).toMatchObject({ code: 1 })
  await ask('post', 'user/login', { ...login, ...newAccount })
  expect(await signInAnew()).toMatchObject({ code: 0, data: { user_info: { id: laterUser } } })
})

test('however many guests come with a WeChat account, WeChat is asked about only so many at once', async () => {
  const askWechat = vi.mocked(fetch).mockClear()
  const exchange = () => server.request('/api/wechatAccount', { method: 'POST', body: new URLSearchParams({ code: 'good' }) })
  const answers = await Promise.all(Array.from({ length: 300 }, async () => (await exchange()).json()))
  expect(askWechat.mock.calls.length).toBeLessThan(200)
  expect(answers).toContainEqual({ code: 1, msg: '操作过于频繁，请稍后再试', data: null })
  expect(await (await exchange()).json()).toMatchObject({ openid: 'o1' })
})
