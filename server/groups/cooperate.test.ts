import { expect, test, vi } from 'vitest'
import { workers } from '../matters/matters.ts'
import { users } from '../people/accounts.ts'
import { useServer } from '../testing.ts'

const { ask, signIn } = useServer()

test('an invitation to a case expires after the chosen time', async () => {
  const owner = await signIn('chenli')
  const guest = await signIn('luqing')
  const { data: sharedCase } = await ask('post', 'lawcases', { case_name: '共同办理的案件', type: '1' }, { token: owner })
  const invite = async (expire_type: string) =>
    (await ask('post', 'cooperate/build', { code: sharedCase.case_code, type: '1', role: '7', expire_type }, { token: owner })).data.token
  const hourInvitation = await invite('3')
  const dayInvitation = await invite('2')
  const messageOf = async (verb: string, path: string, token: string) => (await ask(verb, path, { token }, { token: guest })).msg

  vi.setSystemTime(Date.now() + 59 * 60_000)
  expect(await messageOf('get', 'cooperate/info', hourInvitation)).toBe('')
  vi.setSystemTime(Date.now() + 2 * 60_000)
  expect(await messageOf('get', 'cooperate/info', hourInvitation)).toBe('邀请已过期')
  expect(await messageOf('post', 'cooperate/join', hourInvitation)).toBe('邀请已过期')
  expect(await messageOf('post', 'cooperate/join', dayInvitation)).toBe('')
  vi.useRealTimers()
})

test('an invitation needs a valid role, and ends when its sender may no longer invite', async () => {
  const [owner, sender, guest] = await Promise.all(['chenli', 'luqing', 'suwei'].map(signIn))
  const { data: sharedCase } = await ask('post', 'lawcases', { case_name: '案件', type: '1' }, { token: owner })
  const { id: user_id } = users.find({ email: 'luqing@example.com' })!
  const { id } = workers.insert({ type: 1, matter_id: sharedCase.id, user_id, role_id: 7 })
  const terms = { code: sharedCase.case_code, type: '1', expire_type: '1' }
  for (const wrong of [{ role: '99' }, { role: '7', expire_type: 'constructor' }])
    expect(await ask('post', 'cooperate/build', { ...terms, ...wrong }, { token: sender })).toMatchObject({ code: 1 })
  const { data } = await ask('post', 'cooperate/build', { ...terms, role: '7' }, { token: sender })

  workers.remove({ id })
  const extension = { cooperation_id: String(data.cooperation_id), role: '6', expire_type: '1' }
  expect(await ask('post', 'cooperate/edit', extension, { token: sender })).toMatchObject({ code: 1 })
  for (const tokenData of [{}, { token: data.token }])
    expect(await ask('post', 'cooperate/join', tokenData as Record<string, string>, { token: guest })).toMatchObject({ msg: '邀请不存在' })
})
