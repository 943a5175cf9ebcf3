import { beforeEach, describe, expect, test } from 'vitest'
import { addDays } from '../../src/domain/time/days.ts'
import { files, readBytes, type StoredFile, storeFile } from '../files/files.ts'
import { users } from '../people/accounts.ts'
import { run } from '../storage/db.ts'
import { useServer } from '../testing.ts'
import { items, SCHEDULE_LINKTYPE, subTasks } from './items.ts'
import { today } from './occurrences.ts'

const { ask, signIn } = useServer()
let token = ''
let rcode = ''

const weekly = JSON.stringify({ freq: 'WEEKLY', interval: 1, byDay: 'TU', byMonth: '', byMonthDay: '' })
const series = {
  title: '例会',
  htime: '2026-04-07 14:00',
  endtime: '2026-04-07 15:00',
  remind_time: '2026-04-07 13:30',
  repeat_rule: weekly,
}
const add = async (more: Record<string, string> = {}) => (await ask('post', 'record', { ...series, ...more }, { token })).data.rcode

beforeEach(async () => {
  token ||= await signIn('luqing')
  run('DELETE FROM schedule_items')
  rcode = await add()
})

interface Entry {
  rcode: string
  title: string
  date: string
  htime_text: string
  hstatus: number
  repeat_id: number
  repeat_rule: string
}
const entries = async (to = '2026-04-30'): Promise<Entry[]> =>
  (await ask('get', 'calendar', { start_time: '2026-04-01', end_time: to }, { token })).data
/** The days of April as "07 14 21@10"; the hour is left out if it is 14. */
const days = async (to?: string) =>
  (await entries(to)).map(({ htime_text }) => htime_text.slice(8, 13).replace(' 14', '').replace(' ', '@')).join(' ')

const dayFields = (date: string, scope: number | undefined) => ({
  repeat_modify_date: date && `2026-04-${date}`,
  ...(scope && { repeat_modify_type: String(scope) }),
})
/** Sends the whole form, as the item's page does. */
async function put(date: string, scope: number | undefined, changes: Record<string, string>, code = rcode) {
  const { data } = await ask('get', `record/${code}`, dayFields(date, undefined), { token })
  const names =
    'type linkid stage huser assit time_cost fee_cost hstatus title content is_private allday color repeat_rule repeat_end_date remind_time'
  const text = (seconds: number) => (seconds ? new Date((seconds + 8 * 3600) * 1000).toISOString().slice(0, 16).replace('T', ' ') : '')
  const form = Object.fromEntries(names.split(' ').map((name) => [name, String(data[name])]))
  const times = { htime: text(data.htime) || '1970-01-01 08:00', endtime: text(data.endtime) }
  return ask('put', `record/${code}`, { ...form, ...times, ...dayFields(date, scope), ...changes }, { token })
}
const remove = (date: string, scope?: number, code = rcode) => ask('delete', `record/${code}`, dayFields(date, scope), { token })
const at = (htime: string, endtime = '') => ({ htime: `2026-04-${htime}`, endtime: endtime && `2026-04-${endtime}` })

