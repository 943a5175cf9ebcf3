import { expect, test } from 'vitest'
import { useServer } from '../../testing.ts'
import { cases } from '../matters.ts'
import { stages } from './stages.ts'

const { ask, signIn } = useServer()

test('a case is in one stage at a time; who may not add stages leaves it there', async () => {
  const cid = cases.find({ case_name: '禾岸家居诉宏图建设厂房施工合同纠纷案' })!.id
  const current = () => stages.all({ type: 1, cid, active: 1 }).map(({ name }) => name)
  const { id } = stages.find({ type: 1, cid, name: '二审' })!
  const [host, finance] = [await signIn('chenli'), await signIn('qianyun')]

  expect(await ask('put', `stage/${id}`, { active: '1' }, { token: finance })).toMatchObject({ code: 1, msg: '无权限操作！' })
  expect(current()).toEqual(['执行'])
  await ask('put', `stage/${id}`, { active: '1' }, { token: host })
  expect(current()).toEqual(['二审'])
  await ask('put', `stage/${id}`, { active: '0' }, { token: host })
  expect(current()).toEqual([])

  const added = await ask('post', 'stage', { cid: String(cid), type: '1', name: '再审' }, { token: host })
  const { data } = await ask('get', 'stage', { cid: String(cid), type: '1' }, { token: finance })
  expect(data.at(-1)).toMatchObject({ id: added.data.id, name: '再审', active: 0 })
})
