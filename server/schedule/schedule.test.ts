import { beforeEach, describe, expect, test } from 'vitest'
import { addDays } from '../../src/domain/time/days.ts'
import { caseProcedures } from '../matters/caseParts.ts'
import { stages } from '../matters/handling/stages.ts'
import { cases, workers } from '../matters/matters.ts'
import { members, orgs } from '../organisation/orgs.ts'
import { createUser } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { startSession } from '../people/sessions.ts'
import { queryRows, run } from '../storage/db.ts'
import { useServer } from '../testing.ts'
import { addItem, items } from './items.ts'
import { today } from './occurrences.ts'

const { server, ask, signIn } = useServer()
const id = (name: string) => String(users.find({ email: `${name}@example.com` })!.id)
type Row = Record<string, string | number>

beforeEach(() => run('DELETE FROM schedule_items'))

const add = async (name: string, form: Record<string, string>) => {
  const { data, ...answer } = await ask(
    'post',
    'record',
    { title: '会见', htime: `${today()} 10:00`, ...form },
    { token: await signIn(name) },
  )
  return { ...answer, ...data }
}
const requestAs = async (name: string, verb: string, path: string, data: Record<string, string> = {}) =>
  ask(verb, path, data, { token: await signIn(name) })
const titles = (rows: Row[]) => rows.map(({ title }) => title).join()
const calendar = async (name: string, is_team = '0') =>
  titles((await requestAs(name, 'get', 'calendar', { start_time: today(), end_time: today(), is_team })).data)

describe('an item', () => {
  test.each([
    [{ title: ' ' }, '请输入工作摘要'],
    [{ title: '甲'.repeat(31) }, '工作摘要不能超过30个字'],
    [{ time_cost: '两小时' }, '耗时必须是数字'],
    [{ htime: '2026-04-07 14:00', endtime: '2026-04-07 13:00' }, '结束时间必须大于办理时间'],
    [{ htime: '2026-02-30 14:00' }, '日期有误'],
    [{ htime: '1970-01-01 08:00', repeat_rule: '{"freq":"DAILY"}' }, '请选择开始时间'],
    [{ htime: '2026-04-07 14:00', repeat_rule: '{"freq":"DAILY"}', repeat_end_date: '2026-04-06' }, '重复结束必须大于办理时间'],
    [{ htime: '1950-01-01 08:00', endtime: '2199-01-01 08:00', repeat_rule: '{"freq":"DAILY"}' }, '重复日程每次最长366天'],
    [{ huser: '7' }, '办理人员不属于该组织'],
    [{ type: '1', linkid: '99999' }, '案件不存在或无权限查看'],
  ])('like %j is refused', async (form, msg) => {
    expect(await add('chenli', form)).toMatchObject({ code: 1, msg })
    expect(items.all()).toEqual([])
  })

  test('keeps the fields that a change does not send, and has no time if it is a to-do', async () => {
    const color = '{"bg":"#E6F0FF","text":"#0A6CFF"}'
    const form = {
      htime: '1970-01-01 08:00',
      content: '带上委托书',
      color,
      time_cost: '50',
      fee_cost: '12.5',
      assit: id('zhoumin'),
      is_private: '1',
    }
    const { rcode } = await add('chenli', form)
    await requestAs('chenli', 'put', `record/${rcode}`, { hstatus: '1' })
    const { data } = await requestAs('chenli', 'get', `record/${rcode}`)
    expect(data).toMatchObject({
      ...form,
      htime: 0,
      endtime: 0,
      time_cost: 50,
      fee_cost: '12.50',
      is_private: 1,
      hstatus: 1,
      huser: Number(id('chenli')),
    })
    expect(await calendar('chenli')).toBe('')
  })

  test('runs from 00:00 to 23:59 if it lasts all day', async () => {
    const { rcode } = await add('chenli', { allday: '1', htime: '2026-04-07 09:00' })
    const { data } = await requestAs('chenli', 'get', `record/${rcode}/edit`)
    const seconds = (time: string) => Date.parse(`${time}+08:00`) / 1000
    expect(data.record_data).toMatchObject({ htime: seconds('2026-04-07T00:00'), endtime: seconds('2026-04-07T23:59') })
  })
})