type Step = () => Promise<unknown>
describe('a weekly series on Tuesdays', () => {
  test.each<[string, Step[], string]>([
    ['nothing changes', [], '07 14 21 28'],
    ['one day is deleted', [() => remove('14', 1)], '07 21 28'],
    ['a day and all later ones are deleted', [() => remove('21', 2)], '07 14'],
    ['all is deleted', [() => remove('14', 3)], ''],
    ['all is deleted if the request names no scope', [() => remove('14')], ''],
    ['one day moves', [() => put('14', 1, at('15 16:00', '15 17:00'))], '07 15@16 21 28'],
    ['a day and all later ones get another hour', [() => put('21', 2, at('21 10:00', '21 11:00'))], '07 14 21@10 28@10'],
    ['all get another hour', [() => put('21', 3, at('21 10:00', '21 11:00'))], '07@10 14@10 21@10 28@10'],
    ['all go to another weekday', [() => put('21', 3, at('22 14:00', '22 15:00'))], '08 15 22 29'],
    ['a deleted day goes along', [() => remove('14', 1), () => put('21', 3, at('22 14:00', '22 15:00'))], '08 22 29'],
    ['a day and all later ones go to another weekday', [() => put('21', 2, at('22 14:00', '22 15:00'))], '07 14 22 29'],
    ['later ones no longer repeat', [() => put('21', 2, { repeat_rule: '' })], '07 14 21'],
    ['none repeats any longer', [() => put('21', 3, { repeat_rule: '' })], '21'],
    [
      'a day that moved outlives its series',
      [() => put('14', 1, at('15 14:00', '15 15:00')), () => put('21', 3, { repeat_rule: '' })],
      '15 21',
    ],
    ['a moved day goes with the later ones', [() => put('21', 1, at('22 14:00', '22 15:00')), () => remove('14', 2)], '07'],
    ['a moved day goes with all', [() => put('21', 1, at('22 14:00', '22 15:00')), () => remove('14', 3)], ''],
    ['the series ends before its first day', [() => put('14', 1, { title: '甲' }), () => remove('07', 2)], ''],
    [
      'a changed day beyond the new end moves with the later ones',
      [() => put('28', 1, { title: '甲' }), () => put('07', 3, { repeat_end_date: '2026-04-20' }), () => put('28', 2, at('29 14:00'))],
      '07 14 29',
    ],
    ['another rule', [() => put('21', 2, { repeat_rule: weekly.replace('TU', 'TU,TH') })], '07 14 21 23 28 30'],
    ['a last day', [() => put('07', 3, { repeat_end_date: '2026-04-21' })], '07 14 21'],
    [
      'a last day that was there moves along',
      [() => put('07', 3, { repeat_end_date: '2026-04-21' }), () => put('14', 3, at('15 14:00'))],
      '08 15 22',
    ],
    [
      'a last day that was set with the move stays',
      [() => put('14', 3, { ...at('15 14:00', '15 15:00'), repeat_end_date: '2026-04-28' })],
      '08 15 22',
    ],
    [
      'another rule from another day',
      [() => put('21', 3, { ...at('23 14:00', '23 15:00'), repeat_rule: weekly.replace('TU', 'TH') })],
      '09 16 23 30',
    ],
    ['one day becomes a to-do without a time', [() => put('14', 1, { htime: '1970-01-01 08:00', endtime: '' })], '07 21 28'],
    ['all day', [() => put('14', 3, { allday: '1' })], '07 14 21 28'],
  ])('%s', async (_, steps, expected) => {
    for (const step of steps) expect(await step()).toMatchObject({ code: 0 })
    expect(await days()).toBe(expected)
  })

  test('gets another title on all days, also on a day that was marked as done separately', async () => {
    await put('14', 1, { hstatus: '1' })
    await put('21', 3, { title: '周会' })
    expect((await entries()).map(({ title, hstatus }) => `${title}${hstatus}`)).toEqual(['周会0', '周会1', '周会0', '周会0'])
  })

  test('starts on another day, with the same rule, when the form that created it is saved again', async () => {
    const rule = { repeat_rule: weekly.replace('TU', 'MO,TU,WE,TH,FR'), repeat_end_date: '2026-04-14' }
    const code = await add(rule)
    await remove('07', 3)
    const correction = { htime: '2026-04-09 14:30', endtime: '2026-04-09 15:00' }
    expect(await ask('put', `record/${code}`, correction, { token })).toMatchObject({ code: 0 })
    expect(items.find({ rcode: code })).toMatchObject({ ...correction, ...rule })
    expect(await days()).toBe('09 10 13 14')
  })

  test('changes the weekday of its rule when all its days move', async () => {
    await put('21', 3, at('22 14:00', '22 15:00'))
    expect(JSON.parse((await entries())[0]!.repeat_rule)).toMatchObject({ byDay: 'WE' })
  })

  test('gives its earlier part a new code when it is split, but the old code still finds those days', async () => {
    await put('21', 2, { title: '周会' })
    const [earlierPart, , latePart] = await entries()
    expect(latePart!.rcode).toBe(rcode)
    expect(earlierPart!.rcode).not.toBe(rcode)
    for (const code of [rcode, earlierPart!.rcode])
      expect((await ask('get', `record/${code}`, dayFields('14', 1), { token })).data).toMatchObject({
        title: '例会',
        repeat_end_date: '2026-04-20',
      })
    await put('14', 2, { title: '早会' })
    await put('07', 1, { title: '晚会' })
    expect((await entries()).map(({ title }) => title)).toEqual(['晚会', '早会', '周会', '周会'])
    await remove('14', 1)
    expect(await ask('get', `record/${rcode}`, dayFields('14', 1), { token })).toMatchObject({ code: 1, msg: '该日程已不存在' })
  })

  test('opens a separately changed day by its own code and by its day in the series', async () => {
    await put('14', 1, { ...at('15 16:00', '15 17:00'), title: '甲' })
    const ownRow = (await entries())[1]!
    expect(ownRow).toMatchObject({ title: '甲', repeat_rule: '', date: '2026/04/15' })
    expect(ownRow.repeat_id).toBeGreaterThan(0)
    for (const [code, date] of [
      [ownRow.rcode, ''],
      [ownRow.rcode, '28'],
      [rcode, '14'],
    ] as const)
      expect((await ask('get', `record/${code}`, dayFields(date, undefined), { token })).data).toMatchObject({
        title: '甲',
        rcode: ownRow.rcode,
      })

    // Without a scope only this day changes. With 2 the series changes too, from the day that this row replaces.
    await put('', undefined, { title: '乙' }, ownRow.rcode)
    expect((await entries()).map(({ title }) => title).join()).toBe('例会,乙,例会,例会')
    await put('15', 2, { ...at('15 17:00', '15 18:00'), title: '丙' }, ownRow.rcode)
    expect((await entries()).map(({ title, htime_text }) => title + htime_text.slice(8, 13)).join()).toBe(
      '例会07 14,丙15 17,丙21 17,丙28 17',
    )
    await remove('', undefined, ownRow.rcode)
    expect(await days()).toBe('07 21@17 28@17')
  })

  test('opens on its next day if the request names none, or on its last day if it is over', async () => {
    const dayOf = async (code: string) => {
      const { data } = await ask('get', `record/${code}`, { repeat_modify_date: '' }, { token })
      return new Date((data.htime + 8 * 3600) * 1000).toISOString().slice(0, 10)
    }
    const nextDay = await dayOf(rcode)
    expect(nextDay >= today() && nextDay <= addDays(today(), 6)).toBe(true)
    expect(await dayOf(await add({ repeat_end_date: '2026-04-27' }))).toBe('2026-04-21')
  })

  test('shows each day with its own times and reminder', async () => {
    const { data } = await ask('get', `record/${rcode}`, dayFields('21', undefined), { token })
    expect(data).toMatchObject({ remind_time: '2026-04-21 13:30', htime: Date.parse('2026-04-21T06:00Z') / 1000, repeat_end_date: '' })
    await put('21', 3, { remind_time: '2026-04-20 09:00' })
    expect((await ask('get', `record/${rcode}`, dayFields('28', undefined), { token })).data.remind_time).toBe('2026-04-27 09:00')
  })

  test('copies its files to a separately changed day, open to everybody who sees that day', async () => {
    const lu = users.find({ email: 'luqing@example.com' })!
    const file = {
      file_type: 'casefile',
      linktype: 0,
      linkid: 0,
      user_id: lu.id,
      is_tem_file: 1,
      file_name: '议程',
      ext: 'txt',
      save_path: 'casefile/1.txt',
    }
    const { id } = storeFile(file as Partial<StoredFile>, Buffer.from('一'))
    const download = async (name: string, id: number) => (await ask('get', `cfile/${id}/download`, {}, { token: await signIn(name) })).code
    expect(await download('chenli', id)).toBe(1)
    await put('14', 3, { file_tem_ids: String(id) })
    await put('14', 1, { title: '甲' })
    const ownRow = (await entries())[1]!
    const [copy] = (await ask('get', `record/${ownRow.rcode}`, {}, { token })).data.case_file
    expect(copy).toMatchObject({ file_name: '议程', ext: 'txt' })
    expect(await download('chenli', copy.id)).toBe(0)
    await ask('delete', `cfile/${id}`, {}, { token })
    expect(readBytes(files.get(copy.id)!, 0, 100).toString()).toBe('一')
    await remove('', 3)
    expect(await Promise.all([id, copy.id].map((it) => download('chenli', it)))).toEqual([1, 1])
    expect(files.all({ file_type: 'casefile', linktype: SCHEDULE_LINKTYPE })).toEqual([])
  })

  test('copies its sub-tasks to a separately changed day', async () => {
    const { id } = (await ask('get', `record/${rcode}`, {}, { token })).data
    await ask('post', 'recordsub', { record_id: String(id), content: '订会议室', status: '0', host: '' }, { token })
    await put('14', 1, { title: '甲' })
    const ownRow = (await entries())[1]!
    const tasks = (code: string) => ask('get', `record/${code}`, {}, { token }).then(({ data }) => data.record_sub)
    const [copy] = await tasks(ownRow.rcode)
    expect(copy).toMatchObject({ content: '订会议室' })
    await ask('put', 'recordsub', { id: String(copy.id), status: '1' }, { token })
    expect((await tasks(rcode))[0]).toMatchObject({ status: 0 })
    await remove('', 3)
    expect(subTasks.all({})).toEqual([])
  })
})

