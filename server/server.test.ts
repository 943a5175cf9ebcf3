import { describe, expect, test, vi } from 'vitest'
import { md5 } from '../src/utils/digest.ts'
import type { AskOptions } from '../tests/requester.ts'
import { filings } from './approvals/filings.ts'
import { steps } from './approvals/requests.ts'
import { rules } from './approvals/rules.ts'
import { announcements } from './groups/notice.ts'
import { refreshAllSearches } from './matters/forms/matterForms.ts'
import { cases } from './matters/matters.ts'
import { users } from './people/accounts.ts'
import { messages } from './people/notices.ts'
import { afterCommit, queryRow, queryRows, runInTransaction } from './storage/db.ts'
import { useServer } from './testing.ts'
import { now } from './time.ts'

const { server, ask, signIn, codeFor } = useServer()
const namesOf = (entries: { front_name: string }[]) => entries.map(({ front_name }) => front_name)

describe('a request', () => {
  test.each<[string, AskOptions['headers'], string]>([
    ['a wrong signature', { 'x-nembro-open-signature': 'x' }, '签名错误'],
    ['an old time stamp', { 'x-nembro-open-timestamp': String(Date.now() - 16 * 60_000) }, '手机与服务器的时间相差过大，请检查手机时间'],
    ['no time stamp', { 'x-nembro-open-timestamp': '' }, '手机与服务器的时间相差过大，请检查手机时间'],
    ['a used nonce', { 'x-nembro-open-nonce': '0' }, '请求重复'],
  ])('with %s is refused', async (_, headers, msg) => {
    await ask('get', 'getAppVersion/1', {}, { headers: { 'x-nembro-open-nonce': '0' } })
    expect(await ask('get', 'getAppVersion/1', {}, { headers })).toMatchObject({ code: 1, msg })
  })

  test('with very many fields is refused before these are read', async () => {
    const headers = { 'content-type': 'application/x-www-form-urlencoded' }
    const answer = await server.request('/api/user/login', { method: 'POST', headers, body: 'a&'.repeat(1000) })
    expect(await answer.json()).toMatchObject({ code: 1, msg: '一次最多提交1000项内容' })
  })

  test('that is repeated with the same nonce gets the same answer and is done once', async () => {
    const token = await signIn('chenli')
    const headers = { 'x-nembro-open-nonce': 'lost' }
    const create = (name: string, nonce = headers) => ask('post', 'folder', { name, linktype: '10' }, { token, headers: nonce })
    await server.request('/test/next', { method: 'POST', body: JSON.stringify({ path: 'folder', do: 'delay', ms: 50 }) })
    const [first, sooner] = await Promise.all([create('证据'), create('证据')])
    expect(first.code).toBe(0)
    expect([sooner, await create('证据')]).toEqual([first, first])
    expect(await create('别的')).toMatchObject({ code: 1, msg: '请求重复', data: first.data })
    expect((await create('证据', { 'x-nembro-open-nonce': 'new' })).data.id).not.toBe(first.data.id)
  })

  test('that was refused changes nothing and can be repeated', async () => {
    const token = await signIn('chenli')
    const headers = { 'x-nembro-open-nonce': 'refused' }
    const create = () => ask('post', 'folder', { name: '庭审', linktype: '10' }, { token, headers })
    await server.request('/test/next', { method: 'POST', body: JSON.stringify({ path: 'folder', do: 'refuse', msg: '不行' }) })
    expect(await create()).toMatchObject({ code: 1, msg: '不行' })
    const remove = () => ask('delete', 'folder/0', {}, { token, headers: { 'x-nembro-open-nonce': 'nothing' } })
    expect([await remove(), await remove()]).toMatchObject([{ msg: '文件夹不存在' }, { msg: '文件夹不存在' }])
    expect(await create()).toMatchObject({ code: 0 })
  })

  test('on a full disk is refused with a message, changes nothing and can be repeated later', async () => {
    const token = await signIn('chenli')
    const publish = () =>
      ask(
        'post',
        'notice',
        { title: '放假通知', content: '假'.repeat(20_000), status: '1' },
        { token, headers: { 'x-nembro-open-nonce': 'full' } },
      )
    const traces = () => [...announcements.all({ title: '放假通知' }), ...messages.where('action LIKE ?', ['%放假通知%'])]
    const { page_count, max_page_count } = { ...queryRow('PRAGMA page_count'), ...queryRow('PRAGMA max_page_count') } as Record<
      string,
      number
    >
    const failure = vi.spyOn(console, 'error').mockReturnValueOnce()
    queryRows(`PRAGMA max_page_count = ${page_count}`)
    expect(await publish()).toMatchObject({ status: 200, code: 1, msg: '服务器存储空间不足' })
    expect([traces(), failure.mock.calls]).toMatchObject([[], [['SqliteError: database or disk is full']]])
    failure.mockRestore()
    queryRows(`PRAGMA max_page_count = ${max_page_count}`)
    expect(await publish()).toMatchObject({ code: 0 })
    expect(traces().length).toBeGreaterThan(1)
  })

  test('waits for earlier requests of the same account, but not for all those of other accounts', async () => {
    const phone = await signIn('chenli')
    const browser = await signIn('chenli')
    const colleague = await signIn('luqing')
    const answeredTokens: string[] = []
    // All guests share one place in the queue, even if each request names another number.
    const send = async (token: string, at: number) =>
      (await ask('get', 'user/me', { mobile: String(at) }, { token })) && answeredTokens.push(token)
    await Promise.all([phone, browser, phone, browser, phone, browser, '', '', '', '', colleague].map(send))
    expect(answeredTokens.indexOf(colleague)).toBeLessThan(3)
  })

  test('passes the check of its signature with Chinese text, lists and encoded ids', async () => {
    const token = await signIn('chenli')
    const data = { name: '证据 & 清单 100%', linktype: '10', ids: '3,5', parent: '' }
    expect(await ask('post', 'folder', data, { token })).toMatchObject({ code: 0, data: { name: data.name } })
    expect(await ask('delete', 'folder/..%2F1', {}, { token })).toMatchObject({ code: 1, msg: '文件夹不存在' })
  })

  test('to link a WeChat account needs a session but no signature', async () => {
    const bind = async (token: string) => {
      const headers = { authorization: `Bearer ${token}`, 'content-type': 'application/x-www-form-urlencoded' }
      return (await server.request('/api/user/bindWx', { method: 'POST', headers, body: 'code=1&iv=&encryptedData=' })).json()
    }
    expect(await bind(await signIn('luqing'))).toMatchObject({ code: 0, data: { wx_openid: expect.any(String) } })
    expect(await bind('')).toMatchObject({ code: 2 })
  })

  test.each([
    ['https', 'https:'],
    ['http', 'http:'],
    ['https://other.example/?', 'https:'],
  ])('is answered with links to this server when its proxy passes on %j', async (proxyProtocol, protocol) => {
    const headers = { 'x-forwarded-proto': proxyProtocol }
    const { url } = (await ask('get', 'calendar/rssUrl', {}, { token: await signIn('chenli'), headers })).data
    expect(url).toMatch(new RegExp(`^${protocol}//localhost/calendar/`))
  })

  test('without a handler needs a session and is answered with "功能建设中"', async () => {
    expect(await ask('get', 'firmreciept/1/edit', {})).toMatchObject({ code: 2 })
    expect(await ask('get', 'firmreciept/1/edit', {}, { token: await signIn('chenli') })).toMatchObject({ code: 1, msg: '功能建设中' })
  })

  test('gets the answer that a test has set, once', async () => {
    const setNextAnswer = (next: object) =>
      server.request('/test/next', { method: 'POST', body: JSON.stringify({ path: 'user/me', ...next }) })
    const token = await signIn('zhoumin')
    await setNextAnswer({ do: 'refuse', msg: '不行' })
    expect(await ask('get', 'user/me', {}, { token })).toMatchObject({ code: 1, msg: '不行' })
    await setNextAnswer({ do: 'fail' })
    expect((await ask('get', 'user/me', {}, { token })).status).toBe(500)
    await setNextAnswer({ do: 'renew' })
    const { renewed, code } = await ask('get', 'user/me', {}, { token })
    expect(code).toBe(0)
    expect(await ask('get', 'user/me', {}, { token })).toMatchObject({ code: 2 })
    await setNextAnswer({ do: 'end' })
    expect(await ask('get', 'user/me', {}, { token: renewed })).toMatchObject({ code: 2 })
  })
})

