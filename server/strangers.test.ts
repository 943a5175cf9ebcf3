import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { groups } from '../src/api/groups/index.ts'
import type { Endpoint } from '../src/api/table.ts'
import { md5 } from '../src/utils/digest.ts'
import { createRequester } from '../tests/requester.ts'
import { routes } from './groups/index.ts'
import { reports } from './groups/report.ts'
import { openServer } from './index.ts'
import { strategies } from './matters/cases/strategies.ts'
import { contracts } from './matters/handling/contracts.ts'
import { logEntries } from './matters/log/log.ts'
import { expenses } from './money/expenses.ts'
import { formerMembers, mainOrgOf, members, orgs } from './organisation/orgs.ts'
import { createUser } from './organisation/spaces.ts'
import { hashPassword, type User, users } from './people/accounts.ts'
import { comments } from './people/comments.ts'
import { endSession, startSession } from './people/sessions.ts'
import { closeDatabase, queryRow, queryRows, run } from './storage/db.ts'

// Sends every request, also those added later, as users who have no access to the firm's records.
const folder = mkdtempSync(join(tmpdir(), 'morvane-strangers-'))
const MARK = '¤'
let server: ReturnType<typeof openServer>
let ask: ReturnType<typeof createRequester>

const endpoints = [
  ...new Map(
    Object.values(groups)
      .flatMap((group) =>
        Object.values(group).flatMap((it) => ('verb' in it ? [it as Endpoint] : [it.create as Endpoint, it.update as Endpoint])),
      )
      .map((it) => [`${it.verb} ${it.path}`, it]),
  ).values(),
]
/** Requests about the account itself. */
const accountPaths = /^(user\/(?!permission|getRelated)|sendSms|email|verification|getUserVinfo|switchTeam|createDemoData)/

beforeAll(() => {
  server = openServer(folder)
  ask = createRequester((path, options) => server.request(path, options))
  // Every text of the firm gets the mark, also in tables added later: an answer with the mark is a leak.
  for (const { name } of tables().filter((it) => !['users', 'orgs', 'messages'].includes(it.name))) {
    const columns = queryRows<{ name: string }>(`PRAGMA table_info(${name})`).map((column) => column.name)
    for (const column of columns.filter((it) => /(^|_)(name|title|content|remark|subject|search)$/.test(it)))
      run(`UPDATE ${name} SET ${column} = ${column} || '${MARK}'`)
  }
})
afterAll(() => {
  closeDatabase()
  rmSync(folder, { recursive: true, force: true })
})

const codeQueries = {
  1: 'SELECT case_code AS code FROM cases WHERE id = ?',
  2: 'SELECT pr_code AS code FROM projects WHERE id = ?',
  3: 'SELECT code FROM clients WHERE id = ?',
}
/** Data in which every field that can refer to a record refers to record `id` of this kind. */
function referencesTo(kind: number, id: number): Record<string, string> {
  const code = queryRow<{ code: string }>(codeQueries[kind as 1] ?? 'SELECT code FROM requests WHERE id = ?', [id])?.code ?? ''
  const fillFields = (names: string, value: string) => Object.fromEntries(names.split(' ').map((name) => [name, value]))
  return {
    ...fillFields('type linktype link_type', String(kind)),
    ...fillFields('id ids cid case_id linkid link_id file_id record_id process_id related_process_id uid user_id notice_id', String(id)),
    ...fillFields('code codes case_code pr_code link_code', code),
    ...fillFields('org_id select_org_id org_ids', '1'),
    ...fillFields('keyword privyc_names', MARK),
    sdata: '{"filter_id":"3"}',
    isTeam: '1',
    is_team: 'true',
    status: '1',
    result: '2',
    name: 'x',
    title: 'x',
    content: 'x',
    file_name: 'x',
    case_name: 'x',
    file_type: 'casefile',
    ext: 'txt',
    size: '1',
  }
}
const recordReferences: readonly (readonly [kind: number, id: number])[] = [1, 2, 3, 6, 10, 21].flatMap((kind) =>
  [1, 2, 5].map((id) => [kind, id] as const),
)
const tables = () =>
  queryRows<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%' AND name NOT IN ('sessions', 'settings', 'codes')",
  ).map(({ name }) => ({ name, last: queryRow<{ last: number }>(`SELECT coalesce(max(id), 0) AS last FROM ${name}`)!.last }))
