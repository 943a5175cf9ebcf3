import { describe, expect, test, vi } from 'vitest'
import { addDays } from '../../src/domain/time/days.ts'
import { dateLabel } from '../../src/domain/time/times.ts'
import { signedSender } from '../../tests/requester.ts'
import { filings } from '../approvals/filings.ts'
import { trials } from '../matters/court/hearings.ts'
import { cases } from '../matters/matters.ts'
import { accessTokens } from '../people/accessTokens.ts'
import { items } from '../schedule/items.ts'
import { today } from '../schedule/occurrences.ts'
import { useServer } from '../testing.ts'
import { chatEntries } from './conversations.ts'

const { server, ask, signIn } = useServer()
const send = signedSender(server.request)

const question = (content: string, changes: Record<string, string> = {}) => ({
  type: '1',
  content,
  file_content: '',
  stream: 'true',
  chat_tmp_id: '0k3x9z',
  think_model: 'false',
  finished: 'false',
  session_id: crypto.randomUUID(),
  ...changes,
})
const entriesOf = async (session_id: string, token: string) => (await ask('get', 'aiChat', { session_id }, { token })).data
/** The answer to a user's question, in one piece. */
const answerFor = async (name: string, content: string, more = {}) =>
  (await ask('post', 'aiChat/2.0', question(content, more), { token: await signIn(name) })).data

describe('an answer', () => {
  test('arrives in pieces, the thinking first, and is stored in the conversation', async () => {
    const token = await signIn('chenli')
    const form = question('诉讼时效是几年', { think_model: 'true' })
    const response = await send('post', 'aiChat/3.0', form, { token })
    expect(response.headers.get('content-type')).toContain('text/event-stream')
    const pieces = (await response.text())
      .trim()
      .split('\n\n')
      .map((line) => JSON.parse(line.replace(/^data: /, '')))
    expect(pieces.every(({ chat_id }) => chat_id === form.chat_tmp_id)).toBe(true)
    expect(pieces.map((piece) => ('think_result' in piece ? 't' : 'r')).join('')).toMatch(/^t+rr+$/)

    const result = pieces.map((piece) => piece.result ?? '').join('')
    expect(result).toMatch(/^没有找到相符的案件或日程。.*。$/)
    const entry = { chat_id: '0k3x9z', status: 2, type: 1, content: '诉讼时效是几年', result }
    expect(await entriesOf(form.session_id, token)).toMatchObject([entry])
  })

  test('keeps the part that was sent when the user stops it, and leaves nothing if nothing was sent', async () => {
    const token = await signIn('chenli')
    const form = question('提醒我明天下午三点复盘')
    const reader = (await send('post', 'aiChat/3.0', form, { token })).body!.getReader()
    const { result } = JSON.parse(new TextDecoder().decode((await reader.read()).value).slice('data: '.length))
    await reader.cancel()
    await expect.poll(async () => (await entriesOf(form.session_id, token))[0].msg).toBe(result)
    expect(items.all({ title: '复盘' })).toHaveLength(1)

    await server.request('/test/next', { method: 'POST', body: JSON.stringify({ path: 'aiChat/3.0', do: 'delay', ms: 50 }) })
    const early = question('提醒我明天下午三点看样品')
    const stop = new AbortController()
    const stoppable = signedSender((path, options) => server.request(path, { ...options, signal: stop.signal }))
    const request = stoppable('post', 'aiChat/3.0', early, { token })
    stop.abort()
    await request
    expect([await entriesOf(early.session_id, token), items.all({ title: '看样品' })]).toEqual([[], []])
  })

  test('is the same when the question is sent twice, and adds only one schedule item', async () => {
    const token = await signIn('chenli')
    const form = question('提醒我明天下午三点核对清单')
    const first = await ask('post', 'aiChat/2.0', form, { token })
    const second = await ask('post', 'aiChat/2.0', form, { token })
    expect(second.data).toEqual(first.data)
    expect(items.all({ title: '核对清单' })).toHaveLength(1)
  })

  test('is refused without a session', async () => {
    const response = await send('post', 'aiChat/3.0', question('明天有什么安排'))
    expect(await response.json()).toMatchObject({ code: 2 })
  })
})

