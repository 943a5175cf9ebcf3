import { EventSourceParserStream } from 'eventsource-parser/stream'
import { ANSWER_INTERRUPTED } from '../../src/api/answers/envelope.ts'
import { isRecord } from '../readers.ts'
import { refuse } from '../refusal.ts'

/** A part of an answer, or of the thoughts before it. */
export interface Words {
  result?: string
  think_result?: string
  /** The text before this was thoughts, except for this beginning. */
  ends_thoughts?: string
}

interface Thoughts {
  /** Either name, as the server of the language model likes it. */
  reasoning_content?: string
  reasoning?: string
}

interface ToolCall {
  id: string
  type: 'function'
  /** `arguments` is JSON. */
  function: { name: string; arguments: string }
}

export interface Message extends Thoughts {
  role: 'system' | 'user' | 'assistant' | 'tool'
  content: string
  tool_calls?: ToolCall[]
  /** The call that a tool answers, and the tool's name, without which some language models refuse the result. */
  tool_call_id?: string
  name?: string
}

/** What the language model may do besides writing. */
export interface Tools {
  descriptions: object[]
  /** A reply with a card is for the user, any other one for the language model. */
  run: (name: string, values: string) => { text: string; card?: object }
}

/** A part of a call. Some servers send the whole call at once, its arguments as an object, or leave out `id` and `index`. */
interface CallPart {
  index?: number
  id?: string
  function?: { name?: string; arguments?: unknown }
}

/** A part of the answer of `chat/completions`, the interface of nearly all language models. */
interface Chunk {
  choices?: { delta?: Thoughts & { content?: string; tool_calls?: CallPart[] }; finish_reason?: string | null }[]
  error?: unknown
}

export const MODEL_SILENT = '语言模型没有回答，请稍后再试'

/** Whether the firm has connected a language model. */
export const hasModel = (): boolean => Boolean(process.env.MODEL_URL)

async function* readChunks(messages: Message[], thinksDeeply: boolean, signal?: AbortSignal, tools?: object[]): AsyncGenerator<Chunk> {
  const { MODEL_URL = '', MODEL_KEY, MODEL_NAME, DEEP_MODEL_NAME } = process.env
  const model = (thinksDeeply && DEEP_MODEL_NAME) || MODEL_NAME
  const response = await fetch(`${MODEL_URL.replace(/\/$/, '')}/chat/completions`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...(MODEL_KEY && { authorization: `Bearer ${MODEL_KEY}` }) },
    body: JSON.stringify({ model, messages, stream: true, tools }),
    signal,
  })
  if (!response.ok) {
    const error = `${response.status} ${await response.text()}`
    // 429 and 503 tell that the server is busy.
    if (!tools || [429, 503].includes(response.status)) throw new Error(error)
    // Some servers know no tools, or need a setting for them.
    console.error('The language model is asked again without tools:', error)
    const note = '\n现在没有工具：你看不到案件和日程，也不能新建日程，请用户到日程页操作。'
    const notedMessages = messages.map((it) => (it.role === 'system' ? { ...it, content: it.content + note } : it))
    return yield* readChunks(notedMessages, thinksDeeply, signal)
  }
  const events = response.body!.pipeThrough(new TextDecoderStream()).pipeThrough(new EventSourceParserStream())
  for await (const { data } of events) {
    // Some servers keep the connection open after the end.
    if (data === '[DONE]') return
    yield JSON.parse(data)
  }
}

/** Reasons for an end in the middle: the answer has reached the longest text of the language model, or the filter of its provider. */
const interruptions = ['length', 'content_filter']

/**
 * Separates the thoughts that some servers leave in the text, between `<think>` and `</think>`. Each of these is one token and comes whole.
 * Where `<think>` stands in the template of a language model, only the end of the thoughts comes.
 */
function createTextSplitter() {
  let isThinking = false
  return (content: string) => {
    const parts = { thoughts: '', text: '', endsThoughts: false }
    for (const part of content.split(/(<\/?think>)/)) {
      if (part === '</think>' && !isThinking) Object.assign(parts, { text: '', endsThoughts: true })
      if (/^<\/?think>$/.test(part)) isThinking = part === '<think>'
      else parts[isThinking ? 'thoughts' : 'text'] += part
    }
    return parts
  }
}

/** Adds a part to the call that it continues, and returns its length. */
function addCallPart(
  calls: (ToolCall & { index?: number })[],
  { index, id, function: { name, arguments: values } = {} }: CallPart,
): number {
  let call = calls.filter((it) => it.index === index).at(-1)
  // A name begins a call: some servers give all calls the same index.
  if (!call || (name && (!id || id !== call.id))) {
    call = { index, id: id || crypto.randomUUID(), type: 'function', function: { name: name ?? '', arguments: '' } }
    calls.push(call)
  }
  const text = isRecord(values) ? JSON.stringify(values) : String(values ?? '')
  call.function.arguments += text
  return text.length
}

