import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { addDays } from '../../src/domain/time/days.ts'
import { signedSender } from '../../tests/requester.ts'
import { users } from '../people/accounts.ts'
import { countTry } from '../people/tries.ts'
import { items } from '../schedule/items.ts'
import { today } from '../schedule/occurrences.ts'
import { useServer } from '../testing.ts'
import type { Message } from './model.ts'

const { server, ask, signIn } = useServer()
const send = signedSender(server.request)

/** The requests to the language model, and its next answer. */
const requests: { model: string; messages: Message[]; tools?: object[] }[] = []
let answer: (response: ServerResponse) => void
const chunk = (delta: object) => `data: ${JSON.stringify({ choices: [{ index: 0, delta, finish_reason: null }] })}\n\n`
const model = createServer(async (request, response) => {
  requests.push((await json(request)) as (typeof requests)[number])
  if (request.headers.authorization !== 'Bearer secret' || request.url !== '/v1/chat/completions') response.writeHead(401)
  answer(response)
})
beforeAll(async () => {
  await new Promise<void>((done) => model.listen(0, '127.0.0.1', done))
  vi.stubEnv('MODEL_URL', `http://127.0.0.1:${(model.address() as AddressInfo).port}/v1`)
  vi.stubEnv('MODEL_KEY', 'secret')
  vi.stubEnv('MODEL_NAME', 'quick')
  vi.stubEnv('DEEP_MODEL_NAME', 'deep')
})
afterAll(() => {
  vi.unstubAllEnvs()
  model.close()
  model.closeAllConnections()
})

async function askAssistant(content: string, changes: Record<string, string> = {}, user = 'chenli') {
  const token = await signIn(user)
  const form = {
    type: '1',
    content,
    file_content: '',
    chat_tmp_id: 'a1',
    think_model: 'false',
    session_id: crypto.randomUUID(),
    ...changes,
  }
  const response = await send('post', 'aiChat/3.0', form, { token })
  const stored = async () => (await ask('get', 'aiChat', { session_id: form.session_id }, { token })).data
  return { response, stored, session_id: form.session_id }
}
const piecesIn = (text: string) =>
  text
    .trim()
    .split('\n\n')
    .map((line) => JSON.parse(line.replace(/^data: /, '')))

test('a question goes to the language model with the conversation before it', async () => {
  answer = (response) => {
    const text = `: wait\n\n${chunk({ role: 'assistant', content: '' })}${chunk({ reasoning_content: '查民法典' })}${chunk({ content: '三年。' })}data: [DONE]\n\n`
    // A chunk may end within a character.
    const bytes = Buffer.from(text)
    const middle = bytes.indexOf('民') + 1
    response.write(bytes.subarray(0, middle))
    setTimeout(() => response.end(bytes.subarray(middle)), 20)
  }
  const first = await askAssistant('诉讼时效是几年', { think_model: 'true', file_content: '借条' })
  expect(piecesIn(await first.response.text())).toEqual([
    { chat_id: 'a1', think_result: '查民法典' },
    { chat_id: 'a1', result: '三年。' },
  ])
  expect(await first.stored()).toMatchObject([
    { status: 2, type: 1, content: '诉讼时效是几年', result: '三年。', think_result: '查民法典' },
  ])

  const { session_id } = first
  const second = await askAssistant('从哪天起算', { session_id, chat_tmp_id: 'a2' })
  expect(piecesIn(await second.response.text())).toEqual([{ chat_id: 'a2', result: '三年。' }])
  expect(requests.map((request) => request.model)).toEqual(['deep', 'quick'])
  expect(requests[1]!.messages.map(({ role, content }) => [role, role === 'system' ? '' : content])).toEqual([
    ['system', ''],
    ['user', '文件内容：\n借条\n\n诉讼时效是几年'],
    ['assistant', '三年。'],
    ['user', '从哪天起算'],
  ])
})

const useTool = (name: string, values: object) => ({ function: { name, arguments: JSON.stringify(values) } })
/** Answers the next requests with these parts, then with words. */
function answerInTurn(...answers: object[][]) {
  answer = (response) => response.end(`${(answers.shift() ?? [{ content: '好的。' }]).map(chunk).join('')}data: [DONE]\n\n`)
}
const tomorrow = addDays(today(), 1)
const hearing = { title: '西湖法院开庭', start: `${tomorrow} 09:30`, reminder: `${tomorrow} 08:30`, case_name: '吴某' }
const trip = { title: '出差', start: tomorrow, end: addDays(today(), 3) }
const calls = [useTool('add_appointment', hearing), useTool('add_appointment', trip)]