describe('the record of a case', () => {
  const constructionCase = () => cases.find({ case_name: '禾岸家居诉宏图建设厂房施工合同纠纷案' })!

  test('takes stages only from its case, and sets the hearing time of its procedure', async () => {
    const matter = constructionCase()
    const stage = stages.find({ type: 1, cid: matter.id })!
    const other = stages.find({ type: 2 })!
    const process = caseProcedures.find({ cid: matter.id, process_code: 'first' })!
    const time = () => caseProcedures.get(process.id)!.data.trial_time
    const link = { type: '1', linkid: String(matter.id), related_process_id: String(process.id) }
    caseProcedures.update(process.id, { data: { ...process.data, trial_time: '' } })

    expect(await add('chenli', { ...link, stage: String(other.id) })).toMatchObject({ code: 1, msg: '阶段不存在' })
    const { rcode } = await add('chenli', { ...link, stage: String(stage.id), title: '开庭', htime: '2030-04-07 09:00' })
    expect(time()).toBe('2030-04-07 09:00')
    await requestAs('chenli', 'put', `record/${rcode}`, { htime: '2030-04-08 09:00' })
    expect(time()).toBe('2030-04-08 09:00')
    caseProcedures.update(process.id, { data: { ...process.data, trial_time: '2030-05-01 14:00' } })
    await requestAs('chenli', 'put', `record/${rcode}`, { htime: '2030-04-09 09:00' })
    expect(time()).toBe('2030-05-01 14:00')

    const titlesInStage = async (stage_id: string) =>
      titles((await requestAs('zhoumin', 'get', 'record', { ...link, stage_id, pageSize: '50' })).data.data)
    expect([await titlesInStage(''), await titlesInStage(String(stage.id)), await titlesInStage('99')]).toEqual(['开庭', '开庭', ''])

    const freight = cases.find({ case_name: '禾岸家居诉鲲远物流公路货物运输合同纠纷案' })!
    await requestAs('chenli', 'put', `record/${rcode}`, { type: '1', linkid: String(freight.id) })
    expect(items.find({ rcode })).toMatchObject({ linkid: freight.id, stage: 0, related_process_id: 0 })
    await requestAs('chenli', 'put', `record/${rcode}`, { type: '0' })
    expect(items.find({ rcode })).toMatchObject({ type: 0, linkid: 0 })
  })

  test('can be changed only by its participants and by users with the right to the case’s records', async () => {
    const link = { type: '1', linkid: String(constructionCase().id) }
    const { rcode } = await add('chenli', link)
    const ownRecord = await add('hexiaoyu', link)
    const change = (code: string) => requestAs('hexiaoyu', 'put', `record/${code}`, { hstatus: '1' })
    expect(await change(rcode)).toMatchObject({ code: 0 })
    expect(await requestAs('hexiaoyu', 'delete', `record/${rcode}`)).toMatchObject({ code: 1, msg: '无权限操作！' })
    workers.remove({ type: 1, matter_id: constructionCase().id, user_id: Number(id('hexiaoyu')) })
    expect(await change(rcode)).toMatchObject({ code: 1, msg: '无权限操作！' })
    expect(await change(ownRecord.rcode)).toMatchObject({ code: 0 })
    const detail = async (code: string) => (await requestAs('hexiaoyu', 'get', `record/${code}`)).data
    expect(await detail(rcode)).toMatchObject({ may_edit: 0, may_comment: 0 })
    expect(await detail(ownRecord.rcode)).toMatchObject({ may_edit: 1, may_comment: 1 })
    expect(await requestAs('zhoumin', 'delete', `record/${rcode}`)).toMatchObject({ code: 0 })
    expect(await add('qianyun', link)).toMatchObject({ code: 1, msg: '无权限操作！' })
  })
})

