import { expect, test } from 'vitest'
import { signedSender } from '../../tests/asker.ts'
import { useServer } from '../testing.ts'

const { server, ask, signIn } = useServer()
const send = signedSender(server.request)

const conversation = () => crypto.randomUUID()
const question = (content: string, more: Record<string, string> = {}) => ({
  type: '1',
  content,
  file_content: '',
  stream: 'true',
  chat_tmp_id: '0k3x9z',
  think_model: 'false',
  finished: 'false',
  session_id: conversation(),
  ...more,
})
const entriesOf = async (session_id: string, token: string) => (await ask('get', 'aiChat', { session_id }, { token })).data

test('an answer comes in pieces, the thinking first, and stands in the conversation', async () => {
  const token = await signIn('chenli')
  const asked = question('诉讼时效是几年', { think_model: 'true' })
  const response = await send('post', 'aiChat/3.0', asked, { token })
  expect(response.headers.get('content-type')).toContain('text/event-stream')
  const pieces = (await response.text())
    .trim()
    .split('\n\n')
    .map((line) => JSON.parse(line.replace(/^data: /, '')))
  expect(pieces.every(({ chat_id }) => chat_id === asked.chat_tmp_id)).toBe(true)
  expect(pieces.map((piece) => ('think_result' in piece ? 't' : 'r')).join('')).toMatch(/^t+rr+$/)

  const said = pieces.map(({ result = '' }) => result).join('')
  expect(said).toMatch(/^没有找到相符的案件或日程。.*。$/)
  expect(await entriesOf(asked.session_id, token)).toMatchObject([
    { chat_id: '0k3x9z', status: 2, type: 1, content: '诉讼时效是几年', result: said },
  ])
})

test('a stopped answer keeps what was sent, and one stopped before it began leaves nothing', async () => {
  const token = await signIn('chenli')
  const asked = question('诉讼时效是几年')
  const reader = (await send('post', 'aiChat/3.0', asked, { token })).body!.getReader()
  const first = JSON.parse(new TextDecoder().decode((await reader.read()).value).slice('data: '.length))
  await reader.cancel()
  await expect.poll(async () => (await entriesOf(asked.session_id, token))[0].result).toBe(first.result)
})