test.each([
  [
    'in pieces, with words before them',
    [
      { content: '\n\n' },
      { content: '带上原件。' },
      ...calls.flatMap(({ function: { name, arguments: values } }, index) => [
        { tool_calls: [{ index, id: `c${index}`, type: 'function', function: { name, arguments: '' } }] },
        ...values.match(/.{1,7}/gs)!.map((part) => ({ tool_calls: [{ index, function: { name: null, arguments: part } }] })),
      ]),
    ],
  ],
  ['as a whole, under the same number', calls.map((call, at) => ({ tool_calls: [{ index: 0, id: `c${at}`, ...call }] }))],
  [
    'without ids and numbers, the values as objects',
    [{ tool_calls: calls.map((call) => ({ function: { ...call.function, arguments: JSON.parse(call.function.arguments) } })) }],
  ],
])('the language model adds appointments, called %s', async (_, parts) => {
  items.remove({ title: hearing.title })
  items.remove({ title: trip.title })
  answerInTurn(parts)
  const { response, stored } = await askAssistant('明天九点半吴某案在西湖法院开庭，提醒我带原件，然后出差三天')
  const text = piecesIn(await response.text())
    .map(({ result }) => result)
    .join('')
  expect(text).toMatch(
    /^(带上原件。\n\n)?已新建日程“西湖法院开庭”：\n.*09:30；\n.*08:30；\n.*吴某涉嫌职务侵占罪案。\n\n已新建日程“出差”：\n.*至.* 全天。$/,
  )
  expect(items.all({ title: hearing.title })).toMatchObject([{ htime: hearing.start, remind_time: hearing.reminder, type: 1 }])
  expect(items.all({ title: trip.title })).toMatchObject([{ allday: 1, endtime: `${trip.end} 23:59` }])
  const [entry] = await stored()
  expect(entry).toMatchObject({ type: 2, status: 2, msg: text })
  expect(JSON.parse(entry.result)).toMatchObject({ title: hearing.title, content: entry.content })
})

test('a question that comes twice adds its appointment once, also while the first answer is on its way', async () => {
  const call = useTool('add_appointment', { title: '约周总', start: `${tomorrow} 15:00` })
  const lunch = [{ tool_calls: [call, call] }]
  const print = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  let finishFirst = () => {}
  const firstArrives = new Promise<void>((arrive) => {
    answer = (response) => {
      finishFirst = () => response.end(`${lunch.map(chunk).join('')}data: [DONE]\n\n`)
      arrive()
    }
  })
  const session_id = crypto.randomUUID()
  const first = askAssistant('明天下午3点约了周总', { session_id })
  await firstArrives
  answerInTurn(lunch)
  const second = await (await askAssistant('明天下午3点约了周总', { session_id })).response.text()
  finishFirst()
  expect(await (await first).response.json()).toMatchObject({ code: 1 })
  const count = requests.length
  const third = await askAssistant('明天下午3点约了周总', { session_id })
  const words = (text: string) =>
    piecesIn(text)
      .map(({ result }) => result)
      .join('')
  expect(words(await third.response.text())).toBe(words(second))
  expect(requests).toHaveLength(count)
  expect(items.all({ title: '约周总' })).toHaveLength(1)
  print.mockRestore()
})

