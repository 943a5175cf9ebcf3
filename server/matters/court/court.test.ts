import { beforeAll, describe, expect, test } from 'vitest'
import { filings } from '../../approvals/filings.ts'
import { requests, steps } from '../../approvals/requests.ts'
import { moveToWorkday } from '../../demo/schedule/hearings.ts'
import { copyFiles, files, type StoredFile } from '../../files/files.ts'
import { createUser } from '../../organisation/spaces.ts'
import { users } from '../../people/accounts.ts'
import { latestLetters } from '../../people/letters.ts'
import { messages } from '../../people/notices.ts'
import { items } from '../../schedule/items.ts'
import { saveSetting } from '../../storage/secrets.ts'
import { useServer } from '../../testing.ts'
import { now } from '../../time.ts'
import { cases } from '../matters.ts'
import { lastHearingDay } from './hearings.ts'
import { preservations, remindOfRenewals } from './preservations.ts'

const { ask: askAs, signIn } = useServer()
const tokens: Record<string, string> = {}
const ask = (verb: string, path: string, data: Record<string, string | number> = {}, who = 'chenli') =>
  askAs(verb, path, Object.fromEntries(Object.entries(data).map(([key, value]) => [key, String(value)])), { token: tokens[who] })
const case_name = '禾岸家居诉鲲远物流公路货物运输合同纠纷案'
let cid = 0
beforeAll(async () => {
  for (const name of ['chenli', 'zhoumin', 'hexiaoyu', 'qianyun', 'luqing']) tokens[name] = await signIn(name)
  cid = cases.find({ case_name })!.id
})
const day = (days: number) => now(new Date(Date.now() + days * 86_400_000)).slice(0, 10)

