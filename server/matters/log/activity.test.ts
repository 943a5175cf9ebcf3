import { beforeAll, expect, test } from 'vitest'
import { files } from '../../files/files.ts'
import { users } from '../../people/accounts.ts'
import { messages } from '../../people/notices.ts'
import { run } from '../../storage/db.ts'
import { useServer } from '../../testing.ts'
import { type Case, cases, workers } from '../matters.ts'
import { fillMoneyColumn } from './log.ts'

const { ask: askAs, signIn } = useServer()
const tokens: Record<string, string> = {}
const ask = (verb: string, path: string, data: Record<string, string> = {}, who = 'chenli') =>
  askAs(verb, path, data, { token: tokens[who] })
const REFUSED = { code: 1, msg: '无权限操作！' }

let freightCase: Case
beforeAll(async () => {
  for (const name of ['chenli', 'zhoumin', 'hexiaoyu', 'qianyun']) tokens[name] = await signIn(name)
  freightCase = cases.find({ case_name: '禾岸家居诉鲲远物流公路货物运输合同纠纷案' })!
  workers.insert({ type: 1, matter_id: freightCase.id, user_id: users.find({ email: 'hexiaoyu@example.com' })!.id, role_id: 7 })
})

test('a case name is suggested after a change of parties, unless the case has it already', async () => {
  const cid = String(freightCase.id)
  const party = { cid, dsr_type: '2', type: '2', name: '第三人物流公司', c_type: '131' }
  const { data } = await ask('post', 'privyc', party)
  expect(data.case_name).toBe('杭州禾岸家居有限公司 Vs 鲲远物流有限公司')
  await ask('put', `lawcases/${cid}`, { case_name: data.case_name })
  expect((await ask('put', `privyc/${data.id}`, { phone: '0571-1' })).data).not.toHaveProperty('case_name')
  expect((await ask('get', `privyc/${data.id}`)).data).toMatchObject({
    ...party,
    cid: freightCase.id,
    dsr_type: 2,
    type: 2,
    c_type: 131,
    phone: '0571-1',
  })

  expect(await ask('post', 'privyc', { ...party, name: ' ' })).toMatchObject({ code: 1, msg: '单位名称不可为空' })
  expect(await ask('post', 'privyc', { ...party, c_type: '' })).toMatchObject({ code: 1, msg: '属性不可为空' })
  expect(await ask('put', `privyc/${data.id}`, { name: '改' }, 'qianyun')).toMatchObject(REFUSED)
  expect(await ask('delete', `privyc/${data.id}`, {}, 'hexiaoyu')).toMatchObject(REFUSED)
  expect(await ask('delete', `privyc/${data.id}`)).toMatchObject({ code: 0 })
})

test('log entries about money are shown only to users who may see that money', async () => {
  const matterLink = { linktype: '1', linkid: String(freightCase.id) }
  tokens.luqing = await signIn('luqing')
  const receivable = { ...matterLink, title: '和解款三百万', r_amount: '3000000', effective_amount: '0' }
  expect(await ask('post', 'receivables', receivable)).toMatchObject({ code: 0 })
  const expense = {
    ...matterLink,
    title: '和解公证费',
    amount: '500',
    hdate: '2026-01-05',
    payer: '1',
    uid: String(users.find({ real_name: '陈立' })!.id),
  }
  expect(await ask('post', 'expense', expense)).toMatchObject({ code: 0 })
  await ask('put', `lawcases/${freightCase.id}`, { stage_text: '和解中' })

  const loggedActions = async (who: string, path: string, data: Record<string, string>) => {
    const { data: entries } = (await ask('get', path, { pageSize: '50', ...data }, who)).data
    return (entries as { action: { name: string; detail: string } }[])
      .map(({ action }) => action)
      .filter(({ detail }) => detail.includes('和解'))
      .map(({ name }) => name)
  }
  const moneyActions = ['添加了支出', '添加了收款']
  for (const [who, ofCase, ofAll] of [
    ['chenli', moneyActions, moneyActions],
    ['qianyun', moneyActions, moneyActions],
    ['hexiaoyu', [], []],
  ] as const) {
    expect([who, await loggedActions(who, 'logs/resLog', { ...matterLink, type: '2' })]).toEqual([who, ofCase])
    expect([who, await loggedActions(who, 'team/log', {})]).toEqual([who, ofAll])
  }
  // Entries stored before the `money` column existed.
  run('UPDATE log_entries SET money = NULL')
  fillMoneyColumn()
  expect(await loggedActions('hexiaoyu', 'team/log', {})).toEqual([])
  // A lawyer sees only the money of her own cases.
  expect(await loggedActions('luqing', 'team/log', {})).toEqual([])
})