describe('the assistant', () => {
  const tomorrow = () => addDays(today(), 1)

  test('adds a schedule item with a reminder to the case that the question names', async () => {
    const { type, result, msg } = await answerFor('chenli', '提醒我明天下午三点会见吴某')
    expect(type).toBe(2)
    expect(msg).toContain('吴某涉嫌职务侵占罪案')
    const card = JSON.parse(result)
    expect(card).toMatchObject({ title: '会见吴某', htime: `${tomorrow()} 15:00`, content: '提醒我明天下午三点会见吴某' })
    expect(items.find({ rcode: card.rcode })).toMatchObject({
      remind_time: `${tomorrow()} 14:00`,
      type: 1,
      linkid: cases.find({ case_name: '吴某涉嫌职务侵占罪案' })!.id,
    })
  })

  test.each([
    ['提醒我开庭', '写明'],
    ['新建日程：下周整理案卷', '写明'],
    ['提醒我昨天开庭', '写明'],
    ['1月5日到1月7日出差，加到日程', '只能新建一天'],
    ['明天和后天开会，加到日程', '只能新建一天'],
    ['提醒我周一周三周五上午9点去法院', '只能新建一天'],
    ['提醒我明天上午和后天下午去法院', '只能新建一天'],
    ['提醒我明天还有后天交材料', '只能新建一天'],
    ['提醒我12月28、29日开庭', '只能新建一天'],
    ['提醒我明天10点开会，后天10点也要开会', '只能新建一天'],
    ['提醒我从明天开始连续三天跟进鉴定', '重复'],
    ['提醒我每周一上午9点例会', '重复'],
    ['明天下午三点开庭，提前一天提醒我', '提前一小时'],
    ['取消明天下午的开庭提醒', '取消或更改'],
    ['把明天的开庭提醒删掉', '取消或更改'],
    ['不用提醒我明天开会', '取消或更改'],
    ['把明天下午三点的开庭改到四点，加到日程', '取消或更改'],
    ['取消明天的会见', '取消或更改'],
    ['今天下午的日程都取消', '取消或更改'],
    ['把明天的日程推迟一小时', '取消或更改'],
    ['把周例会改到下周一上午10点', '取消或更改'],
    ['下周一上午10点西湖法院开庭', '请写“提醒我下周一上午10点西湖法院开庭”'],
    ['法院提醒2030年1月5日前缴诉讼费', '没有找到'],
    ['元旦上午9点提醒我拜年', '写明'],
    ['提醒我3点给当事人打电话，明天开庭', '写明'],
    ['提醒我准备下周三开庭的材料', '写明'],
    ['提醒我准备好下周三开庭的材料', '写明'],
  ])('adds no schedule item for "%s"', async (content, why) => {
    const countBefore = items.all().length
    expect(await answerFor('chenli', content)).toMatchObject({ type: 1, result: expect.stringContaining(why) })
    expect(items.all()).toHaveLength(countBefore)
  })

  test('takes a time without a day for today, and reminds in time', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${today()}T08:30:00+08:00`) })
    const { result } = await answerFor('chenli', '提醒我9点交材料')
    expect(items.find({ rcode: JSON.parse(result).rcode })).toMatchObject({ htime: `${today()} 09:00`, remind_time: `${today()} 09:00` })
    expect((await answerFor('chenli', '提醒我8点交材料')).result).toContain('08:00已经过去')
    vi.useRealTimers()
  })

  test('finds only cases that the user may open', async () => {
    const content = '吴某涉嫌职务侵占罪案进展怎么样'
    const { type, result, msg } = await answerFor('chenli', content)
    expect([type, JSON.parse(result)]).toMatchObject([3, { case_name: '吴某涉嫌职务侵占罪案', type_text: '刑事案件' }])
    expect(msg).toMatch(/阶段：审查起诉；\n.*检察院；\n.*下一安排：\d+月/)
    expect(await answerFor('hexiaoyu', content)).toMatchObject({ type: 1, result: expect.stringContaining('没有找到') })
    expect(await answerFor('chenli', '吴某涉嫌职务侵占罪案还有多少律师费没收')).toMatchObject({ type: 3 })
    const ownCase = cases.find({ case_name: '南溪食品诉远汀物流仓储合同纠纷案' })!
    expect((await answerFor('chenli', '帮我查一下南溪食品的案号')).msg).toContain(`案号：${ownCase.anhao}`)
    expect((await answerFor('chenli', '冯海波案标的额多少')).msg).toContain('冯海波与萧涛民间借贷纠纷案')
    expect((await answerFor('chenli', '许静的官司怎么样了')).msg).toContain('许静与许峰继承纠纷案')
    // 于嘉, companies for medical devices and 冯海波 are parties of other cases.
    for (const sentence of ['由于嘉兴中院不受理怎么办', '医疗器械的合同要注意什么', '冯海波诉李四买卖合同纠纷案进展'])
      expect((await answerFor('chenli', sentence)).result).toContain('没有找到')
    const closedCase = cases.find({ case_name: '启衡建设诉博闻食品厂房租赁合同纠纷案' })!
    expect((await answerFor('chenli', `${filings.find({ linktype: 1, linkid: closedCase.id })!.firm_anhao}进展`)).msg).toContain(
      `状态：已归档 ${closedCase.g_time}`,
    )
    const { result: several } = await answerFor('chenli', '买卖合同纠纷的案件')
    expect(several).toMatch(/^找到\d+个案件.*还有\d+个。\n\n请写出更完整/s)
  })

  test('lists the schedule of a day, and the facts in a file', async () => {
    await answerFor('luqing', '新建日程：2097-04-07 09:00-11:00 开庭')
    await answerFor('luqing', '新建日程：2097-04-07 整理*案卷*')
    expect((await answerFor('luqing', '2097年4月7日有什么安排')).result).toBe(
      '4月7日 星期日您有2项日程：\n- 全天 整理\\*案卷\\*；\n- 09:00 开庭。',
    )
    expect((await answerFor('luqing', '2097年4月7日开庭吗')).result).toBe('4月7日 星期日您有1项开庭：\n- 09:00 开庭。')
    expect((await answerFor('luqing', '2097年4月7日有空吗')).result).toMatch(/^4月7日 星期日您有2项日程/)
    expect((await answerFor('luqing', '2097年4月6日开庭吗')).result).toBe('4月6日 星期六您没有开庭。')
    // Nobody has put this hearing into the schedule.
    trials.insert({ cid: cases.find({ case_name: '海川诉星澜服务合同争议案' })!.id, start_time: '2097-04-13 14:00', type: 3 })
    expect((await answerFor('luqing', '2097年4月13日有空吗')).result).toBe(
      '4月13日 星期六您有1项日程：\n- 14:00 开庭，海川诉星澜服务合同争议案。',
    )
    expect((await answerFor('luqing', '', { file_content: '（2026）浙0106民初12号' })).result).toBe(
      '文件中提到：\n- 案号：（2026）浙0106民初12号。',
    )
  })

  test.each([
    ['我什么时候开庭', /^\d+月\d+日 星期.至.*有\d+项开庭：/],
    ['最近有什么安排', /^\d+月\d+日 星期.至.*有\d+项日程：/],
    ['孙某什么时候开庭', /^没有找到/],
    ['开庭要带什么材料', /^没有找到/],
    ['不到场开庭有什么后果', /^没有找到/],
  ])('takes a question without a day for one about the next weeks, unless it is about something else: %s', async (content, answer) =>
    expect((await answerFor('chenli', content)).result).toMatch(answer),
  )

  test('begins a long list of days with today', async () => {
    for (const task of ['甲', '乙', '丙', '丁', '戊', '己']) await answerFor('luqing', `新建日程：今天核对附件${task}`)
    for (const period of ['这周', '本月'])
      expect((await answerFor('luqing', `${period}有什么日程`)).result).toMatch(new RegExp(`^${dateLabel(today())}(至|您有)`))
  })

  test.each([
    ['hexiaoyu', '我有哪些在办案件', /^您有2个在办案件：\n- .*林晓峰与云栈科技劳动争议案/s],
    ['hexiaoyu', '查一下我的案子', /^您有2个/],
    ['qianyun', '我的案件有哪些', /^您目前没有在办案件/],
    ['hexiaoyu', '我这个案件有几个当事人', /^没有找到/],
    ['hexiaoyu', '周敏有哪些案件，帮我查一下', /^没有找到/],
    ['hexiaoyu', '帮我看看陆青有哪些案件', /^没有找到/],
    ['hexiaoyu', '帮我新建一个案件', /^没有找到/],
    ['hexiaoyu', '我有哪些已结案的案件', /^没有找到/],
  ])('tells %s about their own cases: %s', async (name, content, answer) => expect((await answerFor(name, content)).result).toMatch(answer))

  test.each(['chenli', 'hexiaoyu', 'qianyun'])('suggests questions to %s that it can answer', async (name) => {
    const { tipsList } = (await ask('get', 'aiChat/map', {}, { token: await signIn(name) })).data
    const answers = await Promise.all(tipsList.map((tip: string) => answerFor(name, tip)))
    expect(answers.map(({ type }) => type)).toEqual(tipsList.length === 3 ? [2, 3, 1] : [2, 1])
    expect(answers.at(-1).result).toMatch(/有\d+项日程/)
  })
})

test('users see and rate only their own conversations', async () => {
  const token = await signIn('zhoumin')
  const other = await signIn('shenyifan')
  const first = question('林晓峰的案子')
  const second = question('', { file_content: '无' })
  for (const form of [first, second, { ...first, content: '下周安排' }]) await ask('post', 'aiChat/2.0', form, { token })
  const list = async (page: string, who = token) => (await ask('get', 'aiChat', { page, page_size: '20' }, { token: who })).data.data
  expect(await list('1')).toEqual([
    { session_id: first.session_id, content: '林晓峰的案子' },
    { session_id: second.session_id, content: '[文件]' },
  ])
  expect([await list('2'), await list('1', other)]).toEqual([[], []])

  const [card] = await entriesOf(first.session_id, token)
  const rate = async (who: string, is_useful = '1') => ask('put', 'aiChat', { id: String(card.id), is_useful }, { token: who })
  expect(await rate(other)).toMatchObject({ code: 1 })
  expect(await rate(token, '3')).toMatchObject({ code: 1 })
  expect(await rate(token)).toMatchObject({ code: 0 })
  expect(chatEntries.get(card.id)!.is_useful).toBe(1)
  for (const [verb, path] of [
    ['get', 'aiChat'],
    ['post', 'aiChat/2.0'],
  ] as const)
    expect(await ask(verb, path, first, { token: other })).toMatchObject({ code: 1, msg: '会话不存在或无权限查看' })
})

test('an access token is shown once and not stored in plain text, and unknown scopes are refused', async () => {
  const token = await signIn('chenli')
  const scopes = Object.keys((await ask('get', 'user/pat/scopes', {}, { token })).data).join()
  const claim = (more = {}) => ask('post', 'user/pat', { name: 'morvane_1a2b3c', expires_days: '60', scopes, ...more }, { token })
  const { plain_token } = (await claim()).data
  expect(plain_token).toMatch(/^mpat_\w{40,}$/)
  expect(JSON.stringify(accessTokens.all())).not.toContain(plain_token.slice(5))
  for (const change of [{ scopes: `${scopes},admin` }, { scopes: '' }, { expires_days: '61' }])
    expect(await claim(change)).toMatchObject({ code: 1 })
  expect(accessTokens.all()).toHaveLength(1)
})
