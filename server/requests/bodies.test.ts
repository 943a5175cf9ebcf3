import { once } from 'node:events'
import { Agent, createServer, request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { getRequestListener } from '@hono/node-server'
import { Hono } from 'hono'
import { afterAll, expect, test, vi } from 'vitest'
import { drainBody, limitBody } from './bodies.ts'
import { answerError } from './requests.ts'

const app = new Hono().use(drainBody)
const onError = vi.fn(answerError)
app.onError(onError)
app.all(
  '/',
  limitBody(1000, (context) => context.text('too large')),
  async (context) => context.text(`${context.req.method} ${(await context.req.text()).length}`),
)
const server = createServer(getRequestListener(app.fetch, { overrideGlobalObjects: false })).listen(0)
const agent = new Agent({ keepAlive: true, maxSockets: 1 })
afterAll(() => {
  agent.destroy()
  server.close()
})

let connections = 0
server.on('connection', () => connections++)

/** Sends a body in two halves, as over a slow line. */
function send(method: string, size: number, headers: Record<string, string | number>, pause = 0) {
  const { port } = server.address() as AddressInfo
  return new Promise<string>((resolve, reject) => {
    const sent = request({ port, agent, method, headers }, (answer) => resolve(text(answer))).on('error', reject)
    if (size) sent.write('x'.repeat(size / 2))
    setTimeout(() => sent.end('x'.repeat(size / 2)), pause)
  })
}

test('a body above the limit is refused without closing the connection', async () => {
  const chunked = { 'transfer-encoding': 'chunked' }
  const answers = []
  for (const args of [
    ['POST', 1000, { 'content-length': 1000 }],
    ['POST', 3_000_000, { 'content-length': 3_000_000 }, 700],
    ['PUT', 1000, chunked],
    ['PUT', 3_000_000, chunked],
    ['DELETE', 0, {}],
  ] as Parameters<typeof send>[])
    answers.push(await send(...args))
  expect(answers).toEqual(['POST 1000', 'too large', 'PUT 1000', 'too large', 'DELETE 0'])
  expect(connections).toBe(1)
})

test('a phone that loses its connection within a body leaves no error in the operator’s output', async () => {
  const log = vi.spyOn(console, 'error')
  const { port } = server.address() as AddressInfo
  for (const headers of [{ 'content-length': 900 }, { 'transfer-encoding': 'chunked' }]) {
    const sent = request({ port, method: 'POST', headers }).on('error', () => undefined)
    sent.write('x')
    await once(server, 'request')
    sent.destroy()
  }
  await vi.waitFor(() => expect(onError).toHaveBeenCalledTimes(2))
  expect(log).not.toHaveBeenCalled()
})
