import { expect, test } from 'vitest'
import { orgs } from '../organisation/orgs.ts'
import { useServer } from '../testing.ts'
import { cardOf } from './orgCards.ts'

const { ask, signIn } = useServer()

test('the firm’s card and its people are open to everybody with its code, but not by the firm’s id', async () => {
  const { code, org_id } = cardOf(orgs.find({ type: 3 })!)
  const client = await signIn('client')
  for (const token of [undefined, client]) {
    const { data } = await ask('get', 'teamcard', { code, linktype: '2' }, { token })
    expect(data).toMatchObject({ name: '明澄律师事务所', contact_man: '钱芸' })
    expect((await ask('get', 'namecard/team', { linkid: data.linkid, linktype: '2' }, { token })).data.data).toHaveLength(4)
  }
  expect(await ask('get', 'namecard/team', { linkid: String(org_id), linktype: '2' })).toMatchObject({ msg: '名片不存在' })
})

test('a change of one field leaves the others of a card alone', async () => {
  const token = await signIn('chenli')
  const { data } = await ask('get', 'namecard', {}, { token })
  await ask('put', 'namecard', { job: '主任' }, { token })
  expect((await ask('get', 'showNameCard', { code: data.code })).data).toMatchObject({ name: '陈立', job: '主任', mobile: data.mobile })
  expect((await ask('get', 'namecard/edit', {}, { token: await signIn('hexiaoyu') })).code).toBe(1)
})