describe('procedures', () => {
  const processes = async () => (await ask('get', 'caseProcess', { cid })).data.process
  const upcomingHearings = async () => (await ask('get', 'analytics/workbench/caseSummary', { type: 2 })).data.recent_kt
  const form = { process_code: 'second', anhao: '（2026）浙01民终9号', unit_type: 1, unit_area: '110000,110100', file_ids: '' }

  test('update the court number of their case, the next hearing on the workbench and its schedule items', async () => {
    const { data } = await ask('post', 'caseProcess', { ...form, case_id: cid, trial_time: `${day(1)} 09:00` })
    expect((await processes()).at(-1)).toMatchObject({ id: data.id, process_text: '二审', unit_type_text: '法院', unit_area_text: '北京' })
    expect(cases.get(cid)).toMatchObject({ process_text: '二审', anhao: form.anhao })
    expect(await upcomingHearings()).toContainEqual(expect.objectContaining({ case_name, trial_time: `${day(1)} 09:00` }))
    expect(lastHearingDay(cid)).toBe(moveToWorkday(day(3)))

    // A schedule item at the hearing's time moves with it; an item at another time does not.
    const zhoumin = users.find({ email: 'zhoumin@example.com' })!.id
    const hearing = { type: 1, title: '开庭', linkid: cid, huser: zhoumin, related_process_id: data.id }
    const hearingItem = (await ask('post', 'record', { ...hearing, htime: `${day(1)} 09:00`, remind_time: `${day(0)} 09:00` })).data
    const laterItem = (await ask('post', 'record', { ...hearing, htime: `${day(1)} 14:00` })).data
    await ask('put', 'caseProcess', { process_id: data.id, trial_time: `${day(3)} 10:30` })
    expect(items.get(hearingItem.id)).toMatchObject({ htime: `${day(3)} 10:30`, remind_time: `${day(2)} 10:30` })
    expect(items.get(laterItem.id)).toMatchObject({ htime: `${day(1)} 14:00` })
    expect(messages.all({ user_id: zhoumin }).at(-1)).toMatchObject({ action: '陈立调整了日程时间：开庭' })
    // Nobody has a hearing twice, even if it was renamed; a colleague who does not appear in it gets their own.
    const chenli = users.find({ email: 'chenli@example.com' })!.id
    await ask('put', `record/${hearingItem.rcode}`, { title: '带原件', assit: chenli })
    const planAgain = async (more = {}) => (await ask('post', 'record', { ...hearing, htime: `${day(3)} 10:30`, ...more })).data.id
    expect([await planAgain(), await planAgain({ huser: chenli })]).toEqual([hearingItem.id, hearingItem.id])
    for (const values of [{ huser: users.find({ email: 'hexiaoyu@example.com' })!.id }, { content: '带原件' }]) {
      const itemId = await planAgain(values)
      expect(itemId).not.toBe(hearingItem.id)
      items.remove({ id: itemId })
    }

    // Fields not in the request keep their value. Only documents of this case can be attached.
    const caseFileId = files.find({ file_type: 'casefile', linktype: 1, linkid: cid })!.id
    const file_ids = `${caseFileId},${files.find({ file_type: 'document' })!.id}`
    expect(await ask('put', 'caseProcess', { process_id: data.id, anhao: '改', file_ids })).toMatchObject({ code: 0 })
    // A form opened before a colleague attached a file does not remove that file.
    expect(await ask('put', 'caseProcess', { process_id: data.id, file_ids: '999999' })).toMatchObject({ code: 0 })
    const { process } = (await ask('get', 'caseProcess/edit', { related_process_id: data.id })).data
    expect(process).toMatchObject({ anhao: '改', trial_time: `${day(3)} 10:30`, file_list: [{ id: caseFileId }] })

    expect(await ask('delete', 'caseProcess', { process_id: data.id })).toMatchObject({ code: 0 })
    expect(cases.get(cid)!.process_text).toBe('一审')
    expect(files.get(caseFileId)).toBeTruthy()
    expect([items.get(hearingItem.id), items.get(laterItem.id)?.title]).toEqual([undefined, '开庭'])
    items.remove({ id: laterItem.id })
  })

  test('move a hearing in the schedules of all lawyers when one of them moves it', async () => {
    const { data } = await ask('post', 'caseProcess', { ...form, case_id: cid, trial_time: `${day(6)} 09:00` })
    const planHearing = async (name: string) => {
      const huser = users.find({ email: `${name}@example.com` })!.id
      const hearing = { type: 1, title: '开庭', linkid: cid, huser, related_process_id: data.id, htime: `${day(6)} 09:00` }
      return (await ask('post', 'record', hearing)).data
    }
    const hearingItems = [await planHearing('chenli'), await planHearing('zhoumin')]
    await ask('put', `record/${hearingItems[0].rcode}`, { htime: `${day(7)} 10:00` })
    expect(hearingItems.map(({ id }) => items.get(id)!.htime)).toEqual([`${day(7)} 10:00`, `${day(7)} 10:00`])
    await ask('delete', 'caseProcess', { process_id: data.id })
  })

  test('keep past hearings in the schedule when the next hearing is set', async () => {
    const { data } = await ask('post', 'caseProcess', { ...form, case_id: cid, trial_time: `${day(-1)} 09:00` })
    const hearing = { type: 1, title: '开庭', linkid: cid, related_process_id: data.id }
    const pastItem = (await ask('post', 'record', { ...hearing, htime: `${day(-1)} 09:00` })).data
    await ask('put', 'caseProcess', { process_id: data.id, trial_time: `${day(5)} 09:00` })
    expect(items.get(pastItem.id)).toMatchObject({ htime: `${day(-1)} 09:00` })
    await ask('delete', 'caseProcess', { process_id: data.id })
    items.remove({ id: pastItem.id })
  })

  test('take effect only after approval if the firm requires it, and are listed with its status', async () => {
    const { org_id } = filings.find({ linktype: 1, status: 2 })!
    saveSetting(`process_apply_status ${org_id}`, '1')
    expect(await ask('post', 'caseProcess', { ...form, case_id: cid })).toMatchObject({ code: 1 })
    const request = { ...form, case_code: cases.get(cid)!.case_code, rule_id: 1, trial_time: `${day(2)} 09:00` }
    expect(await ask('post', 'caseProcess/apply', request)).toMatchObject({ code: 1, msg: '该案件尚未成功立案，请先进行立案操作' })
    const { id } = filings.insert({ code: 'filed', org_id, linktype: 1, linkid: cid, latest: 1, status: 2, form: {} })
    expect(await ask('post', 'caseProcess/apply', { ...request, rule_id: '' })).toMatchObject({ code: 1, msg: '审批流程不能为空' })
    expect(await ask('post', 'caseProcess/apply', request)).toMatchObject({ code: 0 })
    const requestedProcess = (await processes()).at(-1)
    expect(requestedProcess).toMatchObject({ from_audit: 1, status: 1, status_text: '审核中' })
    expect(cases.get(cid)!.process_text).toBe('一审')
    expect(await ask('put', 'caseProcess', { process_id: requestedProcess.id, anhao: 'x' })).toMatchObject({
      code: 1,
      msg: '该程序申请审核中，无法修改',
    })
    expect(await upcomingHearings()).not.toContainEqual(expect.objectContaining({ case_name, trial_time: request.trial_time }))
    const hearing = (await ask('post', 'record', { type: 1, title: '开庭', linkid: cid, htime: request.trial_time })).data

    // The request keeps the approved files, the case gets copies.
    const { id: linkid } = requests.find({ kind: 7, linktype: 1, linkid: cid })!
    copyFiles({ file_type: 'casefile', linktype: 1, linkid: cid }, { file_type: 'firmfile', linktype: 9, linkid })
    expect(await ask('put', `firmapproval/${steps.find({ request_id: linkid })!.id}`, { result: 2 }, 'zhoumin')).toMatchObject({ code: 0 })
    const { data: approvedFiles } = (await ask('get', 'firmfile', { linktype: 9, linkid }, 'zhoumin')).data
    const { file_list } = (await processes()).at(-1)
    expect(file_list.map(({ file_name }: StoredFile) => file_name)).toEqual(approvedFiles.map(({ file_name }: StoredFile) => file_name))
    expect(files.get(file_list[0].id)).toMatchObject({ file_type: 'casefile', linkid: cid })
    expect(items.get(hearing.id)).toMatchObject({ related_process_id: requestedProcess.id })
    filings.remove({ id })
    saveSetting(`process_apply_status ${org_id}`, '0')
  })
})