/** The present contents of the rows that were there when `knownTables` was read. */
const contentsOf = (knownTables: ReturnType<typeof tables>) =>
  knownTables.map(({ name, last }) => JSON.stringify(queryRows(`SELECT * FROM ${name} WHERE id <= ? ORDER BY id LIMIT 400`, [last])))

/** Fields that forms send beside the references to records. */
const emptyFormFields = Object.fromEntries(
  'privyc_data process_data charge_data work_info receive_data custom_fields file_datas start_time end_time c_amount w_fee degree ja_status formFieldsData process_list file_fields page pageSize folder_id parent rule_id role expire_type orderBy'
    .split(' ')
    .map((name) => [name, '']),
)

const personalOrgId = ({ id }: User) =>
  queryRow<{ id: number }>('SELECT o.id FROM orgs o JOIN members m ON m.org_id = o.id WHERE o.type = 1 AND m.user_id = ?', [id])!.id

const countChanges = () => queryRow<{ count: number }>('SELECT total_changes() AS count')!.count

/** Sends every request. Returns those that answered with the mark or changed a record. */
async function askEverything(token: string, references = recordReferences, headers = {}) {
  const leaks = new Set<string>()
  const knownTables = tables()
  let previousContents = contentsOf(knownTables)
  for (const { verb, path } of endpoints) {
    if (accountPaths.test(path)) continue
    const previousCount = countChanges()
    for (const [kind, id] of references) {
      const data = referencesTo(kind, id)
      for (const recordKey of path.includes(':id') ? [String(id), data.code!] : ['']) {
        const answer = await ask(verb, path.replace(':id', encodeURIComponent(recordKey || '0')), data, { token, headers })
        if (JSON.stringify(answer.data ?? '').includes(MARK)) leaks.add(`${verb} ${path}`)
      }
    }
    if (countChanges() === previousCount) continue
    const currentContents = contentsOf(knownTables)
    for (const [at, { name }] of knownTables.entries())
      if (currentContents[at] !== previousContents[at]) leaks.add(`${verb} ${path} changes ${name}`)
    previousContents = currentContents
  }
  // Files can only be added to records to which the user has access.
  for (const file_type of ['casefile', 'firmfile']) {
    for (const [kind, id] of references) {
      const { code } = await ask('get', 'getOssPolicy', { ...referencesTo(kind, id), file_type, folder_id: '' }, { token, headers })
      if (code === 0) leaks.add(`adds a ${file_type} to ${kind} ${id}`)
    }
  }
  return [...leaks]
}

test('every endpoint has a handler, except for three that no page uses', () => {
  const nameOf = ({ verb, path }: Endpoint) => `${verb} ${path}`
  const handled = new Set(routes.map(({ endpoint }) => nameOf(endpoint)))
  expect(endpoints.map(nameOf).filter((name) => !handled.has(name))).toEqual(['get area', 'post orgInfo', 'get firmreciept/:id/edit'])
})

