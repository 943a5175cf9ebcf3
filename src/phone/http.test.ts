import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { CapacitorHttp } from '@capacitor/core'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { request } from './http'

vi.mock('@capacitor/core', () => ({ CapacitorHttp: { request: vi.fn() } }))

let server: Server
const address = (path = '') => `http://localhost:${(server.address() as AddressInfo).port}/${path}`

/** Answers with the text in its address. For "never" it sends the headers and does not end the body. */
beforeAll(
  () =>
    new Promise<void>((resolve) => {
      server = createServer(({ url, headers }, response) => {
        const text = decodeURIComponent(url!.slice(1))
        response.writeHead(201, { 'X-Renewed': headers.authorization ?? '' })
        response.write(text)
        if (text !== 'never') response.end()
      }).listen(0, resolve)
    }),
)
afterAll(() => void server.closeAllConnections())
afterEach(() => vi.unstubAllGlobals())

it.each([
  ['{"code":0,"data":{"name":"张三"}}', { code: 0, data: { name: '张三' } }],
  ['<html>502</html>', '<html>502</html>'],
  ['', ''],
])('reads the answer %s', async (text, body) => {
  const answer = await request({ method: 'GET', url: address(encodeURIComponent(text)), headers: { Authorization: 'mine' }, timeout: 5000 })
  expect(answer).toMatchObject({ status: 201, headers: { 'x-renewed': 'mine' }, body })
})

it('fails when the answer does not end in time, or nobody answers', async () => {
  await expect(request({ method: 'GET', url: address('never'), timeout: 50 })).rejects.toThrow()
  await expect(request({ method: 'GET', url: 'http://localhost:1/', timeout: 5000 })).rejects.toThrow()
})

it('sends a form through the phone as unchanged text, and parses the JSON of the answer', async () => {
  vi.stubGlobal('Capacitor', { getPlatform: () => 'android' })
  const phoneRequest = vi
    .mocked(CapacitorHttp.request)
    .mockResolvedValue({ status: 200, headers: { Authorization: 'new' }, data: '{"code":0}', url: '' })
  const answer = await request({ method: 'POST', url: address(), headers: { cookie: 'a=1' }, body: 'name=%E5%BC%A0', timeout: 70 })
  expect(phoneRequest).toHaveBeenCalledWith(
    expect.objectContaining({ data: 'name=%E5%BC%A0', headers: { cookie: 'a=1' }, readTimeout: 70 }),
  )
  expect(answer).toEqual({ status: 200, headers: { authorization: 'new' }, body: { code: 0 } })
})