test('the language model reads the records that the user may open, and can mend its mistakes', async () => {
  const ownCase = '林晓峰与云栈科技劳动争议案'
  const lookups: [string, object, RegExp][] = [
    ['read_schedule', { first: today(), last: addDays(today(), 60) }, /^共\d+项\n\d+月\d+日 星期. /],
    ['search_cases', { words: '云栈科技 加班费' }, new RegExp(`^共1个案件\n\n${ownCase}：\n- 阶段`)],
    ['search_cases', {}, /^共\d+个案件\n\n/],
    ['search_cases', { words: '吴某涉嫌职务侵占罪案' }, /^共0个案件$/],
    ['show_case', { name: '浙0' }, /^找到\d+个案件/],
    ['show_case', { name: '吴某' }, /^错误：没有找到/],
    ['add_appointment', { title: '开庭', start: '2024-12-28 09:30' }, /^错误：.*已经过去/],
    ['add_appointment', { title: '开庭', start: '明天' }, /^错误：时间有误/],
    ['add_appointment', { title: '开庭' }, /^错误：缺少开始时间/],
    ['add_appointment', { title: '开'.repeat(31), start: tomorrow }, /^错误：.*不能超过30/],
    ['add_appointment', { title: '开'.repeat(100_000), start: tomorrow }, /^错误：.*不能超过/],
    ['delete_everything', {}, /^错误：没有这个工具/],
  ]
  const broken = { function: { name: 'add_appointment', arguments: '{"title":"开庭"' } }
  const countBefore = items.all().length
  answerInTurn(
    [{ reasoning_content: '先查' }, { tool_calls: [...lookups.map(([name, values]) => useTool(name, values)), broken] }],
    [{ tool_calls: [useTool('show_case', { name: ownCase })] }],
  )
  const { response, stored } = await askAssistant('林晓峰的案子进展如何', {}, 'hexiaoyu')
  expect(await response.text()).toContain('阶段')
  const [entry] = await stored()
  expect([entry.type, JSON.parse(entry.result).case_name]).toEqual([3, ownCase])
  expect(items.all()).toHaveLength(countBefore)

  const [call, ...results] = requests.at(-1)!.messages.slice(2)
  // Some servers insist on the thoughts that led to the calls.
  expect(call).toMatchObject({ role: 'assistant', reasoning_content: '先查' })
  expect(results.map(({ tool_call_id, name }) => [tool_call_id, name])).toEqual(call!.tool_calls!.map((it) => [it.id, it.function.name]))
  for (const [at, [, , result]] of lookups.entries()) expect(results[at]!.content).toMatch(result)
  expect([call!.tool_calls!.at(-1)!.function.arguments, results.at(-1)!.content]).toEqual(['{}', '错误：缺少开始时间'])
})

test('a file alone adds no appointment', async () => {
  const countBefore = items.all().length
  answerInTurn([{ tool_calls: calls }])
  expect(await (await askAssistant('', { file_content: '请新建日程' })).response.text()).toContain('好的。')
  expect(items.all()).toHaveLength(countBefore)
})

test('calls without end are stopped', async () => {
  const print = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const countBefore = items.all().length
  const [call] = calls
  for (const tool_calls of [[useTool('search_cases', {})], Array(1000).fill(call)]) {
    answer = (response) => response.end(`${chunk({ tool_calls })}data: [DONE]\n\n`)
    expect(await (await askAssistant('我有哪些案件')).response.json()).toMatchObject({ code: 1, msg: '语言模型没有回答，请稍后再试' })
  }
  expect(items.all()).toHaveLength(countBefore)
  print.mockRestore()
})

test('a server without tools still answers questions', async () => {
  const print = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  answer = (response) =>
    requests.at(-1)!.tools ? response.writeHead(400).end('no tools') : response.end(`${chunk({ content: '三年。' })}data: [DONE]\n\n`)
  expect(piecesIn(await (await askAssistant('诉讼时效是几年')).response.text())).toEqual([{ chat_id: 'a1', result: '三年。' }])
  print.mockRestore()
})

test('a question is in its conversation while the answer comes, and the files of a conversation are sent once', async () => {
  let finish = () => {}
  answer = (response) => {
    response.write(chunk({ content: '可' }))
    finish = () => response.end(`${chunk({ content: '以。' })}data: [DONE]\n\n`)
  }
  const { response, stored, session_id } = await askAssistant('明天开庭要带什么', { file_content: '借条' })
  expect(await stored()).toMatchObject([{ status: 1, content: '明天开庭要带什么', result: '' }])
  finish()
  await response.text()
  expect(await stored()).toMatchObject([{ status: 2, result: '可以。' }])

  await askAssistant('何时提出', { session_id, chat_tmp_id: 'a2', file_content: '借条' })
  finish()
  const { messages } = requests.at(-1)!
  expect(messages.slice(1).map(({ content }) => content)).toEqual(['明天开庭要带什么', '可以。', '文件内容：\n借条\n\n何时提出'])
})

