import { expect, test, vi } from 'vitest'

vi.hoisted(() => {
  process.env.DEMO = 'off'
})
const { useServer } = await import('../testing.ts')
const { sendLetterTo } = await import('./letters.ts')
const { server, ask } = useServer()

test('without the demonstration, the first user’s code appears only in the operator’s output', async () => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => undefined)
  const mobile = '13900000001'
  expect(await ask('post', 'sendSms', { type: '6', mobile })).toMatchObject({ code: 0 })
  const [line] = print.mock.calls.map((words) => words.join(' '))
  print.mockRestore()
  const [, code] = /13900000001: 验证码 (\d{6})$/.exec(line ?? '') ?? []
  for (const path of ['/outbox', '/demo/outbox']) expect((await server.request(path)).status).toBe(404)
  expect(await ask('post', 'user/simpleRegister', { name: '第一人', lawfirm: '', mobile, code: code! })).toMatchObject({ code: 0 })
})

test('control characters are removed from letters in the operator’s output', () => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => undefined)
  sendLetterTo('a@example.com', '\u001b[1A\r\n陈立\u202e邀请您')
  const [line] = print.mock.calls.map((words) => words.join(' '))
  print.mockRestore()
  expect(line).toMatch(/ a@example\.com: \[1A 陈立 邀请您$/)
})