describe('accounts', () => {
  test('sign in with the right password only', async () => {
    const wrong = await ask('post', 'user/login', { email: 'chenli@example.com', password: md5('wrong') })
    expect(wrong).toMatchObject({ code: 1, msg: '账号或密码错误' })
    const { data } = await ask('get', 'user/me', {}, { token: await signIn('chenli') })
    expect(data).toMatchObject({ real_name: '陈立', bind_mobile: true })
    expect(data).not.toHaveProperty('password')
  })

  test('are registered with a code that is valid once, for one number and one purpose', async () => {
    const mobile = '13900000001'
    await ask('post', 'sendSms', { type: '4', mobile })
    const form = { name: '新律师', lawfirm: '', mobile, code: await codeFor(mobile) }
    expect(await ask('post', 'user/simpleRegister', form)).toMatchObject({ code: 1, msg: '验证码已过期，请重新获取' })
    await ask('post', 'sendSms', { type: '6', mobile })
    expect(await ask('post', 'user/simpleRegister', { ...form, code: '' })).toMatchObject({ code: 1, msg: '请输入验证码' })
    form.code = await codeFor(mobile)
    const { code, data } = await ask('post', 'user/simpleRegister', form)
    expect([code, data.user_info.real_name]).toEqual([0, '新律师'])
    expect(await ask('post', 'user/simpleRegister', form)).toMatchObject({ code: 1, msg: '验证码已过期，请重新获取' })
    expect((await ask('get', 'user/spacelist', {}, { token: data.token })).data).toMatchObject([{ type: 1, iscurrent: true }])
  })

  test('without a password cannot be opened with an empty one, and five wrong tries end a code', async () => {
    const mobile = '13900000002'
    const form = { name: '新律师', lawfirm: '', mobile, code: 'wrong' }
    await ask('post', 'sendSms', { type: '6', mobile })
    for (let n = 0; n < 5; n++) expect(await ask('post', 'user/simpleRegister', form)).toMatchObject({ msg: '验证码错误' })
    form.code = await codeFor(mobile)
    expect(await ask('post', 'user/simpleRegister', form)).toMatchObject({ code: 1, msg: '错误次数过多，请重新获取验证码' })
    await ask('post', 'sendSms', { type: '6', mobile })
    form.code = await codeFor(mobile)
    expect(await ask('post', 'user/simpleRegister', form)).toMatchObject({ code: 0 })
    expect(await ask('post', 'user/login', { email: mobile, password: md5('') })).toMatchObject({ code: 1, msg: '账号或密码错误' })
  })

  test('keep their password when the new owner of their former phone number resets one', async () => {
    const mobile = '13800000006'
    const token = await signIn('qianyun')
    // A linked number can only be replaced after it was unlinked with its own code.
    const other = '13900000020'
    await ask('post', 'sendSms', { type: '3', mobile: other })
    const bindingForm = { mobile: other, code: await codeFor(other), operate_type: 'bind' }
    expect(await ask('post', 'user/bindMobile', bindingForm, { token })).toMatchObject({ code: 1, msg: '请先解绑当前手机号' })
    await ask('post', 'sendSms', { type: '3', mobile })
    await ask('post', 'user/bindMobile', { mobile, code: await codeFor(mobile), operate_type: 'cancel', check_type: 'mobile' }, { token })
    await ask('post', 'sendSms', { type: '6', mobile })
    await ask('post', 'user/simpleRegister', { name: '新机主', lawfirm: '', mobile, code: await codeFor(mobile) })
    await ask('post', 'sendSms', { type: '5', mobile })
    const resetForm = { check_type: 'mobile', mobile, token: await codeFor(mobile), password: md5('new') }
    expect(await ask('post', 'user/checkRepwd', resetForm)).toMatchObject({ code: 0 })
    expect((await ask('post', 'user/login', { email: mobile, password: md5('new') })).data.user_info.real_name).toBe('新机主')
    expect(await signIn('qianyun')).toBeTruthy()
  })

  test('are linked only to a WeChat account that has just been verified', async () => {
    const login = { email: 'luqing@example.com', password: md5('morvane123') }
    const isLinked = async (data: object) => (await ask('post', 'user/login', { ...login, ...data })).data.user_info.bind_wxapp
    expect(await isLinked({ wxapp_openid: 'stranger' })).toBe(false)
    const wechatLogin = { wxapp_openid: 'lu', access_token: 'demo-lu' }
    expect(await ask('post', 'user/apploginByWx', wechatLogin)).toMatchObject({ code: 1 })
    expect(await isLinked({ wxapp_openid: 'lu' })).toBe(false)
    expect(await isLinked(wechatLogin)).toBe(true)
    expect((await ask('post', 'user/apploginByWx', wechatLogin)).data.user_info.real_name).toBe('陆青')
  })
})

