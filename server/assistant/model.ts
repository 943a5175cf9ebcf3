import { EventSourceParserStream } from 'eventsource-parser/stream'
import { ANSWER_INTERRUPTED } from '../../src/api/answers/envelope.ts'
import { refuse } from '../refusal.ts'

/** A part of an answer, or of the thoughts before it. */
export interface Words {
  result?: string
  think_result?: string
  /** The text before this was thoughts. */
  ends_thoughts?: boolean
}

export interface Message {
  role: 'system' | 'user' | 'assistant'
  content: string
}

/** A part of the answer of `chat/completions`, the interface of nearly all language models. The thoughts have either name. */
interface Chunk {
  choices?: { delta?: { content?: string; reasoning_content?: string; reasoning?: string }; finish_reason?: string | null }[]
  error?: unknown
}

export const MODEL_SILENT = '语言模型没有回答，请稍后再试'

/** Whether the firm has connected a language model. */
export const hasModel = (): boolean => Boolean(process.env.MODEL_URL)

async function* readChunks(messages: Message[], thinksDeeply: boolean, signal?: AbortSignal): AsyncGenerator<Chunk> {
  const { MODEL_URL = '', MODEL_KEY, MODEL_NAME, DEEP_MODEL_NAME } = process.env
  const model = (thinksDeeply && DEEP_MODEL_NAME) || MODEL_NAME
  const response = await fetch(`${MODEL_URL.replace(/\/$/, '')}/chat/completions`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...(MODEL_KEY && { authorization: `Bearer ${MODEL_KEY}` }) },
    body: JSON.stringify({ model, messages, stream: true }),
    signal,
  })
  if (!response.ok) throw new Error(`${response.status} ${await response.text()}`)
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

/** Some language models repeat themselves without end, also when nobody reads them any more. */
const MAX_ANSWER_LENGTH = 300_000

/** The answer of the language model, as it comes. */
export async function* askModel(messages: Message[], thinksDeeply: boolean, signal?: AbortSignal): AsyncGenerator<Words> {
  let hasBegun = false
  let length = 0
  const splitText = createTextSplitter()
  try {
    for await (const { choices, error } of readChunks(messages, thinksDeeply, signal)) {
      if (error) throw new Error(JSON.stringify(error))
      const { delta, finish_reason } = choices?.[0] ?? {}
      const parts = splitText(delta?.content ?? '')
      const thoughts = delta?.reasoning_content || delta?.reasoning || parts.thoughts
      length += parts.text.length + thoughts.length
      if (length > MAX_ANSWER_LENGTH) throw new Error('The answer does not end.')
      const words: Words = {
        ...(parts.endsThoughts && { ends_thoughts: true }),
        ...(thoughts && thinksDeeply && { think_result: thoughts }),
        ...(parts.text && { result: parts.text }),
      }
      if (Object.keys(words).length) {
        hasBegun = true
        yield words
      }
      if (finish_reason && interruptions.includes(finish_reason)) throw new Error(`The answer ends early: ${finish_reason}`)
    }
    if (!hasBegun) throw new Error('The answer is empty.')
  } catch (error) {
    if (signal?.aborted) return
    console.error('The language model does not answer:', error)
    if (!hasBegun) refuse(MODEL_SILENT)
    yield { result: `\n\n${ANSWER_INTERRUPTED}` }
  }
}

/** `askModel` for the whole text at once. */
export async function askModelForText(...question: Parameters<typeof askModel>): Promise<string> {
  let text = ''
  for await (const { result = '', ends_thoughts } of askModel(...question)) text = (ends_thoughts ? '' : text) + result
  return text
}
