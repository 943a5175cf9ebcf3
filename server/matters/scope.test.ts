import { expect, test } from 'vitest'
import { members, orgs, users } from '../people/accounts.ts'
import { useServer } from '../testing.ts'
import { rightsOn } from './door.ts'
import { matterTables } from './matters.ts'

const { ask, signIn } = useServer()
const view = (filter_id: string) => ({ sdata: JSON.stringify({ filter_id }) })

test.each<[path: string, own: Record<string, string>, all: Record<string, string>]>([
  ['lawcases/list', view('1'), view('3')],
  ['analytics/v3/case/top', { huser: '1' }, {}],
  ['analytics/workbench/caseSummary', { type: '1' }, { type: '2' }],
  ['analytics/workbench/financeSummary', { type: '1' }, { type: '2' }],
  ['property', { isTeam: '0' }, { isTeam: '1' }],
])('%s tells of all the firm’s matters only who may see them', async (path, own, all) => {
  const [partner, lawyer] = [await signIn('zhoumin'), await signIn('shenyifan')]
  const told = async (token: string, data: Record<string, string>) => (await ask('get', path, data, { token })).data
  expect(await told(lawyer, all)).toEqual(await told(lawyer, own))
  expect(await told(partner, all)).not.toEqual(await told(partner, own))
})

test('who leads a department does not see or run the whole firm from there', async () => {
  const lawyer = users.find({ email: 'shenyifan@example.com' })!
  const { id } = orgs.find({ name: '诉讼部' })!
  members.update(members.find({ org_id: id, user_id: lawyer.id })!.id, { role: 'partner' })
  const there = { token: await signIn('shenyifan'), headers: { cookie: `oa_storage_user_org_id=${id}` } }
  for (const [type, path] of [
    [1, 'lawcases/list'],
    [2, 'project'],
  ] as const) {
    const listed: { id: number }[] = (await ask('get', path, { ...view('3'), pageSize: '1000' }, there)).data.data
    expect(listed.filter(({ id }) => !rightsOn(type, matterTables[type].get(id)!, lawyer))).toEqual([])
  }
  for (const [verb, path] of [
    ['post', 'notice'],
    ['put', 'orgInfo'],
  ] as const)
    expect(await ask(verb, path, { title: '公告', content: '公告', status: '1', case_done_apply_status: '1' }, there)).toMatchObject({
      code: 1,
    })
})