describe('spaces and rights', () => {
  test('exactly one space is current, and users can switch only to their own spaces', async () => {
    const token = await signIn('zhoumin')
    const currentNames = (spaces: { iscurrent: boolean; name: string; options?: { iscurrent: boolean; name: string }[] }[]) =>
      spaces
        .flatMap((space) => [space, ...(space.options ?? [])])
        .filter((space) => space.iscurrent)
        .map(({ name }) => name)
    const { data: spaces } = await ask('get', 'user/spacelist', {}, { token })
    expect(currentNames(spaces)).toEqual(['明澄律师事务所'])
    const department = spaces.at(-1).options[0]
    expect(currentNames((await ask('post', 'user/switchspace', { org_id: String(department.id) }, { token })).data)).toEqual(['诉讼部'])
    // `switchTeam` only visits another space: the current one stays.
    const visitedSpace = { org_id: spaces[0].id }
    expect(await ask('post', 'switchTeam', { org_id: String(visitedSpace.org_id) }, { token })).toMatchObject({
      data: { user_info: visitedSpace },
    })
    expect(await ask('get', 'user/me', {}, { token })).toMatchObject({ data: { org_id: department.id } })
    // Another phone of the same user stays where it is.
    const headers = { cookie: `oa_storage_user_org_id=${spaces.at(-1).id}` }
    expect(currentNames((await ask('get', 'user/spacelist', {}, { token, headers })).data)).toEqual(['明澄律师事务所'])
    // So does another tab of the browser, though the tabs share their cookies.
    const tabHeaders = { ...headers, 'x-cookie': `oa_storage_user_org_id=${spaces[0].id}` }
    expect(currentNames((await ask('get', 'user/spacelist', {}, { token, headers: tabHeaders })).data)).toEqual([spaces[0].name])
    expect(await ask('post', 'user/switchspace', { org_id: '99' }, { token })).toMatchObject({ code: 1, msg: '您不属于该组织' })
    await ask('post', 'user/switchspace', { org_id: String(spaces.at(-1).id) }, { token })
  })

  test('the rights on a matter include the general ones, and its page only for users who may see it', async () => {
    const owner = await signIn('chenli')
    const link = { link_type: '2', link_id: cases.find({ case_name: '禾岸家居诉鲲远物流公路货物运输合同纠纷案' })!.case_code }
    const global = await ask('get', 'user/permission', {}, { token: owner })
    const scoped = await ask('get', 'user/permission', link, { token: owner })
    expect(namesOf(scoped.data.page).sort()).toEqual([...namesOf(global.data.page), 'caseBasic'].sort())
    const stranger = await ask('get', 'user/permission', link, { token: await signIn('luqing') })
    expect(namesOf(stranger.data.page)).not.toContain('caseBasic')
    const client = await ask('get', 'user/permission', {}, { token: await signIn('client') })
    expect(namesOf(client.data.page)).toEqual(['clientCase'])
  })

  test('the list of cases shows only those of the current space', async () => {
    const token = await signIn('chenli')
    const { data: spaces } = await ask('get', 'user/spacelist', {}, { token })
    const countCases = async () => (await ask('get', 'lawcases/list', { sdata: '{"filter_id":"1"}' }, { token })).data.total
    expect(await countCases()).toBeGreaterThan(0)
    await ask('post', 'user/switchspace', { org_id: String(spaces[0].id) }, { token })
    expect(await countCases()).toBe(0)
    // The notice of an announcement is opened from any space.
    expect(await ask('get', 'notice/1', {}, { token })).toMatchObject({ code: 0, data: { type: 2 } })
    // Another phone of the same user stays where it is.
    const headers = { cookie: `oa_storage_user_org_id=${spaces.at(-1).id}` }
    expect((await ask('get', 'user/spacelist', {}, { token, headers })).data.at(-1).iscurrent).toBe(true)
    await ask('post', 'user/switchspace', { org_id: String(spaces.at(-1).id) }, { token })
  })

  test('a helper from another organisation sees the matter, but cannot delete it or change its fees', async () => {
    const owner = await signIn('chenli')
    const guest = await signIn('zhoumin')
    const { data: spaces } = await ask('get', 'user/spacelist', {}, { token: owner })
    await ask('post', 'user/switchspace', { org_id: String(spaces[0].id) }, { token: owner })
    const { data: sharedCase } = await ask('post', 'lawcases', { case_name: '共同办理的案件', type: '1' }, { token: owner })
    const invitationForm = { code: sharedCase.case_code, type: '1', role: '7', expire_type: '1' }
    const { data: invitation } = await ask('post', 'cooperate/build', invitationForm, { token: owner })
    await ask('post', 'user/switchspace', { org_id: String(spaces.at(-1).id) }, { token: owner })

    expect(await ask('post', 'cooperate/join', { token: invitation.token }, { token: guest })).toMatchObject({ code: 0 })
    const { data: matchingCases } = await ask('get', 'lawcases/list', { sdata: '{"keyword":"共同办理"}' }, { token: guest })
    expect(matchingCases.data).toMatchObject([{ case_code: sharedCase.case_code }])
    const code = sharedCase.case_code
    for (const [verb, path, data] of [
      ['post', 'lawcases/batchDelete', { codes: code }],
      ['post', 'charge', { link_type: '1', link_code: code, w_fee: '5' }],
      ['put', `lawcases/${code}`, { w_fee: '5' }],
    ] as const)
      expect(await ask(verb, path, data, { token: guest })).toMatchObject({ code: 1, msg: '无权限操作！' })
  })

  test('the list of cases shows the status of each request to close a case', async () => {
    const { data } = await ask('get', 'lawcases/list', { sdata: '{"filter_id":"3"}', pageSize: '100' }, { token: await signIn('chenli') })
    const states = data.data.map((row: { pending_done_apply?: { status_text: string }; has_pending_done_approval: number }) => [
      row.pending_done_apply?.status_text ?? 'none',
      row.has_pending_done_approval,
    ])
    expect(Object.fromEntries(states)).toMatchObject({ none: 0, 审核中: 1, 已通过: 0 })
  })

  test('an assistant cannot turn on approvals, and a partner only for the current space', async () => {
    const partner = await signIn('chenli')
    const assistant = await signIn('hexiaoyu')
    const readStatus = async (token: string) => (await ask('get', 'processes/map', {}, { token })).data.case_done_apply_status
    const turnOnApproval = (token: string) => ask('put', 'orgInfo', { case_done_apply_status: '1' }, { token })
    expect(await turnOnApproval(assistant)).toMatchObject({ code: 1 })
    expect(await readStatus(partner)).toBe(0)
    expect(await turnOnApproval(partner)).toMatchObject({ code: 0 })
    expect(await readStatus(assistant)).toBe(1)
    const { data: spaces } = await ask('get', 'user/spacelist', {}, { token: partner })
    await ask('post', 'user/switchspace', { org_id: String(spaces[0].id) }, { token: partner })
    expect(await readStatus(partner)).toBe(0)
    await ask('post', 'user/switchspace', { org_id: String(spaces.at(-1).id) }, { token: partner })
  })

  test('a client of the firm sees neither its library nor its announcements', async () => {
    const token = await signIn('client')
    for (const [path, data] of [
      ['folder', { linktype: '10' }],
      ['document', { linktype: '3', folder_id: '0' }],
      ['notice', { type: '2', page: '1' }],
    ] as const)
      expect(await ask('get', path, data, { token })).toMatchObject({ code: 1, msg: '抱歉，无权限查看' })
    expect((await ask('get', 'message', { type: '4', noRead: '0' }, { token })).data.msg.data).toEqual([])
  })

  test('an action without its right is refused', async () => {
    const token = await signIn('hexiaoyu')
    expect(await ask('post', 'notice', { title: '通知', content: '内容', status: '1' }, { token })).toMatchObject({
      code: 1,
      msg: '无权限操作！',
    })
  })

  test('the fees of a client do not end up in the project with the same number', async () => {
    const fees = { link_type: '3', link_id: '1', c_amount: '1', w_fee: '1', charge_data: '[]' }
    expect(await ask('post', 'charge', fees, { token: await signIn('chenli') })).toMatchObject({ code: 1, msg: '案件或项目不存在' })
  })
})

