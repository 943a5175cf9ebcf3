import { beforeEach, expect, test } from 'vitest'
import { users } from '../people/accounts.ts'
import { latestLetters } from '../people/letters.ts'
import { messages } from '../people/notices.ts'
import { run } from '../storage/db.ts'
import { useServer } from '../testing.ts'
import { remindOfItems } from './reminders.ts'

const { ask, signIn } = useServer()
const person = (name: string) => users.find({ email: `${name}@example.com` })!

beforeEach(() => {
  run('DELETE FROM schedule_items')
  run('DELETE FROM messages')
})

const noticesOf = (name: string) => messages.all({ user_id: person(name).id }).map(({ type, action, data }) => ({ type, action, data }))
const weekly = JSON.stringify({ freq: 'WEEKLY', interval: 1 })

test('a due reminder is sent once to every participant, also after the server was off', async () => {
  const token = await signIn('luqing')
  const chen = person('chenli')
  const lu = person('luqing')
  users.update(chen.id, { bind_wxgz: 1, wxnotify: 1 })
  users.update(lu.id, { bind_wxgz: 1, wxnotify: 0 })
  const add = (form: Record<string, string>) => ask('post', 'record', { assit: String(chen.id), ...form }, { token })
  await add({ title: '开庭', htime: '2030-04-02 14:00', remind_time: '2030-04-02 13:30' })
  await add({ title: '已办', htime: '2030-04-02 14:00', remind_time: '2030-04-02 13:30', hstatus: '1' })
  const { data } = await add({ title: '例会', htime: '2030-04-02 10:00', remind_time: '2030-04-01 18:00', repeat_rule: weekly })
  run('DELETE FROM messages')
  const { org_id } = lu

  remindOfItems('2030-04-02 13:00')
  expect(noticesOf('luqing')).toEqual([])
  for (const minute of ['2030-04-02 13:30', '2030-04-02 13:31']) remindOfItems(minute)
  expect(noticesOf('luqing').map(({ action }) => action)).toEqual(['提醒：开庭（2030-04-02 14:00）'])
  expect(latestLetters().map(({ target }) => target)).toEqual(['微信 陈立'])

  // Two weeks later only the latest of the missed reminders is sent.
  remindOfItems('2030-04-22 17:59')
  remindOfItems('2030-04-22 18:00')
  expect(noticesOf('luqing').slice(1)).toEqual([
    {
      type: 4,
      action: '提醒：例会（2030-04-16 10:00）',
      data: { rcode: data.rcode, org_id, repeat_modify_date: '2030-04-16', htime_text: '2030-04-16 10:00', link_title: '' },
    },
    {
      type: 4,
      action: '提醒：例会（2030-04-23 10:00）',
      data: { rcode: data.rcode, org_id, repeat_modify_date: '2030-04-23', htime_text: '2030-04-23 10:00', link_title: '' },
    },
  ])
})

test('a clock that was wrong for a while neither stops the reminders nor repeats them', async () => {
  const token = await signIn('luqing')
  await ask('post', 'record', { title: '开庭', htime: '2030-04-02 14:00', remind_time: '2030-04-02 13:30' }, { token })
  const noticesAfter = (...minutes: string[]) => {
    run('DELETE FROM messages')
    for (const minute of minutes) remindOfItems(minute)
    return noticesOf('luqing').length
  }
  noticesAfter('2031-04-02 09:00')
  expect(noticesAfter('2030-04-02 13:29', '2030-04-02 13:30', '2030-04-02 13:31')).toBe(1)
  expect(noticesAfter('2020-01-01 00:00', '2020-01-01 00:01', '2031-04-02 09:01')).toBe(0)
})

test('users are notified when a colleague changes or deletes their schedule items', async () => {
  const token = await signIn('luqing')
  const chen = person('chenli').id
  const zhou = person('zhoumin').id
  const { data } = await ask('post', 'record', { title: '会见', htime: '2030-04-02 14:00', huser: String(chen) }, { token })
  const put = (form: Record<string, string>) => ask('put', `record/${data.rcode}`, form, { token })
  await put({ title: '会见当事人', content: '带上委托书' })
  await put({ htime: '2030-04-03 14:00', assit: String(zhou) })
  const id = String(data.id)
  await ask('post', 'recordsub', { record_id: id, content: '预约', host: String(zhou) }, { token })
  await ask('post', 'comment', { linktype: '4', linkid: id, content: '请确认 @周敏', atuids: String(zhou) }, { token })

  const actions = (name: string) => noticesOf(name).map(({ type, action }) => `${type} ${action}`)
  expect(actions('luqing')).toEqual([])
  expect(actions('chenli')).toEqual(['4 陆青邀请您参与日程：会见', '4 陆青调整了日程时间：会见当事人'])
  expect(actions('zhoumin')).toEqual([
    '4 陆青邀请您参与日程：会见当事人',
    '31 陆青给您分配了子任务：预约',
    '31 陆青在评论中提到了您：会见当事人',
  ])

  // Earlier notices no longer open the deleted item.
  await ask('delete', `record/${data.rcode}`, {}, { token })
  const deletion = '删除了日程：会见当事人'
  const last = '4 删除了日程：会见当事人（陆青）'
  expect(actions('chenli')).toEqual([`4 ${deletion}`, `4 ${deletion}`, last])
  expect(actions('zhoumin')).toEqual([`4 ${deletion}`, `31 ${deletion}`, `31 ${deletion}`, last])
})

test.each([
  [1, '开会 删除了日程：例会 开会 开会'],
  [2, '开会 删除了日程：例会 删除了日程：例会 删除了日程：例会'],
  [3, '删除了日程：例会 删除了日程：例会 删除了日程：例会 删除了日程：例会'],
])('deleting days of a series with scope %i disables only the notices of those days', async (scope, expected) => {
  const token = await signIn('luqing')
  const { data } = await ask('post', 'record', { title: '例会', htime: '2030-04-02 10:00', repeat_rule: weekly }, { token })
  const user_id = person('chenli').id
  for (const day of ['02', '09', '16', '23'])
    messages.insert({ user_id, category: 2, type: 4, action: '开会', data: { rcode: data.rcode, repeat_modify_date: `2030-04-${day}` } })
  await ask('delete', `record/${data.rcode}`, { repeat_modify_date: '2030-04-09', repeat_modify_type: String(scope) }, { token })
  const actions = noticesOf('chenli').map(({ action }) => action)
  expect(actions.join(' ')).toBe(expected)
})