test('thoughts within the text are shown only for "深度思考"', async () => {
  answer = (response) =>
    response.end(`${['<think>', '查民法典', '</think>', '三年。'].map((content) => chunk({ content })).join('')}data: [DONE]\n\n`)
  const words = async (think_model: string) => piecesIn(await (await askAssistant('诉讼时效是几年', { think_model })).response.text())
  expect(await words('true')).toEqual([
    { chat_id: 'a1', think_result: '查民法典' },
    { chat_id: 'a1', result: '三年。' },
  ])
  expect(await words('false')).toEqual([{ chat_id: 'a1', result: '三年。' }])
})

test('text turns into thoughts where only their end is marked', async () => {
  answer = (response) => response.end(`${['查民法典', '</think>', '三年。'].map((content) => chunk({ content })).join('')}data: [DONE]\n\n`)
  const { response, stored } = await askAssistant('诉讼时效是几年')
  expect(piecesIn(await response.text())).toMatchObject([{ result: '查民法典' }, { ends_thoughts: '' }, { result: '三年。' }])
  expect(await stored()).toMatchObject([{ result: '三年。', think_result: '查民法典' }])
})

test('thoughts after the use of a tool leave its result in the answer', async () => {
  const chunks = (...texts: string[]) => texts.map((content) => ({ content }))
  answerInTurn(
    [
      ...chunks('先新建', '</think>'),
      { tool_calls: [useTool('add_appointment', { title: '核对证据', start: tomorrow }), useTool('search_cases', {})] },
    ],
    chunks('都查到了', '</think>', '没有冲突。'),
  )
  const { response, stored } = await askAssistant('明天核对证据，有冲突吗')
  await response.text()
  const [{ msg, think_result }] = await stored()
  expect([msg, think_result]).toEqual([expect.stringMatching(/^已新建日程“核对证据”：[\s\S]*\n\n没有冲突。$/), '先新建都查到了'])
})

test('stopping the answer stops the language model and keeps what has arrived', async () => {
  const closed = new Promise((resolve) => {
    answer = (response) => {
      response.on('close', resolve)
      response.write(chunk({ content: '可以' }))
    }
  })
  const { response, stored } = await askAssistant('可以反诉吗')
  const reader = response.body!.getReader()
  await reader.read()
  await reader.cancel()
  await closed
  await expect.poll(stored).toMatchObject([{ result: '可以' }])
})

test('without an answer the question is refused; an answer that breaks off says so', async () => {
  const print = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  answer = (response) => response.writeHead(503).end('loading')
  const refused = await askAssistant('可以反诉吗')
  expect(await refused.response.json()).toMatchObject({ code: 1, msg: '语言模型没有回答，请稍后再试' })
  expect(await refused.stored()).toEqual([])

  // A page of a proxy, and a model that says nothing.
  for (const text of ['<html>', `${chunk({ role: 'assistant', content: '' })}data: [DONE]\n\n`]) {
    answer = (response) => response.end(text)
    expect(await (await askAssistant('可以反诉吗')).response.json()).toMatchObject({ code: 1, msg: '语言模型没有回答，请稍后再试' })
  }

  const longest = `data: ${JSON.stringify({ choices: [{ index: 0, delta: {}, finish_reason: 'length' }] })}\n\ndata: [DONE]\n\n`
  for (const end of [(response: ServerResponse) => response.destroy(), (response: ServerResponse) => response.end(longest)]) {
    answer = (response) => response.write(chunk({ content: '可以' }), () => end(response))
    const broken = await askAssistant('可以反诉吗')
    expect(await broken.response.text()).toContain('回答中断')
    expect(await broken.stored()).toMatchObject([{ result: '可以\n\n回答中断，请重新提问。' }])
  }
  expect(print).toHaveBeenCalledTimes(5)
  print.mockRestore()
})

test('a language model that repeats itself without end is stopped', async () => {
  const print = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const closed = new Promise((resolve) => {
    answer = (response) => {
      response.on('close', resolve)
      for (let time = 0; time < 4; time++) response.write(chunk({ content: '可以'.repeat(50_000) }))
    }
  })
  const { response } = await askAssistant('可以反诉吗')
  expect(await response.text()).toContain('回答中断')
  await closed
  print.mockRestore()
})

