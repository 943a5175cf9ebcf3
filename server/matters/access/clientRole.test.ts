import { describe, expect, test } from 'vitest'
import { queryRow, run } from '../../storage/db.ts'
import { useServer } from '../../testing.ts'
import { caseProcedures } from '../caseParts.ts'
import { cases, clients, projects, workers } from '../matters.ts'

const { ask, signIn } = useServer()
const countMatches = async (token: string, path: string, sdata: object) =>
  (await ask('get', path, { sdata: JSON.stringify({ ...sdata, contact_client: 1 }), pageSize: '100' }, { token })).data.total

const personalSpaceOf = (name: string) =>
  queryRow<{ id: number }>(
    'SELECT o.id FROM orgs o JOIN members m ON m.org_id = o.id JOIN users u ON u.id = m.user_id WHERE o.type = 1 AND u.real_name = ?',
    [name],
  )!.id

describe('a client of the firm', () => {
  test('can filter their own cases and projects', async () => {
    const token = await signIn('client')
    for (const [filter, total] of [
      [{}, 13],
      [{ court_name: '', process_text: '', g_status: '', keyword: '' }, 13],
      [{ g_status: '3' }, 3],
      [{ court_name: '中级' }, 2],
      [{ court_name: '%' }, 0],
      [{ process_text: '执行', g_status: '1' }, 1],
      [{ anhao: '浙0110民初2017' }, 1],
      [{ keyword: '青屿' }, 1],
    ] as const)
      expect([filter, await countMatches(token, 'lawcases/list', filter)]).toEqual([filter, total])
    for (const [filter, total] of [
      [{}, 3],
      [{ pr_status: '2' }, 1],
    ] as const)
      expect([filter, await countMatches(token, 'project', filter)]).toEqual([filter, total])
    expect(await countMatches(await signIn('chenli'), 'lawcases/list', {})).toBe(0)
  })

  test('does not see approvals or the importance that lawyers give the case', async () => {
    const token = await signIn('client')
    const hotel = clients.find({ name: '杭州云帆酒店管理有限公司' })!.id
    const { id, case_code } = cases.find({ cl_id: hotel })!
    const processValues = { process_code: 'second', process_text: '二审', data: {}, file_ids: [] }
    for (const status of [1, -1, 2] as const)
      caseProcedures.insert({ ...processValues, cid: id, from_audit: 1, status, process_text: `二审${status}` })
    const [listedCase] = (await ask('get', 'lawcases/list', { sdata: '{"contact_client":1}' }, { token })).data.data
    const { data: caseDetails } = await ask('get', `lawcases/${case_code}`, {}, { token })
    expect(caseDetails).toMatchObject({ case_code, type_text: expect.any(String), edit_auth: false })
    for (const record of [listedCase, caseDetails])
      for (const name of ['degree', 'firmcase_status', 'firmcase_info', 'pending_done_apply', 'pending_archive_apply', 'updated_at'])
        expect(record).not.toHaveProperty(name)
    const { process } = (await ask('get', 'caseProcess', { cid: String(id) }, { token })).data
    const visibleProcedures = process.filter(({ process_text }: { process_text: string }) => /二审.*\d/.test(process_text))
    expect(visibleProcedures).toMatchObject([{ process_text: '二审2', from_audit: 0, status_text: '' }])
  })

  test('does not see projects that somebody links to them from a personal space', async () => {
    const maker = await signIn('qianyun')
    const token = await signIn('client')
    const id = personalSpaceOf('钱芸')
    const hotel = clients.find({ name: '杭州云帆酒店管理有限公司' })!.id
    const headers = { cookie: `oa_storage_user_org_id=${id}` }
    const answer = await ask('post', 'project', { pr_type: '330', cl_id: String(hotel) }, { token: maker, headers })
    expect(answer).toMatchObject({ code: 1, msg: '该客户属于其他组织，不能关联' })
    // A project stored before this check existed stays hidden too.
    const { pr_code } = projects.insert({ org_id: id, user_id: 1, pr_code: 'made up', pr_name: '项目', cl_id: hotel })
    expect(await ask('get', `project/${pr_code}`, {}, { token })).toMatchObject({ code: 1 })
    expect(await countMatches(token, 'project', {})).toBe(3)
  })

  test('can open only their own matters, sees what they owe, and loses access when the contact is deleted', async () => {
    const token = await signIn('client')
    const hotel = clients.find({ name: '杭州云帆酒店管理有限公司' })!.id
    const ownCase = cases.find({ cl_id: hotel })!
    const permissionLists = async (link_type: string, link_id: string) => {
      const { data } = await ask('get', 'user/permission', { link_type, link_id }, { token })
      return [
        data.page
          .map(({ front_name }: { front_name: string }) => front_name)
          .sort()
          .join(),
        data.action.length,
      ]
    }
    const rights = ['caseDocument', 'caseRecord', 'clientCase', 'projectDocument', 'projectRecord']
    expect(await permissionLists('2', ownCase.case_code)).toEqual([[...rights, 'caseBasic'].sort().join(), 0])
    expect(await permissionLists('3', projects.find({ cl_id: hotel })!.pr_code)).toEqual([[...rights, 'projectBasic'].sort().join(), 0])
    expect(await permissionLists('2', cases.get(1)!.case_code)).toEqual(['clientCase', 0])
    expect(await permissionLists('4', clients.get(hotel)!.code)).toEqual(['clientCase', 0])
    // A space of their own, where they are no client, changes nothing about the matter.
    const headers = { cookie: `oa_storage_user_org_id=${personalSpaceOf('林晓峰')}` }
    const { data: permissionsElsewhere } = await ask(
      'get',
      'user/permission',
      { link_type: '2', link_id: ownCase.case_code },
      { token, headers },
    )
    const isClientThere = ({ page }: typeof permissionsElsewhere) =>
      page.some((it: { front_name: string }) => it.front_name === 'clientCase')
    expect(isClientThere(permissionsElsewhere)).toBe(true)
    expect(isClientThere((await ask('get', 'user/permission', {}, { token, headers })).data)).toBe(false)

    const charts = () => ask('get', 'finance', { linkid: String(ownCase.id), linktype: '1' }, { token })
    expect((await charts()).data).toEqual({ yd_: '24000.00', ys_: '12000.00', ds_: '12000.00', kp_: '0.00' })
    expect(await ask('put', `lawcases/${ownCase.id}`, { degree: '1' }, { token })).toMatchObject({ code: 1 })

    // A client among the staff of a matter still has only a client's rights.
    workers.insert({
      type: 1,
      matter_id: ownCase.id,
      user_id: queryRow<{ id: number }>("SELECT id FROM users WHERE real_name = '林晓峰'")!.id,
      role_id: 7,
    })
    run('DELETE FROM contacts WHERE linktype = 3 AND linkid = ?', [hotel])
    expect(await charts()).toMatchObject({ code: 1 })
    expect(await countMatches(token, 'lawcases/list', {})).toBe(1)
  })
})
