import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json, text } from 'node:stream/consumers'
import { SMTPServer } from 'smtp-server'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

vi.hoisted(() => {
  process.env.DEMO = 'off'
})
const { useServer } = await import('../testing.ts')
const { createUser } = await import('../organisation/spaces.ts')
const { sendLetterTo } = await import('./letters.ts')
const { ask } = useServer()

const mails: string[] = []
const mailServer = new SMTPServer({
  disabledCommands: ['STARTTLS'],
  onAuth: ({ username, password }, _, done) => done(password === 'secret' ? null : new Error('Wrong password'), { user: username }),
  async onData(stream, session, done) {
    const mail = await text(stream)
    const { mailFrom, rcptTo } = session.envelope
    mails.push(`${(mailFrom || undefined)?.address} ${rcptTo.map(({ address }) => address)}\n${mail}`)
    done()
  },
})
const sms: unknown[] = []
let smsStatus = 200
const smsService = createServer(async (request, response) => {
  sms.push(await json(request))
  response.writeHead(smsStatus).end()
})
const portOf = (server: { address: () => unknown }) => (server.address() as AddressInfo).port

beforeAll(async () => {
  await new Promise<void>((done) => mailServer.listen(0, '127.0.0.1', done))
  await new Promise<void>((done) => smsService.listen(0, '127.0.0.1', done))
  vi.stubEnv('SMTP_URL', `smtp://app:secret@127.0.0.1:${portOf(mailServer.server)}`)
  vi.stubEnv('MAIL_FROM', '明澄律师事务所 <app@firm.example>')
  vi.stubEnv('SMS_URL', `http://127.0.0.1:${portOf(smsService)}/`)
})
afterAll(() => {
  vi.unstubAllEnvs()
  mailServer.close()
  smsService.close()
})

test('codes go out by SMS, letters by e-mail; the operator gets only what could not be sent', async () => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => undefined)
  const complain = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  expect(await ask('post', 'sendSms', { type: '6', mobile: '13900000001' })).toMatchObject({ code: 0 })
  await expect.poll(() => sms).toEqual([{ mobile: '13900000001', text: expect.stringMatching(/^验证码 \d{6}$/) }])

  sendLetterTo('qian@example.com', '明澄律师事务所邀请您签署《合同》：https://firm.example/sign/abc')
  await expect.poll(() => mails).toHaveLength(1)
  const [header, body] = mails[0]!.split('\r\n\r\n') as [string, string]
  expect(header).toMatch(/^app@firm\.example qian@example\.com\n/)
  const words = [...header.matchAll(/=\?UTF-8\?B\?([^?]+)\?=/g)].map(([, text]) => Buffer.from(text!, 'base64').toString())
  expect(words.join('')).toBe('明澄律师事务所明澄律师事务所邀请您签署《合同》')
  expect(body.replaceAll('=\r\n', '')).toContain('https://firm.example/sign/abc')
  expect(print).not.toHaveBeenCalled()

  vi.stubEnv('SMTP_URL', `smtp://app:wrong@127.0.0.1:${portOf(mailServer.server)}`)
  sendLetterTo('qian@example.com', '请续封')
  await expect.poll(() => print.mock.calls.join()).toMatch(/ qian@example\.com: 请续封$/)
  expect(complain).toHaveBeenCalledTimes(1)
  print.mockRestore()
  complain.mockRestore()
})

test('a code that no SMS service sends is the operator’s to pass on, as the user reads, also after a lost answer', async () => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => undefined)
  const complain = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  smsStatus = 500
  const send = () => ask('post', 'sendSms', { type: '6', mobile: '13900000003' }, { headers: { 'x-nembro-open-nonce': 'lost' } })
  const answer = await send()
  expect(answer).toMatchObject({ code: 0, msg: '暂时无法发送，请联系管理员获取' })
  expect(await send()).toEqual(answer)
  expect(print.mock.calls).toEqual([[expect.stringMatching(/ 13900000003: 验证码 \d{6}$/)]])
  smsStatus = 200
  const { SMS_URL } = process.env
  vi.stubEnv('SMS_URL', '')
  expect((await ask('post', 'sendSms', { type: '6', mobile: '13900000003' })).msg).toBe(answer.msg)
  vi.stubEnv('SMS_URL', SMS_URL)
  print.mockRestore()
  complain.mockRestore()
})

test('guests have codes sent to only so many numbers without an account, which do not keep users from signing in', async () => {
  createUser({ real_name: '钱某', mobile: '13900000002', bind_mobile: 1 })
  const sendTo = async (mobile: string) => (await ask('post', 'sendSms', { type: '4', mobile })).msg
  const answers = []
  for (let at = 0; at < 300; at++) answers.push(await sendTo(`138${String(at).padStart(8, '0')}`))
  expect(answers.at(-1)).toBe('验证码发送过于频繁，请一小时后再试')
  expect(await sendTo('13900000002')).toBe('验证码已发送')
  await expect.poll(() => sms.at(-1)).toMatchObject({ mobile: '13900000002' })
  expect(sms.length).toBeLessThan(300)
})