describe('files', () => {
  const libraryPlace = { file_type: 'document', linktype: '3', folder_id: '0', file_name: 'wx_1' }
  const requestPolicy = async (token: string, data: Record<string, string>) =>
    ask('get', 'getOssPolicy', { ...libraryPlace, ...data }, { token })

  async function uploadFile(token: string, policy: Record<string, unknown>, name: string, text: string) {
    const form = new FormData()
    const callbackFields = policy['callback-var'] as Record<string, string>
    const key = `${policy.dir}${callbackFields['x:uniqid_filename']}`
    for (const [field, value] of Object.entries({ ...callbackFields, policy: policy.policy, signature: policy.signature, key }))
      form.append(field, String(value))
    form.append('file', new File([text], name))
    return (await server.request('/oss/', { method: 'POST', body: form, headers: { authorization: `Bearer ${token}` } })).json()
  }

  test('are stored only with an upload policy, which is valid for one file, one user and one size', async () => {
    const token = await signIn('chenli')
    const text = '合同正文'
    const size = String(Buffer.byteLength(text))
    expect(await requestPolicy(token, { size, ext: 'txt', file_type: '../wap/?' })).toMatchObject({ code: 1, msg: '文件类型有误' })
    const { data: policy } = await requestPolicy(token, { size, ext: 'txt' })
    expect(await uploadFile(await signIn('luqing'), policy, 'a.txt', text)).toMatchObject({ code: 1, msg: '上传凭证已失效' })
    expect(await uploadFile(token, policy, 'a.txt', `${text}！`)).toMatchObject({ code: 1, msg: '文件大小与申请不符' })
    const uploadAnswer = await uploadFile(token, policy, '../../../etc/合同.txt', text)
    expect(uploadAnswer).toMatchObject({ code: 0, data: { ext: 'txt' } })
    expect(await uploadFile(token, policy, 'a.txt', text)).toMatchObject({ code: 1, msg: '上传凭证已失效' })
    expect(await uploadFile(token, { ...policy, signature: 'x' }, 'a.txt', text)).toMatchObject({ code: 1, msg: '上传凭证无效' })
    const answer = await server.request(`/oss/${uploadAnswer.data.file_path}`)
    expect(await answer.text()).toBe(text)
    expect(answer.headers.get('content-security-policy')).toContain('sandbox')
    for (const path of ['../morvane.db', '..%2Fmorvane.db', 'document/none'])
      expect((await server.request(`/oss/${path}`)).status).toBe(404)
  })

  /** Uploads a small text file and returns the server's answer. */
  async function uploadText(token: string, place: Record<string, string>) {
    const { code, msg, data } = await requestPolicy(token, { size: '1', ext: 'txt', ...place })
    return code ? { code, msg } : uploadFile(token, data, '机密.txt', 'x')
  }
  const listFileIds = async (token: string, path: string, data: Record<string, string>) =>
    (await ask('get', path, data, { token })).data.data.map(({ id }: { id: number }) => id)

  test('of a matter are open only to users who may open it, and are deleted with it', async () => {
    const owner = await signIn('chenli')
    const stranger = await signIn('luqing')
    const newCase = async (token: string) => (await ask('post', 'lawcases', { case_name: '案件', type: '1' }, { token })).data
    const first = await newCase(owner)
    const place = { file_type: 'casefile', linktype: '', type: '1', linkid: String(first.id), folder_id: '0' }
    const caseFields = { type: '1', cid: place.linkid }
    expect(await uploadText(stranger, place)).toMatchObject({ code: 1, msg: '抱歉，无权限查看' })
    const { file_id, file_path } = (await uploadText(owner, place)).data

    const folder = (await ask('post', 'folder', { name: '证据', linktype: '1', linkid: place.linkid, parent: '0' }, { token: owner })).data
    const move = (folder_id: number) =>
      ask('get', 'moveFilesToFolder', { folder_id: String(folder_id), ids: String(file_id) }, { token: owner })
    await move(folder.id)
    expect(await listFileIds(owner, 'cfile', { ...caseFields, folder_id: String(folder.id) })).toEqual([file_id])
    await move(0)
    expect(await listFileIds(owner, 'cfile', { ...caseFields, folder_id: '0' })).toEqual([file_id])
    expect(await uploadText(owner, { ...place, linkid: '1', folder_id: String(folder.id) })).toMatchObject({ code: 1, msg: '文件夹不存在' })

    const { data: policy } = await requestPolicy(owner, { size: '1', ext: 'txt', ...place })
    await ask('post', 'lawcases/batchDelete', { codes: first.case_code }, { token: owner })
    expect((await server.request(`/oss/${file_path}`)).status).toBe(404)
    expect(await uploadFile(owner, policy, '机密.txt', 'x')).toMatchObject({ code: 1, msg: '抱歉，无权限查看' })
    expect((await newCase(stranger)).id).not.toBe(first.id)
  })

  test('in a personal library are visible only to their owner, in the firm’s library to everybody', async () => {
    const owner = await signIn('chenli')
    const colleague = await signIn('luqing')
    const ownFileId = (await uploadText(owner, { linktype: '1' })).data.file_id
    const sharedFileId = (await uploadText(owner, { linktype: '3' })).data.file_id
    const visibleFileIds = (token: string) => listFileIds(token, 'document', { folder_id: '0' })
    expect(await visibleFileIds(owner)).toEqual(expect.arrayContaining([ownFileId, sharedFileId]))
    expect(await visibleFileIds(colleague)).toContain(sharedFileId)
    expect(await visibleFileIds(colleague)).not.toContain(ownFileId)
    expect(await ask('get', `document/${ownFileId}/download`, {}, { token: colleague })).toMatchObject({ code: 1 })
  })

  test.each([
    [{ size: '10', ext: 'exe' }, '不支持上传“exe”文件'],
    [{ size: '0', ext: 'txt' }, '文件内容为空'],
    [{ size: String(201 * 1024 * 1024), ext: 'pdf' }, '上传文件大小不能超过200MB!'],
  ])('like %j are refused', async (data, msg) => {
    expect(await requestPolicy(await signIn('chenli'), data)).toMatchObject({ code: 1, msg })
  })
})

