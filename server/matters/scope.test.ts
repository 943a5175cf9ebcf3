import { expect, test } from 'vitest'
import { useServer } from '../testing.ts'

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