const undertaker = () => ({ name: '徐法官', related_process_id: 1 })
const seal = { applicant: '甲', respondent: '乙', p_type: 7, bq_amount: '0' }
const hearing = () => ({ start_time: '2026-03-05', type: 3, lawyers: users.find({ email: 'chenli@example.com' })!.id })
const enforcement = { zx_date: '2026-03-05', status: 0, type: 1 }

test.each([
  ['judge', undertaker, { name: '' }, '姓名不可为空'],
  ['judge', undertaker, { related_process_id: 3 }, '案件程序不存在'],
  ['property', () => seal, { respondent: ' ' }, '被申请人不可为空'],
  ['property', () => seal, { bq_amount: '八十万' }, '金额必须是数字'],
  ['property', () => seal, { cid: '' }, '请选择关联案件'],
  ['property', () => seal, { cf_d_date: '2027-01-08', remind_date: '2027-11-24' }, '续封日期不能晚于查封到期日'],
  ['trial', hearing, { lawyers: 7 }, '出庭律师不存在'],
  ['trial', hearing, { start_time: '' }, '开庭日期不可为空'],
  ['execution', () => enforcement, { zx_date: '' }, '申请执行日不可为空'],
  ['execution', () => enforcement, { status: 9 }, '提交的选项有误'],
])('a record of %s is refused with a wrong value or without the right', async (path, form, wrong, msg) => {
  const listRecords = async () => (await ask('get', path, { cid })).data.data
  const previousRecords = await listRecords()
  expect(await ask('post', path, { cid, ...form(), ...wrong })).toMatchObject({ code: 1, msg })
  expect(await listRecords()).toEqual(previousRecords)

  // 钱芸 may read the case and change its money only; an assistant deletes nothing; 陆青 does not work on it.
  expect(await ask('post', path, { cid, ...form() }, 'qianyun')).toMatchObject({ code: 1 })
  const { data } = await ask('post', path, { cid, ...form() })
  expect((await listRecords())[0]).toMatchObject({ id: data.id, ...form(), ...(path === 'property' && { bq_amount: '0.00' }) })
  expect(await ask('get', `${path}/${data.id}/edit`, {}, 'luqing')).toMatchObject({ code: 1, msg: '案件不存在或无权限查看' })
  expect(await ask('delete', `${path}/${data.id}`, {}, 'hexiaoyu')).toMatchObject({ code: 1 })
  expect(await ask('put', `${path}/${data.id}`, { remark: '改' })).toMatchObject({ code: 0 })
  expect((await listRecords())[0]).toMatchObject({ id: data.id, ...(path !== 'trial' && { remark: '改' }) })
  expect(await ask('delete', `${path}/${data.id}`)).toMatchObject({ code: 0 })
  expect(await listRecords()).toEqual(previousRecords)
})