test('deleted days of a monthly series move along when the whole series moves to another month', async () => {
  await remove('', 3)
  const monthly = (date: number) => JSON.stringify({ freq: 'MONTHLY', interval: 1, byDay: '', byMonth: '', byMonthDay: String(date) })
  const code = await add({ htime: '2026-02-07 14:00', endtime: '', remind_time: '', repeat_rule: monthly(7) })
  await ask('delete', `record/${code}`, { repeat_modify_date: '2026-04-07', repeat_modify_type: '1' }, { token })
  const move = { htime: '2026-04-08 14:00', repeat_rule: monthly(8), repeat_modify_date: '2026-03-07', repeat_modify_type: '3' }
  expect(await ask('put', `record/${code}`, move, { token })).toMatchObject({ code: 0 })
  const { data } = await ask('get', 'calendar', { start_time: '2026-02-01', end_time: '2026-06-30' }, { token })
  expect(data.map(({ date }: Entry) => date)).toEqual(['2026/03/08', '2026/04/08', '2026/06/08'])
})

test.each([
  [{ freq: 'YEARLY', interval: '13000' }, '重复间隔不能超过9999'],
  [{ freq: 'HOURLY', interval: 1 }, '重复规则有误'],
  // There is no 31 April: it takes place once.
  [{ freq: 'YEARLY', interval: 1, byMonth: '4', byMonthDay: '31' }, '新建成功'],
])('a new series with the rule %j is answered with "%s"', async (rule, msg) => {
  expect(await ask('post', 'record', { ...series, repeat_rule: JSON.stringify(rule) }, { token })).toMatchObject({ msg })
})

test('an item that lasts several days is found on each of them, and listed once', async () => {
  await remove('', 3)
  await add({ ...at('06 09:00', '08 18:00'), title: '出差', remind_time: '', repeat_rule: weekly.replace('TU', 'MO') })
  await add({ ...at('08 22:00', '09 00:00'), remind_time: '', repeat_rule: '' })
  const within = async (from: string, to: string) =>
    (await ask('get', 'calendar', { start_time: `2026-04-${from}`, end_time: `2026-04-${to}` }, { token })).data.map(
      ({ title, date }: Entry) => title + date.slice(8),
    )
  expect(await within('08', '13')).toEqual(['出差06', '例会08', '出差13'])
  expect(await within('09', '09')).toEqual(['例会08'])
  expect(await within('14', '15')).toEqual(['出差13'])
  expect(await within('16', '19')).toEqual([])
})
