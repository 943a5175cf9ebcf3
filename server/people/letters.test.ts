import { expect, test, vi } from 'vitest'

vi.hoisted(() => {
  process.env.DEMO = 'off'
})
const { useServer } = await import('../testing.ts')
const { server, ask } = useServer()

test('without the demonstration the operator alone reads the code with which the first user registers', async () => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => undefined)
  const mobile = '13900000001'
  expect(await ask('post', 'sendSms', { type: '6', mobile })).toMatchObject({ code: 0 })
  const [line] = print.mock.calls.map((words) => words.join(' '))
  print.mockRestore()
  const [, code] = /13900000001: 验证码 (\d{6})$/.exec(line ?? '') ?? []
  for (const path of ['/outbox', '/demo/outbox']) expect((await server.request(path)).status).toBe(404)
  expect(await ask('post', 'user/simpleRegister', { name: '第一人', lawfirm: '', mobile, code: code! })).toMatchObject({ code: 0 })
})
