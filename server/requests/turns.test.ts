import { createServer, request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { waitForTurn } from './turns.ts'

test('a request on a new connection waits for two long ones of somebody else at most', async () => {
  const server = createServer(async ({ url }, response) => {
    await waitForTurn(url!)
    const end = performance.now() + 20
    while (performance.now() < end);
    response.end()
  }).listen(0)
  const { port } = server.address() as AddressInfo
  const answeredPaths: string[] = []
  const send = (path: string) =>
    new Promise<void>((resolve, reject) => {
      const sent = request({ port, path, agent: false }, (answer) => {
        answeredPaths.push(path)
        answer.resume().on('end', resolve)
      })
      sent.on('error', reject).end()
    })
  await Promise.all([...Array.from({ length: 10 }, () => send('/busy')), send('/other')])
  server.close()
  expect(answeredPaths.indexOf('/other')).toBeLessThan(3)
})
