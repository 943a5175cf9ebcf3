import { beforeAll, expect, test } from 'vitest'
import { filings } from '../../approvals/filings.ts'
import { requests } from '../../approvals/requests.ts'
import { storeFile } from '../../files/files.ts'
import { users } from '../../people/accounts.ts'
import { comments } from '../../people/comments.ts'
import { addItem } from '../../schedule/items.ts'
import { useServer } from '../../testing.ts'
import { type CaseProcedure, caseProcedures, parties } from '../caseParts.ts'
import { trials } from '../court/hearings.ts'
import { stages } from '../handling/stages.ts'
import { type Case, cases, workers } from '../matters.ts'

const { ask, signIn } = useServer()
const REFUSED = { code: 1, msg: '无权限操作！' }
const DONE = { code: 0 }

let sharedCase: Case
let guest: { token: string }
let host: number
let guestId: number
beforeAll(async () => {
  sharedCase = cases.find({ case_name: '禾岸家居诉宏图建设厂房施工合同纠纷案' })!
  host = users.find({ real_name: '陈立' })!.id
  guestId = users.find({ real_name: '苏苇' })!.id
  workers.insert({ type: 1, matter_id: sharedCase.id, user_id: guestId, role_id: 7 })
  guest = { token: await signIn('suwei') }
})
const askAsGuest = (verb: string, path: string, data: Record<string, string> = {}) => ask(verb, path, data, guest)
const storeEvidence = (user_id: number) =>
  storeFile(
    { file_type: 'casefile', linktype: 1, linkid: sharedCase.id, is_tem_file: 0, user_id, file_name: '证据', ext: 'txt' },
    Buffer.from('x'),
  )

test('a helper from another firm cannot change the case or the records of others', async () => {
  const cid = String(sharedCase.id)
  const link = { link_type: '1', link_id: sharedCase.case_code }
  const record = addItem({ org_id: sharedCase.org_id, title: '会见', type: 1, linkid: sharedCase.id, huser: host })
  const trial = trials.insert({ cid: sharedCase.id, user_id: host, start_time: '2030-01-01', type: 3, lawyers: host })
  const comment = comments.insert({ linktype: 5, linkid: sharedCase.id, user_id: host, content: 'x' })
  const process = caseProcedures.find({ cid: sharedCase.id })!
  const stage = stages.find({ type: 1, cid: sharedCase.id })!
  const party = parties.find({ cid: sharedCase.id })!
  for (const [verb, path, data] of [
    ['post', 'worker', { ...link, work_info: `[{"role_id":6,"uid":[${guestId}]}]` }],
    ['put', `lawcases/${cid}`, { case_name: '改' }],
    ['put', `lawcases/${cid}`, { degree: sharedCase.degree === 2 ? '1' : '2' }],
    ['put', `lawcases/${cid}`, { cl_id: '0' }],
    ['post', 'stage', { type: '1', cid, name: '新' }],
    ['delete', `stage/${stage.id}`],
    ['post', 'privyc', { cid, name: '新', c_type: '131' }],
    ['delete', `privyc/${party.id}`],
    ['get', 'firmcase/create', { code: sharedCase.case_code, linktype: '1' }],
    ['post', 'cooperate/build', { code: sharedCase.case_code, type: '1', role: '7' }],
    ['get', 'user/getRelatedMembers', { ...link, contact_client_role: '1' }],
    ['put', 'caseProcess', { process_id: String(process.id), anhao: '改' }],
    ['delete', 'caseProcess', { process_id: String(process.id) }],
    ['put', `trial/${trial.id}`, { address: '改' }],
    ['delete', `trial/${trial.id}`],
    ['put', `record/${record.rcode}`, { title: '改' }],
    ['delete', `record/${record.rcode}`],
    ['put', `cfile/${storeEvidence(host).id}`, { file_name: '改' }],
    ['delete', `cfile/${storeEvidence(host).id}`],
    ['delete', `comment/${comment.id}`],
  ] as [string, string, Record<string, string>?][])
    expect([verb, path, data, await askAsGuest(verb, path, data)]).toMatchObject([verb, path, data, REFUSED])

  const allowedActions = async (token: string) => {
    const sdata = JSON.stringify({ filter_id: '1', keyword: sharedCase.case_name })
    return (await ask('get', 'lawcases/list', { sdata }, { token })).data.data[0].may
  }
  expect([await allowedActions(guest.token), await allowedActions(await signIn('chenli'))]).toEqual([
    [],
    expect.arrayContaining(['degree', 'editCase', 'delCase']),
  ])

  const { data } = await askAsGuest('get', 'user/permission', { link_type: '2', link_id: sharedCase.case_code })
  const names = (data.action as { front_name: string }[]).map(({ front_name }) => front_name).filter((name) => /Case[A-Z]/.test(name))
  expect(names.filter((name) => /^(set|edit|del|close|file|share|add)/.test(name)).sort()).toEqual([
    'addCaseComment',
    'addCaseFile',
    'addCaseProcess',
    'addCaseRecord',
    'addCaseTrial',
  ])
})