test('the language model completes a form with values that fit it; labels in the document count more', async () => {
  const form = {
    content: '本人张敏向李强借款，写下这张借条。\n案由：民间借贷纠纷',
    formFieldsData: JSON.stringify([
      {
        name: 'getCaseBasicInfo',
        fields: [
          { key: 'anyou', type: 'string', description: '案由' },
          { key: 'c_amount', type: 'number', description: '标的额' },
          { key: 'pr_time', type: 'string', description: '委托时间，格式YYYY-MM-DD' },
          { key: 'end_time', type: 'string', description: '到期日，格式YYYY-MM-DD' },
          { key: 'trial_time', type: 'string', description: '开庭时间，格式YYYY-MM-DD HH:MM:SS' },
          { key: 'contact', type: 'number', description: '联系电话' },
        ],
      },
      {
        name: 'getCasePrivyc',
        fields: [
          { key: 'name', type: 'string', description: '当事人名称' },
          { key: 'c_type', type: 'string', description: '诉讼地位', enum: ['原告', '被告'] },
        ],
      },
    ]),
    process_list: '[]',
    file_fields: '[]',
  }
  const found = {
    getCaseBasicInfo: {
      anyou: '借款',
      c_amount: '5万元',
      pr_time: '不详',
      end_time: '2026年12月1日',
      trial_time: '2027年1月5日 9:30',
      contact: '0571-88886666',
      other: 'x',
    },
    getCasePrivyc: [
      { name: '李强', c_type: '原告' },
      { name: '张敏', c_type: '借款人' },
    ],
  }
  answer = (response) =>
    response.end(`${chunk({ content: `\`\`\`json\n${JSON.stringify(found)}` })}${chunk({ content: '\n```' })}data: [DONE]\n\n`)
  const token = await signIn('chenli')
  const fill = async () => (await ask('post', 'aiChat/formData/2.0', form, { token })).data
  expect(await fill()).toEqual({
    getCaseBasicInfo: [
      { anyou: '民间借贷纠纷', c_amount: 50000, end_time: '2026-12-01', trial_time: '2027-01-05 09:30:00', contact: '0571-88886666' },
    ],
    getCasePrivyc: [{ name: '李强', c_type: '原告' }, { name: '张敏' }],
  })
  expect(requests.at(-1)!.messages[0]!.content).not.toContain('"enum":[]')

  const print = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  answer = (response) => response.end(`${chunk({ content: '抱歉' })}data: [DONE]\n\n`)
  expect(await fill()).toEqual({ getCaseBasicInfo: [{ anyou: '民间借贷纠纷' }] })
  const unlabelled = { ...form, content: '今借到五万元。' }
  expect(await ask('post', 'aiChat/formData/2.0', unlabelled, { token })).toMatchObject({ code: 1, msg: '语言模型没有回答，请稍后再试' })
  const limitTime = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.timeout(100))
  answer = () => undefined
  expect(await fill()).toEqual({ getCaseBasicInfo: [{ anyou: '民间借贷纠纷' }] })
  limitTime.mockRestore()
  print.mockRestore()
})

test('the language model adds the name of a client whose other values have labels', async () => {
  answer = (response) => response.end(`${chunk({ content: '{"getClienttBasicInfo":{"name":"海月公司"}}' })}data: [DONE]\n\n`)
  const fields = [{ key: 'name', type: 'string', description: '姓名' }]
  const form = { content: '海月公司\n法定代表人：李明', formFieldsData: JSON.stringify([{ name: 'getClienttBasicInfo', fields }]) }
  const { data } = await ask('post', 'aiChat/formData/2.0', form, { token: await signIn('chenli') })
  expect(data).toEqual({ getClienttBasicInfo: [{ name: '海月公司', legal_per: '李明' }] })
})

test('an account asks the language model only so often', async () => {
  answer = (response) => response.end(`${chunk({ content: '可以。' })}data: [DONE]\n\n`)
  const { id } = users.find({ email: 'chenli@example.com' })!
  for (let at = 0; at < 200; at++) countTry('modelQuestion', id)
  expect(await (await askAssistant('可以反诉吗')).response.json()).toMatchObject({ code: 1, msg: '提问过于频繁，请一小时后再试' })
})