test('no request causes a server error, whatever values it contains', async () => {
  const token = startSession(users.find({ email: 'chenli@example.com' })!)
  const names = Object.keys({ ...referencesTo(1, 1), ...emptyFormFields })
  const failed = new Set<string>()
  for (const value of [
    '{',
    '[1]',
    '[null]',
    '[{"uid":{"a":[1]},"name":{},"fields":7}]',
    '-1',
    '1e309',
    '9999-99-99',
    'constructor',
    '\u0000',
    '甲'.repeat(300),
  ]) {
    const fillWithValue = (fieldNames: string[]) => Object.fromEntries(fieldNames.map((name) => [name, value]))
    for (const { verb, path } of endpoints) {
      if (accountPaths.test(path)) continue
      // First all values are nonsense, then all but the references to a record.
      const all = await ask(verb, path.replace(':id', encodeURIComponent(value.slice(0, 50))), fillWithValue(names), { token })
      const rest = await ask(
        verb,
        path.replace(':id', '1'),
        { ...referencesTo(1, 1), ...fillWithValue(Object.keys(emptyFormFields)) },
        { token },
      )
      if (all.status !== 200 || rest.status !== 200) failed.add(`${verb} ${path}`)
    }
  }
  endSession(token)
  expect([...failed]).toEqual([])
}, 120_000)

test('somebody from another organisation reads and changes nothing of the firm', async () => {
  const stranger = createUser({ real_name: '外人', email: 'stranger@example.com', password: hashPassword(md5('x')) })
  expect(await askEverything(startSession(stranger))).toEqual([])
}, 120_000)

test('a client can read only their own matters, without the lawyers’ internal records', async () => {
  const client = users.find({ email: 'client@example.com' })!
  // Texts that a client may read lose the mark: names, participants, steps and documents of the client's own matters.
  const linkedMatters = (linktype: number) => `(SELECT linkid FROM contacts WHERE linktype = ${linktype} AND client_uid = ${client.id})`
  const ownMatterQueries = [
    `SELECT id FROM cases WHERE cl_id IN ${linkedMatters(3)}`,
    `SELECT id FROM projects WHERE cl_id IN ${linkedMatters(3)} OR id IN ${linkedMatters(2)}`,
  ]
  const removeMark = (table: string, columns: string, where: string) =>
    run(`UPDATE ${table} SET ${columns.split(' ').map((name) => `${name} = replace(${name}, '${MARK}', '')`)} WHERE ${where}`)
  removeMark('clients', 'name', `id IN ${linkedMatters(3)}`)
  removeMark('cases', 'case_name search', `id IN (${ownMatterQueries[0]})`)
  removeMark('projects', 'pr_name search', `id IN (${ownMatterQueries[1]})`)
  removeMark('parties', 'name', `cid IN (${ownMatterQueries[0]})`)
  removeMark('undertakers', 'name', `cid IN (${ownMatterQueries[0]})`)
  for (const [at, ids] of ownMatterQueries.entries()) {
    removeMark('schedule_items', 'title content', `type = ${at + 1} AND linkid IN (${ids})`)
    removeMark('folders', 'name', `linktype = ${at + 1} AND linkid IN (${ids})`)
    removeMark('files', 'file_name', `linktype = ${at + 1} AND linkid IN (${ids})`)
    removeMark('stages', 'name', `type = ${at + 1} AND cid IN (${ids})`)
  }
  // Adds texts for lawyers only, with the mark, to the client's own matters.
  const [cid, project] = ownMatterQueries.map((ids) => queryRow<{ id: number }>(`${ids} ORDER BY id DESC`)!.id) as [number, number]
  const secret = `难点${MARK}`
  const note = { user_id: 1, created_at: '2026-01-01 09:00:00' }
  const notes = `fee_mark = '${MARK}', from_text = '${MARK}', custom_tag = '["${MARK}"]', custom = '{"1":"${MARK}"}'`
  run(`UPDATE cases SET case_mark = '${MARK}', ${notes} WHERE id IN (${ownMatterQueries[0]})`)
  run(`UPDATE projects SET mark = '${MARK}', ${notes} WHERE id IN (${ownMatterQueries[1]})`)
  run(`UPDATE parties SET mark = '${MARK}' WHERE cid IN (${ownMatterQueries[0]})`)
  strategies.insert({ cid, difficulty: secret, solution: secret, result: secret })
  comments.insert({ ...note, linktype: 5, linkid: cid, content: secret })
  logEntries.insert({ ...note, linktype: 1, linkid: cid, org_id: 1, name: secret, detail: secret })
  expenses.insert({ linktype: 1, linkid: cid, title: secret, amount: 100, uid: 1, org_id: 1 })
  contracts.insert({ linktype: 2, linkid: project, pr_id: project, title: secret })

  const token = startSession(client)
  const references = [...recordReferences, [1, cid], [2, project], [5, cid]] as const
  const isOwn = (kind: number, id: number) =>
    ownMatterQueries[kind - 1] && queryRow(`SELECT 1 FROM (${ownMatterQueries[kind - 1]}) WHERE id = ?`, [id])
  const ownUploads = references.filter(([kind, id]) => isOwn(kind, id)).map(([kind, id]) => `adds a casefile to ${kind} ${id}`)
  expect(await askEverything(token, references)).toEqual(ownUploads)
  // From the client's personal space the firm's matters are just as closed.
  expect(await askEverything(token, references, { cookie: `oa_storage_user_org_id=${personalOrgId(client)}` })).toEqual(ownUploads)
}, 240_000)