test('a search takes "%" and "_" as they were typed, and finds brackets in either width', async () => {
  const token = await signIn('chenli')
  const case_name = '持股51%_股权转让案：上诉（再审）'
  await ask('post', 'lawcases', { case_name, type: '2' }, { token })
  const findCaseNames = async (keyword: string) => {
    const sdata = JSON.stringify({ filter_id: '1', keyword })
    return (await ask('get', 'lawcases/list', { sdata }, { token })).data.data.map(({ case_name }: { case_name: string }) => case_name)
  }
  for (const keyword of ['%', '_', '51%_股', '：', '上诉(再审)']) expect(await findCaseNames(keyword)).toEqual([case_name])
})

test('a filing needs all its approvers, again after it was withdrawn, and gets a unique number', async () => {
  const owner = await signIn('chenli')
  const { org_id } = rules.find({ name: '普通立案审批' })!
  const submitFiling = async (approvers: string[]) => {
    const auditor = approvers.map((name) => users.find({ email: `${name}@example.com` })!.id).join()
    const rule = rules.insert({ org_id, name: '', remark: '', process: [{ auditor, passLimit: approvers.length }] })
    const process_data = '[{"process_code":"first","anhao":"浙0212民初11873号"},{"process_code":"second","anhao":"浙 02 民终 9 号"}]'
    const { id } = (await ask('post', 'lawcases', { case_name: '案件', type: '1', process_data }, { token: owner })).data
    const form = { linktype: '1', linkid: String(id), rule_id: String(rule.id), case_name: '案件', type: '1', status: '1' }
    const { code } = (await ask('post', 'firmcase', form, { token: owner })).data
    return { id, filing: () => filings.find({ code })! }
  }
  const { id, filing } = await submitFiling(['zhoumin', 'luqing'])
  const approve = async (name: string) => {
    const token = await signIn(name)
    const [step] = (await ask('get', 'firmapproval', {}, { token })).data.data
    const decide = async (by: string) => (await ask('put', `firmapproval/${step.id}`, { result: '2' }, { token: by })).code
    // The owner cannot decide in place of the approver, and nobody decides twice.
    expect([await decide(owner), await decide(token), await decide(token)]).toEqual([1, 0, 1])
  }

  filings.update(filings.find({ org_id, status: 2 })!.id, { firm_anhao: `（${now().slice(0, 4)}）浙明澄律（民）字第（0900）号` })
  await approve('zhoumin')
  for (const status of ['0', '1']) await ask('put', `firmcase/${filing().id}`, { status }, { token: owner })
  await approve('zhoumin')
  expect(filing().status).toBe(1)
  await approve('luqing')
  expect(filing()).toMatchObject({ status: 2, firm_anhao: `（${now().slice(0, 4)}）浙明澄律（民）字第（0901）号` })
  for (const keyword of ['11873', '浙02民终9号', '浙 02 民终 9 号', '字第（0901）号', '字第(0901)号', `-${String(id).padStart(4, '0')}`]) {
    const { data } = (await ask('get', 'lawcases/list', { sdata: JSON.stringify({ keyword }) }, { token: owner })).data
    expect([keyword, data.map((found: { id: number }) => found.id)]).toEqual([keyword, [id]])
  }
  const { search } = cases.get(id)!
  cases.update(id, { search: '案件' })
  refreshAllSearches()
  expect(cases.get(id)!.search).toBe(search)

  const otherFiling = await submitFiling(['zhoumin'])
  await approve('zhoumin')
  const { code, firm_anhao } = otherFiling.filing()
  const countMatches = async () =>
    (await ask('get', 'lawcases/list', { sdata: JSON.stringify({ keyword: firm_anhao }) }, { token: owner })).data.total
  expect(await countMatches()).toBe(1)
  await ask('delete', `firmcase/${code}`, {}, { token: owner })
  expect(await countMatches()).toBe(0)

  const { id: request_id, add_uid: user_id } = filing()
  await ask('post', 'lawcases/batchDelete', { codes: String(id) }, { token: owner })
  expect([filings.get(request_id), steps.find({ request_id })]).toEqual([undefined, undefined])
  // The app shows this text instead of opening the notice.
  expect(messages.all({ user_id }).at(-1)).toMatchObject({ action: '删除了申请：案件' })
  const nextFiling = await submitFiling(['zhoumin'])
  await approve('zhoumin')
  expect(nextFiling.filing().firm_anhao).toContain('（0903）')
})