describe('a team', () => {
  test('sees the items of all members, except private ones of others', async () => {
    await add('chenli', { title: '公开' })
    const { rcode, id: record_id } = await add('chenli', { title: '私密', is_private: '1', assit: id('zhoumin') })
    expect(await Promise.all(['chenli', 'zhoumin', 'luqing'].map((name) => calendar(name, 'true')))).toEqual([
      '公开,私密',
      '公开,私密',
      '公开',
    ])
    expect([await calendar('zhoumin'), await calendar('luqing')]).toEqual(['私密', ''])
    expect(titles((await requestAs('luqing', 'get', 'calendar/search', { is_team: '1', keyword: '' })).data)).toBe('公开')
    for (const [path, data] of [
      [`record/${rcode}`, {}],
      ['comment', { linktype: '4', linkid: String(record_id) }],
    ] as const)
      expect(await requestAs('luqing', 'get', path, data)).toMatchObject({ code: 1, msg: '日程不存在或无权限操作' })
  })

  test('has members who can read its schedule but not change it', async () => {
    const { rcode } = await add('chenli', {})
    expect(await calendar('qianyun', '1')).toBe('会见')
    for (const verb of ['put', 'delete'])
      expect(await requestAs('qianyun', verb, `record/${rcode}`, { hstatus: '1' })).toMatchObject({ msg: '无权限操作！' })
    expect(await requestAs('luqing', 'put', `record/${rcode}`, { hstatus: '1' })).toMatchObject({ code: 0 })
  })

  test('keeps its schedule apart from that of another space', async () => {
    const team = orgs.find({ name: '运河商事团队' })!
    const cookie = { token: await signIn('chenli'), headers: { cookie: `oa_storage_user_org_id=${team.id}` } }
    await ask('post', 'record', { title: '团队例会', htime: `${today()} 09:00` }, cookie)
    await add('chenli', {})
    const day = { start_time: today(), end_time: today() }
    for (const is_team of ['0', '1']) expect(titles((await ask('get', 'calendar', { ...day, is_team }, cookie)).data)).toBe('团队例会')
    expect(await calendar('chenli')).toBe('会见')
  })

  test('lists all its members, or only those of a department', async () => {
    const names = async (name: string) => {
      const org_id = String(orgs.find({ name })!.id)
      return (await requestAs('chenli', 'get', 'member', { org_id })).data.data.map(({ real_name }: Row) => real_name).join()
    }
    expect(await names('诉讼部')).toBe('周敏,沈一帆')
    expect((await names('明澄律师事务所')).split(',')).toHaveLength(6)
    const { data } = await requestAs('chenli', 'get', 'member', { keyword: '周敏' })
    expect(data.data[0].org_ids.split(',').map((it: string) => orgs.get(it)!.name)).toEqual(['明澄律师事务所', '诉讼部'])
    expect(await requestAs('hexiaoyu', 'get', 'member', { org_id: String(orgs.find({ name: '运河商事团队' })!.id) })).toMatchObject({
      code: 1,
    })
  })
})

const daily = '{"freq":"DAILY","interval":1}'

test('deleting a series keeps those days that the user may not delete from their case', async () => {
  const { rcode } = await add('chenli', { title: '例会', repeat_rule: '{"freq":"DAILY"}' })
  const linkid = String(cases.find({ case_name: '海川服饰诉博闻文化著作权许可使用合同纠纷案' })!.id)
  const tomorrow = { repeat_modify_date: addDays(today(), 1), repeat_modify_type: '1' }
  expect(await requestAs('chenli', 'put', `record/${rcode}`, { ...tomorrow, type: '1', linkid })).toMatchObject({ code: 0 })
  expect(await requestAs('hexiaoyu', 'delete', `record/${rcode}`, { repeat_modify_type: '3' })).toMatchObject({ code: 0 })
  expect(items.all()).toMatchObject([{ type: 1, linkid: Number(linkid), repeat_id: 0 }])
})

test('a record moves only between cases of one organisation, and both cases log it', async () => {
  const place = (case_name: string) => ({ type: '1', linkid: String(cases.find({ case_name })!.id) })
  const from = place('禾岸家居诉鲲远物流公路货物运输合同纠纷案')
  const to = place('海川服饰诉博闻文化著作权许可使用合同纠纷案')
  const { rcode } = await add('chenli', { title: '阅卷', ...from })
  const helper = createUser({ real_name: '外部律师' })
  workers.insert({ type: 1, matter_id: Number(from.linkid), user_id: helper.id, role_id: 7 })
  const token = startSession(helper)
  const ownCaseId = (await ask('post', 'lawcases', { case_name: '自己的案件', type: '1' }, { token })).data.id
  for (const place of [
    { type: '0', linkid: '0' },
    { type: '1', linkid: String(ownCaseId) },
  ])
    expect((await ask('put', `record/${rcode}`, place, { token })).code).toBe(1)
  expect(items.find({ rcode })).toMatchObject({ type: 1, linkid: Number(from.linkid) })

  expect(await requestAs('chenli', 'put', `record/${rcode}`, to)).toMatchObject({ code: 0 })
  const entries = queryRows<Row>("SELECT linkid, name FROM log_entries WHERE detail = '阅卷' ORDER BY id DESC LIMIT 2")
  expect(entries).toEqual([
    { linkid: Number(to.linkid), name: '添加了办理记录' },
    { linkid: Number(from.linkid), name: '移出了办理记录' },
  ])
})