test('a helper can add records to the case, and change and delete their own', async () => {
  const cid = String(sharedCase.id)
  const now = '2097-01-01 09:00'
  const { rcode, id: linkid } = (await askAsGuest('post', 'record', { title: '阅卷', type: '1', linkid: cid, htime: now })).data
  const { id: process_id } = (await askAsGuest('post', 'caseProcess', { case_id: cid, process_code: 'first' })).data
  const trial = (await askAsGuest('post', 'trial', { cid, start_time: now, type: '3', lawyers: String(guestId) })).data
  const comment = (await askAsGuest('post', 'comment', { linktype: '5', linkid: cid, content: '收到' })).data
  const hostItem = addItem({ org_id: sharedCase.org_id, title: '会见', type: 1, linkid: sharedCase.id, huser: host })
  expect(await askAsGuest('post', 'comment', { linktype: '4', linkid: String(hostItem.id), content: '收到' })).toMatchObject(DONE)

  const ownIds = async (path: string, data: Record<string, string>, list: (data: never) => { id: number; is_own: boolean }[]) =>
    list((await askAsGuest('get', path, data)).data as never)
      .filter(({ is_own }) => is_own)
      .map(({ id }) => id)
  const rows = ({ data }: { data: [] }) => data
  expect(await ownIds('record', { type: '1', linkid: cid }, rows)).toEqual([linkid])
  expect(await ownIds('trial', { cid }, rows)).toEqual([trial.id])
  expect(await ownIds('caseProcess', { cid }, ({ process }: { process: (CaseProcedure & { is_own: boolean })[] }) => process)).toEqual([
    process_id,
  ])

  const guestFile = storeEvidence(guestId)
  for (const [verb, path, data] of [
    ['put', `record/${rcode}`, { title: '阅卷两次' }],
    ['delete', `record/${rcode}`],
    ['put', 'caseProcess', { process_id: String(process_id), anhao: '（2030）浙01民初1号' }],
    ['delete', 'caseProcess', { process_id: String(process_id) }],
    ['put', `trial/${trial.id}`, { address: '第一法庭' }],
    ['delete', `trial/${trial.id}`],
    ['put', `cfile/${guestFile.id}`, { file_name: '新证据' }],
    ['delete', `cfile/${guestFile.id}`],
    ['delete', `comment/${comment.id}`],
  ] as [string, string, Record<string, string>?][])
    expect([verb, path, await askAsGuest(verb, path, data)]).toMatchObject([verb, path, DONE])
})

test('a helper can read the firm’s requests for the case, except those about money', async () => {
  const commonValues = { org_id: sharedCase.org_id, add_uid: host, form: {}, status: 2 as const }
  const { id: filing_id } = filings.insert({
    ...commonValues,
    linktype: 1,
    linkid: sharedCase.id,
    code: 'filing',
    title: sharedCase.case_name,
  })
  const [bill, seal] = ([3, 2] as const).map((kind) =>
    requests.insert({ ...commonValues, filing_id, kind, code: `asked${kind}`, title: '费用' }),
  )
  expect(await askAsGuest('get', `firmbill/${bill!.code}`)).toMatchObject({ code: 1, msg: '申请不存在或无权限查看' })
  expect(await askAsGuest('get', `firmstamp/${seal!.code}`)).toMatchObject(DONE)
})

test('a helper who has left the case cannot change their records there, or see later changes', async () => {
  const record = { title: '调解', type: '1', linkid: String(sharedCase.id), htime: '2030-03-03 09:00' }
  const { rcode } = (await askAsGuest('post', 'record', record)).data
  const guestWorker = { type: 1, matter_id: sharedCase.id, user_id: guestId } as const
  workers.remove(guestWorker)
  for (const [verb, data] of [['get'], ['put', { title: '改' }], ['delete']] as [string, Record<string, string>?][])
    expect(await askAsGuest(verb, `record/${rcode}`, data)).toMatchObject({ code: 1, msg: '日程不存在或无权限操作' })
  const scheduledItems = async () => (await askAsGuest('get', 'calendar', { start_time: '2030-03-03', end_time: '2030-03-03' })).data
  expect(await scheduledItems()).toHaveLength(1)
  const token = await signIn('chenli')
  expect(await ask('put', `record/${rcode}`, { content: '底线是三百万' }, { token })).toMatchObject(DONE)
  expect(await scheduledItems()).toEqual([])
  workers.insert({ ...guestWorker, role_id: 7 })
})

test('schedule items name their case only to the firm’s staff and to helpers who work on it', async () => {
  const cid = String(sharedCase.id)
  const htime = '2030-02-02 09:00'
  await askAsGuest('post', 'record', { title: '异地阅卷', type: '1', linkid: cid, htime })
  addItem({ org_id: sharedCase.org_id, title: '异地会见', type: 1, linkid: sharedCase.id, huser: host, htime })
  const names = async (token: string) =>
    (await ask('get', 'calendar/search', { keyword: '异地', is_team: '1' }, { token })).data.map(
      ({ title, link_name }: Record<string, string>) => `${title} ${link_name}`,
    )
  expect(await names(guest.token)).toEqual([`异地阅卷 ${sharedCase.case_name}`])
  workers.remove({ type: 1, matter_id: sharedCase.id, user_id: guestId })
  expect(await names(guest.token)).toEqual(['异地阅卷 '])
  // 陆青 does not work on this case, but it belongs to her firm.
  expect(await names(await signIn('luqing'))).toEqual([`异地会见 ${sharedCase.case_name}`])
})