test('a request that is refused halfway has changed nothing', async () => {
  const token = await signIn('chenli')
  const { case_code } = (await ask('post', 'lawcases', { case_name: '案件', type: '1' }, { token })).data
  const remove = (codes: string) => ask('post', 'lawcases/batchDelete', { codes }, { token })
  expect(await remove(`${case_code},unknown`)).toMatchObject({ code: 1, msg: '案件不存在或无权限查看' })
  expect(await remove(case_code)).toMatchObject({ code: 0 })
})

test('afterCommit runs its actions only after the transaction is stored', () => {
  const completedActions: string[] = []
  const runRefused = () =>
    runInTransaction(() => {
      afterCommit(() => completedActions.push('refused'))
      throw new Error('no')
    })
  expect(runRefused).toThrow('no')
  const errorLog = vi.spyOn(console, 'error').mockReturnValueOnce()
  runInTransaction(() => {
    afterCommit(() => {
      throw new Error('too late')
    })
    afterCommit(() => completedActions.push('written'))
    expect(completedActions).toEqual([])
  })
  expect(errorLog).toHaveBeenCalledOnce()
  expect(completedActions).toEqual(['written'])
})

test('a guest is asked to sign in, and a user whose session has ended is told so', async () => {
  const link = { link_type: '2', link_id: 'any' }
  expect(await ask('get', 'user/permission', link)).toMatchObject({ code: 0, data: { page: [], action: [] } })
  expect(await ask('get', 'user/permission', link, { token: 'ended' })).toMatchObject({ code: 2, msg: '登录已失效，请重新登录' })
  expect(await ask('get', 'lawcases/any')).toMatchObject({ code: 2, msg: '请先登录' })
  // A guest's long form is not even read.
  expect(await ask('post', 'user/login', { email: 'x'.repeat(20_000) })).toMatchObject({ code: 2, msg: '请先登录' })
})