test('the to-do list shows each series once, and the "我" tab shows the same number', async () => {
  await add('luqing', { title: '日报', htime: '2026-01-05 18:00', repeat_rule: daily })
  await add('luqing', { title: '待定', htime: '1970-01-01 08:00' })
  await add('luqing', { title: '已办', hstatus: '1' })
  await add('luqing', { title: '过期', htime: '2026-01-06 09:00', endtime: '2026-01-06 10:00' })
  const { data } = await requestAs('luqing', 'get', 'record', { isTeam: '0', hstatus: '0', is_dbList: 'true' })
  const rows = Object.fromEntries(data.data.map(({ title, htime, date }: Row) => [title, [htime, date]]))
  expect(rows).toEqual({
    日报: [`${today()} 18:00`, today().replaceAll('-', '/')],
    待定: ['', ''],
    过期: ['2026-01-06 09:00', '2026/01/06'],
  })
  expect((await requestAs('luqing', 'get', 'analytics/personal')).data.record_count).toBe(3)
})

test('a search filters items by word, link and dates, and shows a series on its next matching day', async () => {
  await add('luqing', { title: '例会', content: '进展100%', htime: '2097-04-02 10:00', repeat_rule: '{"freq":"WEEKLY"}' })
  await add('luqing', { title: '会见', htime: '2097-04-10 10:00', endtime: '2097-04-11 10:00' })
  await add('luqing', { title: '待定', htime: '1970-01-01 08:00' })
  const search = async (form: Record<string, string>) => {
    const all = { is_team: '0', keyword: '', type: 'null', htime: '{"start":"","end":""}', endtime: '{"start":"","end":""}', ...form }
    return (await requestAs('luqing', 'get', 'calendar/search', all)).data
      .map(({ title, date }: Row) => title + String(date).slice(5))
      .join(' ')
  }
  expect(await search({})).toBe('待定 会见04/10 例会04/02')
  expect(await search({ keyword: '0%' })).toBe('例会04/02')
  expect(await search({ type: '1' })).toBe('')
  expect(await search({ htime: '{"start":"2097-04-05","end":"2097-04-30"}', orderBy: 'htime', orderDesc: 'false' })).toBe(
    '例会04/09 会见04/10',
  )
  expect(await search({ htime: '{"start":"2097-04-10","end":"2097-04-15"}' })).toBe('会见04/10')
  expect(await search({ endtime: '{"start":"2097-04-11","end":""}' })).toBe('会见04/10')
})

test('a sub-task of a private item can be assigned only to its participants', async () => {
  const { id: record_id } = await add('luqing', { is_private: '1', assit: id('zhoumin') })
  const give = (host: string) => requestAs('luqing', 'post', 'recordsub', { record_id: String(record_id), content: '预约', host: id(host) })
  expect(await give('chenli')).toMatchObject({ code: 1, msg: '私密日程的子任务只能由参与人员办理' })
  expect(await give('zhoumin')).toMatchObject({ code: 0 })
})

test('an item of the firm offers the firm’s people and cases even if it is opened from a team', async () => {
  const [firm, team] = ['明澄律师事务所', '运河商事团队'].map((name) => orgs.find({ name })!.id)
  const formerColleague = users.insert({ real_name: '旧同事', org_id: firm })
  const { rcode } = await add('luqing', { assit: id('zhoumin') })
  run('UPDATE schedule_items SET assit = ?', [`${id('zhoumin')},${formerColleague.id}`])
  const listCaseIds = async (form = {}) => (await requestAs('luqing', 'get', 'getMycases', form)).data.map((it: Row) => it.id).join()
  const firmCaseIds = await listCaseIds()
  await requestAs('luqing', 'post', 'user/switchspace', { org_id: String(team) })
  try {
    const { data } = await requestAs('luqing', 'get', `record/${rcode}`)
    expect(data.org_id).toBe(firm)
    const peopleNames = data.teammembers_list.map(({ real_name }: Row) => real_name)
    expect(peopleNames).toEqual(expect.arrayContaining(['周敏', '旧同事']))
    expect(await listCaseIds()).not.toBe(firmCaseIds)
    expect(await listCaseIds({ org_id: String(firm) })).toBe(firmCaseIds)
    // A record for a case of the firm belongs to the firm, whatever space it was added in.
    const linkid = firmCaseIds.split(',')[0]!
    const record = await add('luqing', { type: '1', linkid, assit: id('zhoumin') })
    expect(items.get(record.id)).toMatchObject({ org_id: cases.get(linkid)!.org_id })
  } finally {
    await requestAs('luqing', 'post', 'user/switchspace', { org_id: String(firm) })
  }
})