test('a helper cannot change records of others, even if invited to every matter', async () => {
  const helper = createUser({ real_name: '协作律师', email: 'helper@example.com', password: hashPassword(md5('x')) })
  for (const [type, name] of [
    [1, 'cases'],
    [2, 'projects'],
    [3, 'clients'],
  ] as const)
    run(`INSERT INTO workers (type, matter_id, user_id, role_id) SELECT ?, id, ?, 7 FROM ${name}`, [type, helper.id])
  for (const cid of [1, 2, 5]) reports.insert({ cid, code: `report ${cid}` })
  const leaks = await askEverything(startSession(helper))
  expect(leaks.filter((it) => it.includes(' changes '))).toEqual([])
}, 120_000)

test('a former member cannot read or change anything in the firm, even their own former matters', async () => {
  const formerColleague = createUser({ real_name: '离任律师', email: 'gone@example.com', password: hashPassword(md5('x')) })
  formerMembers.insert({ org_id: 1, user_id: formerColleague.id, left_at: '2026-01-01 09:00:00' })
  for (const [type, name] of [
    [1, 'cases'],
    [2, 'projects'],
    [3, 'clients'],
  ] as const) {
    run(`UPDATE ${name} SET user_id = ? WHERE id IN (1, 2)`, [formerColleague.id])
    run(`INSERT INTO workers (type, matter_id, user_id, role_id) SELECT ?, id, ?, 7 FROM ${name} WHERE id > 2`, [type, formerColleague.id])
  }
  expect(await askEverything(startSession(formerColleague))).toEqual([])
}, 120_000)

test('switching to another space gives no additional rights on a matter', async () => {
  const assistant = users.find({ email: 'hexiaoyu@example.com' })!
  const token = startSession(assistant)
  const staffedMatters = queryRows<{ type: number; matter_id: number }>('SELECT type, matter_id FROM workers WHERE user_id = ?', [
    assistant.id,
  ])
  const formVariants: Record<string, string>[] = [{}, { ja_status: '1' }, { g_time: '2026-01-01' }, { role: '7' }]
  const acceptedRequests = new Set<string>()
  for (const { verb, path } of endpoints) {
    // A space has approval rules of its own.
    if (verb === 'get' || accountPaths.test(path) || path.startsWith('reviewrule')) continue
    for (const { type, matter_id } of staffedMatters)
      for (const otherFields of formVariants) {
        const data = { ...referencesTo(type, matter_id), ...otherFields }
        const address = path.replace(':id', String(matter_id))
        const firmAnswer = await ask(verb, address, data, { token })
        if (firmAnswer.msg !== '无权限操作！') continue
        const ownSpaceAnswer = await ask(verb, address, data, {
          token,
          headers: { cookie: `oa_storage_user_org_id=${personalOrgId(assistant)}` },
        })
        if (ownSpaceAnswer.code === 0) acceptedRequests.add(`${verb} ${path} ${JSON.stringify(otherFields)}`)
      }
  }
  endSession(token)
  expect([...acceptedRequests]).toEqual([])
}, 60_000)