test('the notices of a deleted announcement say that it was deleted', async () => {
  const writer = await signIn('chenli')
  const reader = await signIn('zhoumin')
  const readNotices = async () => (await ask('get', 'message', { type: '4', noRead: '0' }, { token: reader })).data.msg.data
  const previousNotices = await readNotices()
  await ask('post', 'notice', { title: '停电通知', content: '周六停电', status: '1' }, { token: writer })
  const [{ data }] = await readNotices()
  // A changed title does not take the announcement back.
  const address = `notice/${JSON.parse(data).notice_id}`
  await ask('put', address, { title: '停电通知' }, { token: writer })
  expect(await ask('get', address, {}, { token: reader })).toMatchObject({ data: { status: 1 } })
  // Nor does a colleague who still corrects its draft.
  const draft = { content: '周日停电', status: '0', seen_status: '0' }
  expect(await ask('put', address, draft, { token: writer })).toMatchObject({ code: 1, msg: '该公告已发布，请重新打开' })
  expect(await ask('delete', address, {}, { token: writer })).toMatchObject({ code: 0 })
  expect(await readNotices()).toMatchObject([{ action: '删除了公告：停电通知' }, ...previousNotices])
})

test('only users who may write announcements can delete their attachments', async () => {
  const writer = await signIn('chenli')
  const readAttachments = async () => (await ask('get', 'notice/1', {}, { token: writer })).data.file_arr
  const [{ id }] = await readAttachments()
  const remove = (token: string) => ask('delete', `cfile/${id}`, { is_tem_file: '0' }, { token })
  expect(await remove(await signIn('luqing'))).toMatchObject({ code: 1, msg: '无权限操作！' })
  expect(await remove(writer)).toMatchObject({ code: 0 })
  expect(await readAttachments()).toEqual([])
})