test('comments and log entries form one list, and mentions reach only users who may open the matter', async () => {
  const matterLink = { linktype: '1', linkid: String(freightCase.id) }
  const activity = async (type: string) => (await ask('get', 'logs/resLog', { ...matterLink, type, page: '1', pageSize: '10' })).data
  const file = files.find({ file_type: 'casefile', linktype: 1, linkid: freightCase.id })!
  await ask('put', `cfile/${file.id}`, { file_name: '补充证据' })
  expect((await activity('2')).data[0].action).toEqual({ name: '修改了文件名', detail: `补充证据.${file.ext}` })

  const previousActivity = await activity('3')
  const mentionedId = users.find({ email: 'zhoumin@example.com' })!.id
  const [stranger, colleague] = ['suwei', 'luqing'].map((name) => users.find({ email: `${name}@example.com` })!.id)
  const comment = {
    linktype: '5',
    linkid: matterLink.linkid,
    content: '请补充证据 @周敏',
    atuids: `${mentionedId},${stranger},${colleague}`,
  }
  expect(await ask('post', 'comment', { ...comment, content: ' ' })).toMatchObject({ code: 1, msg: '评论内容不可为空' })
  const { data, msg } = await ask('post', 'comment', comment)
  expect(msg).toBe('评论成功，陆青无权查看，未收到提醒')

  const updatedActivity = await activity('1')
  expect(updatedActivity.data[0]).toMatchObject({ user_name: '陈立', comment: { id: data.id, content: comment.content } })
  expect([updatedActivity.total_comment, updatedActivity.total_dongtai]).toEqual([
    previousActivity.total_comment + 1,
    previousActivity.total_dongtai,
  ])
  expect((await activity('2')).data.every((entry: { action?: object }) => entry.action)).toBe(true)
  expect(messages.find({ user_id: stranger, category: 1, type: 1 })).toBeUndefined()
  const [notice] = messages.all({ user_id: mentionedId }, 'ORDER BY id DESC LIMIT 1')
  expect(notice).toMatchObject({ type: 1, data: { id: freightCase.id, case_code: freightCase.case_code } })

  expect(await ask('delete', `comment/${data.id}`, {}, 'hexiaoyu')).toMatchObject(REFUSED)
  expect(await ask('delete', `comment/${data.id}`)).toMatchObject({ code: 0 })
  expect((await activity('3')).data).toEqual(previousActivity.data)
})

test('the log still names a deleted matter, and shows its money only to users who could see it', async () => {
  const { id, case_code } = (await ask('post', 'lawcases', { case_name: '误建的案件', type: '1' })).data
  await ask('post', 'receivables', { linktype: '1', linkid: String(id), title: '首付', r_amount: '100', effective_amount: '0' })
  await ask('post', 'lawcases/batchDelete', { codes: case_code })
  const loggedEntries = async (who: string) =>
    ((await ask('get', 'team/log', { pageSize: '50' }, who)).data.data as { action: { name: string }; linkinfo: object }[])
      .filter(({ linkinfo }) => 'id' in linkinfo && linkinfo.id === id)
      .map(({ action, linkinfo }) => ({ ...linkinfo, name: action.name, of: 'name' in linkinfo && linkinfo.name }))
  const entry = (name: string) => ({ type: 1, id, code: '', name, of: '误建的案件' })
  expect(await loggedEntries('chenli')).toEqual(['删除了案件', '添加了收款', '新建了案件'].map(entry))
  expect(await loggedEntries('hexiaoyu')).toEqual(['删除了案件', '新建了案件'].map(entry))
})