type Row = Record<string, string | number | null>
/** The table to which a column refers. `undefined`: the kind of matter in the same row decides. */
const referenceColumns: [column: RegExp, table: string | undefined][] = [
  [/^(cid|linkid|link_id|matter_id)$/, undefined],
  [/^(cl|client)_id$/, 'clients'],
  [/^(link_pr|pr_id|project_id)$/, 'projects'],
  [/^(case|other)_id$/, 'cases'],
  [/^stage(_id)?$/, 'stages'],
  [/process_id$/, 'case_processes'],
  [/^receivable_id$/, 'receivables'],
  [/^(filing_id|request_id|feid|fbid)$/, 'requests'],
]
const matterTables = [undefined, 'cases', 'projects', 'clients']
function referencedTable(table: string, column: string, row: Row): string | undefined {
  const reference = referenceColumns.find(([name]) => name.test(column))
  // In most tables with `cid`, `type` is not the kind of matter: `cid` is a case there.
  const kind = row.linktype ?? row.link_type ?? (column === 'cid' && table !== 'stages' ? 1 : row.type)
  return reference && Number(row[column]) > 0 ? (reference[1] ?? matterTables[Number(kind)]) : undefined
}
/**
 * The organisations of a record and of the records to which it refers: more than one is an error. `org_id` alone counts only
 * if there are no such records and it is not a personal space.
 */
function involvedOrgIds(table: string, record: Row | undefined): number[] {
  if (!record) return []
  const recordOrg = orgs.get(record.org_id ?? 0)
  const matterOrgIds = [...matterTables, 'requests'].includes(table) ? [mainOrgOf(recordOrg!).id] : []
  const referencedOrgIds = Object.keys(record).flatMap((column) => {
    const otherTable = referencedTable(table, column, record)
    return otherTable
      ? involvedOrgIds(otherTable, queryRow<Row>(`SELECT * FROM ${otherTable} WHERE id = ?`, [record[column]])).slice(0, 1)
      : []
  })
  const orgIds = [...new Set([...matterOrgIds, ...referencedOrgIds])]
  return orgIds.length || !recordOrg || recordOrg.type === 1 ? orgIds : [mainOrgOf(recordOrg).id]
}

/** Inserts a row with this id into every table of matters and their parts, or with `isFree` rows that refer to nothing. */
function insertRows(id: number, org_id: number, user_id: number, isFree = false) {
  const person = { user_id, uid: user_id, huser: user_id, add_uid: user_id }
  const newValues: Row = { id, org_id, ...person, frid: 0, fbid: 0, feid: 0, is_private: 0, repeat_id: 0, repeat_rule: '' }
  const filing = { kind: 1, linktype: 1, status: 2, latest: 1 }
  for (const { name } of tables()) {
    const columns = queryRows<{ name: string }>(`PRAGMA table_info(${name})`).map((column) => column.name)
    const referenceNames = columns.filter((column) => referenceColumns.some(([it]) => it.test(column)))
    const isMatter = matterTables.includes(name)
    if (isFree ? isMatter || !referenceNames.length : !isMatter && !referenceNames.length) continue
    const referenceCount = referenceNames.map((it) => `(coalesce(${it}, 0) > 0)`).join(' + ') || 'id'
    const example = queryRow<Row>(
      `SELECT * FROM ${name} ${isFree ? `WHERE ${referenceCount} = 0` : ''} ORDER BY ${referenceCount} DESC, id LIMIT 1`,
    )
    if (!example) continue
    for (const column of columns) {
      if (column in newValues) example[column] = newValues[column]!
      else if (/(code|path|token)$/.test(column) && column !== 'process_code') example[column] = String(id)
      else if (referenceNames.includes(column) && Number(example[column]) > 0) example[column] = column === 'filing_id' ? 0 : id
    }
    if (name === 'requests') Object.assign(example, filing)
    run(`INSERT INTO ${name} (${columns.join()}) VALUES (${columns.map(() => '?').join()})`, Object.values(example))
  }
}

