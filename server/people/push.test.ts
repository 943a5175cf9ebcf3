import { generateKeyPairSync } from 'node:crypto'
import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'

/** The messages that arrive at Apple's service and at Google's, and the phones that no longer have the app. */
const { sent, goneIds } = vi.hoisted(() => ({ sent: [] as { to: string; text: string; url: string }[], goneIds: new Set<string>() }))
vi.mock('@parse/node-apn', async (importOriginal) => {
  const { default: apple } = await importOriginal<{ default: typeof import('@parse/node-apn') }>()
  class Provider {
    async send(notification: InstanceType<typeof apple.Notification>, to: string) {
      const { aps, url } = JSON.parse(JSON.stringify(notification))
      sent.push({ to, text: aps.alert.body, url })
      return { sent: [], failed: goneIds.has(to) ? [{ device: to, status: 410, response: { reason: 'Unregistered' } }] : [] }
    }
  }
  return { default: { Notification: apple.Notification, Provider } }
})
const { useServer } = await import('../testing.ts')
const { users } = await import('./accounts.ts')
const { notify } = await import('./notices.ts')
const { ask, signIn } = useServer()

const credentials = join(mkdtempSync(join(tmpdir(), 'push-')), 'google.json')
const { privateKey } = generateKeyPairSync('rsa', {
  modulusLength: 2048,
  privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  publicKeyEncoding: { type: 'spki', format: 'pem' },
})
writeFileSync(
  credentials,
  JSON.stringify({ type: 'service_account', project_id: 'firm', client_email: 'app@firm.example', private_key: privateKey }),
)
vi.stubEnv('GOOGLE_APPLICATION_CREDENTIALS', credentials)
vi.stubEnv('APPLE_KEY_FILE', 'key.p8')
vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, options) => {
  if (String(address) === 'https://oauth2.googleapis.com/token')
    return Response.json({ access_token: 't', expires_in: 3599, token_type: 'Bearer' })
  expect(String(address)).toBe('https://fcm.googleapis.com/v1/projects/firm/messages:send')
  expect(new Headers(options?.headers).get('authorization')).toBe('Bearer t')
  const { token: to, notification, data } = JSON.parse(String(options?.body)).message
  sent.push({ to, text: notification.body, url: data.url })
  return goneIds.has(to) ? Response.json({ error: { code: 404, status: 'NOT_FOUND' } }, { status: 404 }) : Response.json({ name: 'm' })
})
afterAll(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

test('a notice reaches all phones on which its user is signed in, until they sign out or remove the app', async () => {
  const iphone = 'ab'.repeat(32)
  const android = `c1:${'Xy_-9'.repeat(30)}`
  const tokens = [await signIn('luqing'), await signIn('luqing')]
  await ask('get', 'getUserVinfo', { sid: '', device_id: iphone }, { token: tokens[0]! })
  await ask('get', 'getUserVinfo', { sid: '', device_id: android }, { token: tokens[1]! })
  const { id } = users.find({ email: 'luqing@example.com' })!
  const send = (action: string) => notify(id, { category: 3, type: 12, typet_text: '审批', action, data: { code: 'c7' } })

  send('周敏提交了用印申请')
  const url = '{"url":"packageFirm/firm-detail/index","code":"c7","type":2}'
  await expect.poll(() => sent).toHaveLength(2)
  expect(sent).toEqual(expect.arrayContaining([iphone, android].map((to) => ({ to, text: '周敏提交了用印申请', url }))))

  // Another user signs in on the iPhone, and the Android phone loses the app.
  await ask('get', 'getUserVinfo', { sid: '', device_id: iphone }, { token: await signIn('zhoumin') })
  goneIds.add(android)
  for (const action of ['二', '三']) {
    send(action)
    await new Promise((resolve) => setTimeout(resolve, 100))
  }
  expect(sent.slice(2).map(({ to, text }) => [to, text])).toEqual([[android, '二']])
})
