import { expect, test, vi } from 'vitest'
import { useServer } from '../testing.ts'

const { ask, signIn } = useServer()

test('an invitation to work together ends with its time', async () => {
  const [owner, guest] = [await signIn('chenli'), await signIn('luqing')]
  const { data: shared } = await ask('post', 'lawcases', { case_name: '共同办理的案件', type: '1' }, { token: owner })
  const invite = async (expire_type: string) =>
    (await ask('post', 'cooperate/build', { code: shared.case_code, type: '1', role: '7', expire_type }, { token: owner })).data.token
  const [hour, day] = [await invite('3'), await invite('2')]
  const answer = async (verb: string, path: string, token: string) => (await ask(verb, path, { token }, { token: guest })).msg

  vi.setSystemTime(Date.now() + 59 * 60_000)
  expect(await answer('get', 'cooperate/info', hour)).toBe('')
  vi.setSystemTime(Date.now() + 2 * 60_000)
  expect(await answer('get', 'cooperate/info', hour)).toBe('邀请已过期')
  expect(await answer('post', 'cooperate/join', hour)).toBe('邀请已过期')
  expect(await answer('post', 'cooperate/join', day)).toBe('')
  vi.useRealTimers()
})