test('a record cannot be linked or moved to another organisation, even with all rights in both', async () => {
  const user = createUser({ real_name: '两边的主任', email: 'both@example.com', password: hashPassword(md5('x')) })
  members.insert({ org_id: 1, user_id: user.id, role: 'owner' })
  const token = startSession(user)
  const unlinkedId = 900_000
  const firmRecordId = 900_001
  const ownRecordId = 900_002
  insertRows(firmRecordId, 1, user.id)
  insertRows(ownRecordId, user.org_id, user.id)
  insertRows(unlinkedId, 1, 1, true)
  const readOwners = () =>
    tables().flatMap(({ name }) =>
      queryRows<Row>(`SELECT * FROM ${name}`).map((it) => ({ name: `${name} ${it.id}`, orgIds: involvedOrgIds(name, it) })),
    )
  const previousOwners = new Map(readOwners().map(({ name, orgIds }) => [name, orgIds[0]]))

  // Records with shares refuse every move: without shares the attempts test more.
  run('DELETE FROM shares WHERE id IN (?, ?)', [firmRecordId, ownRecordId])

  const fillFields = (names: string, id: number) => Object.fromEntries(names.split(' ').map((name) => [name, String(id)]))
  const form = {
    title: 'x',
    name: 'x',
    case_name: 'x',
    pr_name: 'x',
    content: 'x',
    phone: '1',
    class: '1',
    process_code: 'first',
    num: '1',
    amount: '1',
    r_amount: '1',
    effective_amount: '0',
    hdate: '2026-03-05',
    sk_date: '2026-03-05',
    payer: '1',
    pr_type: '330',
    uid: String(user.id),
    lawyers: String(user.id),
    charge_type: '现金',
    rule_id: String(queryRow<{ id: number }>('SELECT id FROM rules WHERE org_id = 1')!.id),
  }
  const spaceHeaders = [1, user.org_id].map((id) => ({ cookie: `oa_storage_user_org_id=${id}` }))
  /** Requests that try to link a record to one of another organisation, or to move it there. */
  const attemptsBetween = (record: number, other: number) =>
    [record, other].flatMap((id) =>
      [1, 2, 3].flatMap((kind) => {
        const ownerFields = fillFields('linkid link_id link_code cid case_id case_code pr_id pr_code id', id)
        const linkFields = fillFields(
          'cl_id link_pr link_cases receivable_id receiverecord_id receive_record_ids expense_id folder_id',
          other,
        )
        const partFields = fillFields('stage stage_id process_id related_process_id', other)
        const data = { ...form, ...fillFields('linktype link_type type', kind), ...ownerFields, ...linkFields }
        return spaceHeaders.map((headers, at) => ({ record: String(record), headers, data: at ? { ...data, ...partFields } : data }))
      }),
    )
  const attempts = [
    ...attemptsBetween(firmRecordId, ownRecordId),
    ...attemptsBetween(ownRecordId, firmRecordId),
    ...attemptsBetween(unlinkedId, ownRecordId),
  ]
  const acceptedRequests = new Set<string>()
  // `put` comes before `post`: a record that has an application can no longer be moved.
  const writingEndpoints = ['put', 'post'].flatMap((verb) => endpoints.filter((it) => it.verb === verb && !accountPaths.test(it.path)))
  for (const { verb, path } of writingEndpoints)
    for (const { record, headers, data } of attempts) {
      const { code } = await ask(verb, path.replace(':id', record), data, { token, headers })
      if (code === 0) acceptedRequests.add(`${verb} ${path}`)
    }

  const movedRecords = readOwners().filter(({ name, orgIds }) => orgIds.length > 1 || (previousOwners.get(name) ?? orgIds[0]) !== orgIds[0])
  expect(movedRecords.map(({ name }) => name)).toEqual([])
  expect(acceptedRequests.size).toBeGreaterThan(40)
}, 120_000)