test('the page of a client shows the records of the cases in every space', async () => {
  const { id: record_id } = await add('zhoumin', { type: '1', linkid: '1' })
  for (const name of ['运河商事团队', '明澄律师事务所']) {
    await requestAs('zhoumin', 'post', 'user/switchspace', { org_id: String(orgs.find({ name })!.id) })
    const { data } = await requestAs('zhoumin', 'get', `getRecordsByClient/${cases.get(1)!.cl_id}`, { type: 'lawcase' })
    expect(data.data, name).toMatchObject([{ id: record_id }])
  }
})

test('the calendar subscription works without a session and follows moved and deleted days', async () => {
  const first = addDays(today(), 1)
  const { rcode } = await add('luqing', {
    title: '例会；周会,月会',
    htime: `${first} 10:00`,
    endtime: `${first} 11:00`,
    repeat_rule: daily,
    repeat_end_date: addDays(first, 3),
  })
  const on = (days: number) => ({ repeat_modify_date: addDays(first, days), repeat_modify_type: '1' })
  await requestAs('luqing', 'put', `record/${rcode}`, { ...on(1), htime: `${addDays(first, 9)} 07:30`, endtime: '' })
  await requestAs('luqing', 'delete', `record/${rcode}`, on(2))
  await add('luqing', { title: '出差\rEND:VEVENT', htime: `${first} 00:00`, allday: '1' })

  const { url } = (await requestAs('luqing', 'get', 'calendar/rssUrl')).data
  const answer = await server.request(new URL(url).pathname)
  expect(answer.headers.get('content-type')).toContain('text/calendar')
  const text = (await answer.text()).replaceAll('\r\n ', '')
  const starts = [...text.matchAll(/DTSTART\S*:(\S+)/g)].map(([, start]) => start)
  const stamp = (days: number) => addDays(first, days).replaceAll('-', '')
  expect(starts).toEqual([stamp(0), `${stamp(0)}T020000Z`, `${stamp(3)}T020000Z`, `${stamp(8)}T233000Z`])
  expect(text).toContain('SUMMARY:例会；周会\\,月会')
  expect(text.split(/\r\n?|\n/)).toContain('SUMMARY:出差\\nEND:VEVENT')
  expect((await server.request(new URL(url).pathname.replace(/.(?=\.ics)/, (last) => (last === '0' ? '1' : '0')))).status).toBe(404)

  // After leaving the organisation the user no longer sees its items.
  members.remove({ user_id: Number(id('luqing')) })
  expect(await (await server.request(new URL(url).pathname)).text()).not.toContain('BEGIN:VEVENT')
})

test('a calendar with too many items is refused, and the subscription keeps the days around today', async () => {
  const user = Number(id('zhoumin'))
  const first = addDays(today(), -300)
  const content = '长📎文'.repeat(700)
  for (let number = 0; number < 60; number++)
    addItem({ org_id: users.get(user)!.org_id, huser: user, title: '打卡', content, htime: `${first} 09:00`, repeat_rule: daily })

  const days = (last: number) => requestAs('zhoumin', 'get', 'calendar', { start_time: today(), end_time: addDays(today(), last) })
  expect(await days(365)).toMatchObject({ code: 1, msg: '日程超过10000项，请缩短查询的时间' })
  const month = (await days(30)).data
  expect(month.length).toBeGreaterThanOrEqual(60 * 31)
  expect(JSON.stringify(month).length / month.length).toBeLessThan(1000)

  const { url } = (await requestAs('zhoumin', 'get', 'calendar/rssUrl')).data
  const text = await (await server.request(new URL(url).pathname)).text()
  for (const day of [-1, 0, 1]) expect(text.split(`DTSTART:${addDays(today(), day).replaceAll('-', '')}`)).toHaveLength(61)
  expect(text.length).toBeLessThan(2_500_000)
  expect(text.split('\r\n').filter((line) => Buffer.byteLength(line) > 75)).toEqual([])
  expect(text.replaceAll('\r\n ', '')).toContain(`DESCRIPTION:${content}`)
})
