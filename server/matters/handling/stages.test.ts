import { expect, test } from 'vitest'
import { users } from '../../people/accounts.ts'
import { addItem, items } from '../../schedule/items.ts'
import { useServer } from '../../testing.ts'
import { cases } from '../matters.ts'
import { type Stage, stages } from './stages.ts'

const { ask, signIn } = useServer()

test('a case has at most one current stage, and changing it needs the right', async () => {
  const cid = cases.find({ case_name: '禾岸家居诉宏图建设厂房施工合同纠纷案' })!.id
  const current = () => stages.all({ type: 1, cid, active: 1 }).map(({ name }) => name)
  const { id } = stages.find({ type: 1, cid, name: '二审' })!
  const host = await signIn('chenli')
  const finance = await signIn('qianyun')

  expect(await ask('put', `stage/${id}`, { active: '1' }, { token: finance })).toMatchObject({ code: 1, msg: '无权限操作！' })
  expect(current()).toEqual(['执行'])
  await ask('put', `stage/${id}`, { active: '1' }, { token: host })
  expect(current()).toEqual(['二审'])
  await ask('put', `stage/${id}`, { active: '0' }, { token: host })
  expect(current()).toEqual([])

  const answer = await ask('post', 'stage', { cid: String(cid), type: '1', name: '再审' }, { token: host })
  const { data } = await ask('get', 'stage', { cid: String(cid), type: '1' }, { token: finance })
  expect(data.at(-1)).toMatchObject({ id: answer.data.id, name: '再审', active: 0 })
})

test('deleting a stage deletes its records, except private ones that the user cannot see', async () => {
  const cid = cases.find({ case_name: '禾岸家居诉宏图建设厂房施工合同纠纷案' })!.id
  const [first, other] = stages.all({ type: 1, cid }) as [Stage, Stage]
  const host = users.find({ real_name: '陈立' })!
  const stageItems = items.all({ type: 1, linkid: cid, stage: first.id })
  const note = addItem({ org_id: 1, title: '自己的备忘', type: 1, linkid: cid, stage: first.id, huser: host.id, is_private: 1 })
  const otherItemCount = items.all({ type: 1, linkid: cid, stage: other.id }).length

  expect(stageItems.length).toBeGreaterThan(0)
  const remove = async (name: string) => ask('delete', `stage/${first.id}`, {}, { token: await signIn(name) })
  // An assistant may not delete records of others, not even with their stage.
  expect(await remove('hexiaoyu')).toMatchObject({ code: 1, msg: '该阶段下有您无权删除的办理记录' })
  expect(items.all({ type: 1, linkid: cid, stage: first.id })).toHaveLength(stageItems.length + 1)
  expect(await remove('zhoumin')).toMatchObject({ code: 0 })
  expect(stageItems.filter(({ id }) => items.get(id))).toEqual([])
  expect(items.get(note.id)).toMatchObject({ title: '自己的备忘', stage: 0 })
  expect(items.all({ type: 1, linkid: cid, stage: other.id })).toHaveLength(otherItemCount)
})

test('a template adds its stages after the existing ones, and only its author can change it', async () => {
  const { id, case_name } = cases.find({ case_name: '林晓峰与云栈科技劳动争议案' })!
  const author = await signIn('zhoumin')
  const colleague = await signIn('chenli')
  const form = { type: '1', name: '劳动争议', is_team: '1', stages: '[{"name":"仲裁","index":1},{"name":"举证,质证","index":2}]' }
  await ask('post', 'stage', { cid: String(id), type: '1', name: '咨询' }, { token: author })
  await ask('post', 'stagetpl', { ...form, cid: String(id) }, { token: author })
  const names = () => stages.all({ type: 1, cid: id }).map(({ name }) => name)
  expect(names(), case_name).toEqual(['咨询', '仲裁', '举证,质证'])

  const { data } = await ask('get', 'stagetpl', { type: '1', is_public: '1' }, { token: colleague })
  expect(data.map(({ name }: { name: string }) => name)).toEqual(['民事诉讼', '刑事辩护', '劳动争议'])
  const sharedTemplate = data.at(-1)
  expect(sharedTemplate.stages.split(',')).toEqual(['仲裁', '举证，质证'])
  expect(await ask('put', `stagetpl/${sharedTemplate.id}`, { ...form, name: '我的' }, { token: colleague })).toMatchObject({ code: 1 })
  expect(await ask('delete', `stagetpl/${data[0].id}`, {}, { token: colleague })).toMatchObject({ code: 1 })
  await ask('post', 'storeStagesBytpl', { cid: String(id), type: '1', tpl_id: String(sharedTemplate.id) }, { token: colleague })
  expect(names()).toEqual(['咨询', '仲裁', '举证,质证', '仲裁', '举证,质证'])
})