/** The values of a call, none for broken JSON: the tool tells what is missing, and many servers refuse such JSON when it comes back. */
function repairValues(text: string): string {
  try {
    return isRecord(JSON.parse(text)) ? text : '{}'
  } catch {
    return '{}'
  }
}

/** Some language models repeat themselves without end, also when nobody reads them any more. */
const MAX_ANSWER_LENGTH = 300_000
/** More than a lawyer's hearings in a month. */
const MAX_CALLS = 30
const MAX_ROUNDS = 5

/** One answer of the language model, as it comes. Returns it as a message, with the calls in it. */
async function* readAnswer(chunks: AsyncGenerator<Chunk>, thinksDeeply: boolean, earlierText: string): AsyncGenerator<Words, Message> {
  const answer: Message = { role: 'assistant', content: '' }
  const calls: (ToolCall & { index?: number })[] = []
  let length = 0
  const splitText = createTextSplitter()
  for await (const { choices, error } of chunks) {
    if (error) throw new Error(JSON.stringify(error))
    const { delta, finish_reason } = choices?.[0] ?? {}
    const parts = splitText(delta?.content ?? '')
    // Some servers want to have the thoughts back with the results of the calls, also empty ones.
    for (const name of ['reasoning_content', 'reasoning'] as const)
      if (delta && name in delta) answer[name] = (answer[name] ?? '') + (delta[name] ?? '')
    const thoughts = delta?.reasoning_content || delta?.reasoning || parts.thoughts
    if (parts.endsThoughts) answer.content = ''
    const text = answer.content ? parts.text : parts.text.trimStart()
    answer.content += text
    length += parts.text.length + thoughts.length
    for (const part of delta?.tool_calls ?? []) length += addCallPart(calls, part)
    if (length > MAX_ANSWER_LENGTH || calls.length > MAX_CALLS) throw new Error('The answer does not end.')
    const words: Words = {
      ...(parts.endsThoughts && { ends_thoughts: earlierText }),
      ...(thoughts && thinksDeeply && { think_result: thoughts }),
      ...(text && { result: text }),
    }
    if (Object.keys(words).length) yield words
    if (finish_reason && interruptions.includes(finish_reason)) throw new Error(`The answer ends early: ${finish_reason}`)
  }
  const tool_calls = calls.map(({ id, type, function: { name, arguments: values } }) => ({
    id,
    type,
    function: { name, arguments: repairValues(values) },
  }))
  return { ...answer, ...(calls.length && { tool_calls }) }
}

/** Runs the calls in an answer and asks again with their results, until the answer is whole. */
async function* answerWithTools(messages: Message[], thinksDeeply: boolean, signal?: AbortSignal, tools?: Tools): AsyncGenerator<Words> {
  let earlierText = ''
  for (let round = 1; ; round++) {
    const answer = yield* readAnswer(readChunks(messages, thinksDeeply, signal, tools?.descriptions), thinksDeeply, earlierText)
    const { content, tool_calls: calls } = answer
    if (!calls || !tools) return
    if (round === MAX_ROUNDS) throw new Error('The calls do not end.')
    signal?.throwIfAborted()
    const replies = calls.map(({ id, function: { name, arguments: values } }) => ({ id, name, ...tools.run(name, values) }))
    const cards = replies.filter(({ card }) => card).map(({ text }) => text)
    const isWhole = cards.length === replies.length
    // An empty text sets the cards apart from what the language model has written before them.
    const text = [...(content ? [''] : []), ...cards].join('\n\n')
    if (text) yield { result: text }
    if (isWhole) return
    // The gap is a piece of its own: the app shows the cards only when the next piece comes.
    const gap = content || text ? '\n\n' : ''
    if (gap) yield { result: gap }
    earlierText += content + text + gap
    const results = replies.map(({ id, name, text }): Message => ({ role: 'tool', tool_call_id: id, name, content: text }))
    messages = [...messages, answer, ...results]
  }
}

/** The answer of the language model, as it comes. */
export async function* askModel(messages: Message[], thinksDeeply: boolean, signal?: AbortSignal, tools?: Tools): AsyncGenerator<Words> {
  let hasBegun = false
  try {
    for await (const words of answerWithTools(messages, thinksDeeply, signal, tools)) {
      hasBegun = true
      yield words
    }
    if (!hasBegun) throw new Error('The answer is empty.')
  } catch (error) {
    if (signal?.aborted) return
    console.error('The language model does not answer:', error)
    if (!hasBegun) refuse(MODEL_SILENT)
    yield { result: `\n\n${ANSWER_INTERRUPTED}` }
  }
}

/** The text of an answer, without its thoughts. */
export async function joinWords(answer: AsyncGenerator<Words>): Promise<string> {
  let text = ''
  for await (const { result = '', ends_thoughts } of answer) text = (ends_thoughts ?? text) + result
  return text
}
