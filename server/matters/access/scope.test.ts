import { expect, test } from 'vitest'
import { filings } from '../../approvals/filings.ts'
import { members, orgs, wholeOrgIds } from '../../organisation/orgs.ts'
import { users } from '../../people/accounts.ts'
import { useServer } from '../../testing.ts'
import { type MatterType, matterTables, workers } from '../matters.ts'
import { rightsOn } from './door.ts'

const { ask, signIn } = useServer()
const view = (filter_id: string) => ({ sdata: JSON.stringify({ filter_id }) })

test.each<[path: string, ownQuery: Record<string, string>, allQuery: Record<string, string>]>([
  ['lawcases/list', view('1'), view('3')],
  ['analytics/v3/case/top', { huser: '1' }, {}],
  ['analytics/workbench/caseSummary', { type: '1' }, { type: '2' }],
  ['analytics/workbench/financeSummary', { type: '1' }, { type: '2' }],
  ['property', { isTeam: '0' }, { isTeam: '1' }],
])('%s includes all matters of the firm only for users who may see them', async (path, ownQuery, allQuery) => {
  const partner = await signIn('zhoumin')
  const lawyer = await signIn('shenyifan')
  const getData = async (token: string, data: Record<string, string>) => (await ask('get', path, data, { token })).data
  expect(await getData(lawyer, allQuery)).toEqual(await getData(lawyer, ownQuery))
  expect(await getData(partner, allQuery)).not.toEqual(await getData(partner, ownQuery))
})

test('a department’s space shows only its own matters, and the same sum of receivables everywhere', async () => {
  const { id } = orgs.find({ name: '诉讼部' })!
  const departmentSession = { token: await signIn('chenli'), headers: { cookie: `oa_storage_user_org_id=${id}` } }
  const get = async (path: string, data = {}) => (await ask('get', path, data, departmentSession)).data
  const ownCases = (await get('getMycases')) as { id: number }[]
  const [matter] = ownCases
  await ask(
    'post',
    'receivables',
    { linktype: '1', linkid: String(matter!.id), title: '新款', r_amount: '7', effective_amount: '0' },
    departmentSession,
  )
  const receivables: { linktype: MatterType; linkid: number; title: string; r_amount: string }[] = (
    await get('receivables', { select_org_id: '', pageSize: '1000' })
  ).data
  expect(receivables[0]!.title).toBe('新款')
  const allCases: { id: number }[] = (await get('lawcases/list', { ...view('3'), pageSize: '1000' })).data
  const orgIds = [...ownCases, ...allCases].map((it) => matterTables[1].get(it.id)!.org_id)
  expect(new Set([...orgIds, ...receivables.map((it) => matterTables[it.linktype].get(it.linkid)!.org_id)])).toEqual(new Set([id]))
  // Filings of the whole firm are listed unless a department is chosen.
  const filingOrgIds = async (query: object) => {
    const { data } = await get('firmcase', { page: '1', pageSize: '1000', ...query })
    return new Set(data.map((it: { linktype: 1 | 2; linkid: number }) => matterTables[it.linktype].get(it.linkid)!.org_id))
  }
  expect((await filingOrgIds({})).size).toBeGreaterThan(1)
  expect(await filingOrgIds({ select_org_id: `${id},${orgs.get(id)!.pid}` })).toEqual(new Set([id]))
  const sum = receivables.reduce((all, { r_amount }) => all + Number(r_amount), 0).toFixed(2)
  expect((await get('analytics/workbench/financeSummary', { type: '2' })).summary.amount_yingshou).toBe(sum)
})

test('finance staff can choose any matter of the firm, helpers only shared ones and none for money', async () => {
  const choiceIds = async (name: string, path: string, data = {}) =>
    (await ask('get', path, data, { token: await signIn(name) })).data.map((it: { id: number }) => it.id).sort()
  const firmOrgIds = wholeOrgIds(orgs.find({ name: '诉讼部' })!)
  const firmMatterIds = (type: MatterType) => matterTables[type].all().flatMap(({ id, org_id }) => (firmOrgIds.includes(org_id) ? id : []))
  expect(await choiceIds('qianyun', 'getMycases', { for_money: '1' })).toEqual(firmMatterIds(1).sort())
  expect(await choiceIds('qianyun', 'getMyClient')).toEqual(firmMatterIds(3).sort())
  expect(await choiceIds('suwei', 'getMyProjects')).toHaveLength(1)
  expect(await choiceIds('suwei', 'getMyProjects', { for_money: '1' })).toEqual([])

  // A request can be linked to any matter whose filing has passed, whoever filed it.
  const linkableIds = async (name: string) =>
    (await ask('get', 'firmstamp/create', {}, { token: await signIn(name) })).data.link_arr.map((it: { id: number }) => it.id)
  const passedFilings = filings.all({ status: 2, latest: 1 }, 'ORDER BY id DESC')
  const user_id = users.find({ email: 'hexiaoyu@example.com' })!.id
  workers.insert({ type: passedFilings[0]!.linktype as MatterType, matter_id: passedFilings[0]!.linkid, user_id, role_id: 7 })
  expect(await linkableIds('hexiaoyu')).toEqual([passedFilings[0]!.id])
  expect(await linkableIds('qianyun')).toEqual(passedFilings.map(({ id }) => id))
})

test('the head of a department cannot see all matters of the firm or change its settings', async () => {
  const lawyer = users.find({ email: 'shenyifan@example.com' })!
  const { id } = orgs.find({ name: '诉讼部' })!
  members.update(members.find({ org_id: id, user_id: lawyer.id })!.id, { role: 'partner' })
  const departmentSession = { token: await signIn('shenyifan'), headers: { cookie: `oa_storage_user_org_id=${id}` } }
  for (const [type, path] of [
    [1, 'lawcases/list'],
    [2, 'project'],
  ] as const) {
    const matters: { id: number }[] = (await ask('get', path, { ...view('3'), pageSize: '1000' }, departmentSession)).data.data
    expect(matters.filter(({ id }) => !rightsOn(type, matterTables[type].get(id)!, lawyer))).toEqual([])
  }
  for (const [verb, path] of [
    ['post', 'notice'],
    ['put', 'orgInfo'],
  ] as const)
    expect(
      await ask(verb, path, { title: '公告', content: '公告', status: '1', case_done_apply_status: '1' }, departmentSession),
    ).toMatchObject({
      code: 1,
    })
})
