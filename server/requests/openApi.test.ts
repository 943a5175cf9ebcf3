import { expect, test } from 'vitest'
import { md5 } from '../../src/utils/digest.ts'
import { accessTokens } from '../people/accessTokens.ts'
import { items } from '../schedule/items.ts'
import { useServer } from '../testing.ts'

const { server, ask, signIn } = useServer()

async function claimToken(name: string, scopes: string): Promise<string> {
  const form = { name: 'morvane_1a2b3c', expires_days: '60', scopes }
  return (await ask('post', 'user/pat', form, { token: await signIn(name) })).data.plain_token
}
async function call(token: string, verb: string, path: string, values: Record<string, string> | string = {}) {
  const body = typeof values === 'string' ? values : new URLSearchParams(values)
  const address = `/open-api/v1/${path}${verb === 'GET' ? `?${body}` : ''}`
  const options = { method: verb, headers: { authorization: `Bearer ${token}` }, ...(verb !== 'GET' && { body }) }
  return (await server.request(address, options)).json()
}

test('a token acts with its scopes and the rights of its user, until it expires or the password changes', async () => {
  const token = await claimToken('hexiaoyu', 'case:read,calendar:write')
  const find = async (keyword: string) => (await call(token, 'GET', 'lawcases/list', { sdata: JSON.stringify({ keyword }) })).data.data
  const [found] = await find('林晓峰')
  expect(found.case_name).toContain('林晓峰')
  expect(await find('吴某涉嫌职务侵占罪案')).toEqual([])

  const form = { title: '整理证据', htime: '2030-04-07 15:00', type: '1', linkid: String(found.id) }
  const { data } = await call(token, 'POST', 'record', form)
  expect(items.get(data.id)).toMatchObject({ title: '整理证据', linkid: found.id })
  expect(await call(token, 'GET', 'receivables')).toMatchObject({ code: 1, msg: '访问令牌没有“查询应收款与收款记录”的权限' })

  const refused = { code: 1, msg: '访问令牌无效或已过期，请重新领取' }
  expect(await call(await signIn('hexiaoyu'), 'GET', 'lawcases/list')).toEqual({ ...refused, data: null })
  expect(await ask('get', 'lawcases/list', {}, { token })).toMatchObject({ code: 2 })
  const other = await claimToken('hexiaoyu', 'case:read')
  accessTokens.update(accessTokens.all().at(-1)!.id, { expires_at: '2020-01-01 00:00:00' })
  expect(await call(other, 'GET', 'lawcases/list')).toMatchObject(refused)
  await ask('post', 'user/setpwd', { old_password: md5('morvane123'), password: md5('x') }, { token: await signIn('hexiaoyu') })
  expect(await call(token, 'GET', 'lawcases/list')).toMatchObject(refused)
})

test('a program may send JSON in place of a form', async () => {
  const token = await claimToken('luqing', 'calendar:write')
  const form = { title: '出差', htime: '2030-04-07 00:00', allday: 1 }
  const { data } = await call(token, 'POST', 'record', JSON.stringify(form))
  expect(items.get(data.id)).toMatchObject(form)
  expect(await call(token, 'POST', 'record', '{"title":')).toMatchObject({ code: 1, msg: '提交的内容格式有误' })
})

test.each([
  ['lawcases/list', 'lawcases', 'suc_amount'],
  ['lawcases/list', 'lawcases', 'actual_receipt'],
  ['project', 'project', 'w_fee'],
])('%s tells the same amount as the details of %s: %s', async (list, details, name) => {
  const token = await claimToken('chenli', 'case:read,project:read')
  const rows = (await call(token, 'GET', list, { pageSize: '100' })).data.data
  const row = rows.find((it: Record<string, string>) => Number(it[name]))
  expect(row[name]).toBe((await call(token, 'GET', `${details}/${row.id}`)).data[name])
})

test('a program has no more requests under way than a phone', async () => {
  const token = await claimToken('luqing', 'case:read')
  const answers = await Promise.all(Array.from({ length: 200 }, () => call(token, 'GET', 'lawcases/list')))
  expect(new Set(answers.map(({ msg }) => msg))).toEqual(new Set(['', '操作过于频繁，请稍后再试']))
})

test('every request that the skill describes exists', async () => {
  const skill = await (await server.request('/open-api/SKILL.md')).text()
  const rows = [...skill.matchAll(/\b(GET|POST|PUT) ([\w/]+(?:\{[^}]+\})?)/g)]
  expect(rows.length).toBeGreaterThan(20)
  const token = await claimToken('luqing', 'finance:read')
  for (const [, verb, path] of rows)
    expect([verb, path, (await call(token, verb!, path!.replace(/\{.*\}/, '1'))).code]).not.toContain(undefined)
})
