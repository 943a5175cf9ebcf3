import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { signedSender } from '../../tests/requester.ts'
import { users } from '../people/accounts.ts'
import { countTry } from '../people/tries.ts'
import { useServer } from '../testing.ts'

const { server, ask, signIn } = useServer()
const send = signedSender(server.request)

/** The requests to the language model, and its next answer. */
const requests: { model: string; messages: { role: string; content: string }[] }[] = []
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

async function askAssistant(content: string, changes: Record<string, string> = {}) {
  const token = await signIn('chenli')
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

test('a legal question goes to the language model with the conversation before it, one about the schedule does not', async () => {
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
  const third = await askAssistant('明天有什么日程', { session_id, chat_tmp_id: 'a3' })
  expect(await third.response.text()).toContain('日程')
  expect(requests.map((request) => request.model)).toEqual(['deep', 'quick'])
  expect(requests[1]!.messages.map(({ role, content }) => [role, role === 'system' ? '' : content])).toEqual([
    ['system', ''],
    ['user', '文件内容：\n借条\n\n诉讼时效是几年'],
    ['assistant', '三年。'],
    ['user', '从哪天起算'],
  ])
})

test.each([
  ['公司安排周末加班，加班费是几倍', true],
  ['明天开庭，帮我列一个庭审提纲', true],
  ['合同约定2026年3月1日交房，开发商延期交房怎么索赔', true],
  ['写一条微信提醒客户明天开庭', true],
  ['帮我写短信提醒客户明天开庭', true],
  ['催款提醒算不算主张权利', true],
  ['去年3月1日提醒过对方还款，现在可以起诉', true],
  ['明天提醒对方还款，时效怎么算', true],
  ['我想取消明天的会见', false],
  ['明天的会见推迟到下周一', false],
  ['下周一到周三有什么安排', false],
  ['请问下周的工作安排', false],
  ['我下次开庭是什么时候', false],
  ['近期有哪些开庭', false],
  ['明天上午几点在哪个法院开庭', false],
  ['提醒客户明天带身份证', false],
])('"%s" is a question to the language model: %s', async (content, isForModel) => {
  // Some servers keep the connection open after the end.
  answer = (response) => void response.write(`${chunk({ content: '可以。' })}data: [DONE]\n\n`)
  expect((await (await askAssistant(content)).response.text()).includes('可以。')).toBe(isForModel)
})

test.each([
  ['最近开庭要准备什么', /^我的记录.*项开庭：\n- .* 开庭.*。\n\n最近开庭要准备什么$/s],
  ['最近安排调岗合法吗', /^最近安排调岗合法吗$/],
  ['吴某涉嫌职务侵占罪案的取保候审怎么申请', /^我的记录.*\n吴某涉嫌职务侵占罪案：\n- 阶段：.*怎么申请$/s],
  ['取保候审怎么申请', /^取保候审怎么申请$/],
])('the language model also gets what the records say about "%s"', async (content, sentText) => {
  answer = (response) => response.end(`${chunk({ content: '可以。' })}data: [DONE]\n\n`)
  await (await askAssistant(content)).response.text()
  expect(requests.at(-1)!.messages.at(-1)!.content).toMatch(sentText)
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
  expect(piecesIn(await response.text())).toMatchObject([{ result: '查民法典' }, { ends_thoughts: true }, { result: '三年。' }])
  expect(await stored()).toMatchObject([{ result: '三年。', think_result: '查民法典' }])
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

test('an account asks the language model only so often, and still has its schedule read', async () => {
  answer = (response) => response.end(`${chunk({ content: '可以。' })}data: [DONE]\n\n`)
  const { id } = users.find({ email: 'chenli@example.com' })!
  for (let at = 0; at < 200; at++) countTry('modelQuestion', id)
  expect(await (await askAssistant('可以反诉吗')).response.json()).toMatchObject({ code: 1, msg: '提问过于频繁，请一小时后再试' })
  expect(await (await askAssistant('明天有什么日程')).response.text()).toContain('日程')
})