test('a preservation keeps its renewals and sends one reminder, also if its author has left', async () => {
  const chen = users.find({ email: 'chenli@example.com' })!
  const form = { ...seal, cid, cf_d_date: '2030-06-30', remind_date: '2030-05-31', remind_type: 2 }
  const { id } = (await ask('post', 'property', form)).data
  const xf_date = '[{"xf_date":"2030-06-01","xf_d_date":"2032-06-30"}]'
  await ask('put', `property/${id}`, { xf_date, xf_d_date: '2032-06-30' })
  await ask('put', `property/${id}`, { ...seal, remark: '改' })
  expect((await ask('get', `property/${id}/edit`)).data.data).toMatchObject({ xf_date, xf_d_date: '2032-06-30', remark: '改' })

  const reminders = () => latestLetters().filter(({ text }) => text.includes('2032-06-30'))
  remindOfRenewals('2030-05-30')
  expect(reminders()).toEqual([])
  remindOfRenewals('2030-05-31')
  remindOfRenewals('2030-06-01')
  expect(reminders()).toMatchObject([{ target: chen.email, text: `${case_name}：股权的查封将于2032-06-30到期，请及时申请续封` }])
  // If the author has left, the reminder goes to the case's host.
  preservations.update(id, { user_id: createUser({ real_name: '离职', email: 'left@example.com' }).id, reminded: '' })
  remindOfRenewals('2030-06-01')
  expect(reminders().map(({ target }) => target)).toEqual([chen.email, chen.email])
  // Anybody can register with a stranger's address.
  users.update(chen.id, { active: 0 })
  preservations.update(id, { reminded: '' })
  remindOfRenewals('2030-06-01')
  expect(reminders()[0]!.text).toBe('股权的查封将于2032-06-30到期，请及时申请续封。激活邮箱后，邮件会写明案件名称。')
  users.update(chen.id, { active: 1 })
  preservations.remove({ id })
})

test('the courts of a city are listed by name', async () => {
  const inHangzhou = async (category: string) =>
    (await ask('get', 'laworg', { category, province_id: '330000', city_id: '330100', keyword: '' })).data.data
  expect(await inHangzhou('1')).toContainEqual({ name: '杭州市西湖区人民法院' })
  expect(await inHangzhou('1')).not.toContainEqual({ name: '宁波市中级人民法院' })
  expect(await inHangzhou('2')).toEqual([])
})
