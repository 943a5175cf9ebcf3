import { get } from 'node:http'
import { expect, test } from 'vitest'
import { APP_URL } from './app'

test.each([
  ['localhost', '/', 200],
  ['127.0.0.1', '/privacy', 200],
  // Another site could lead its name to this machine.
  ['site.example', '/', 403],
  ['127.site.example', '/outbox', 403],
  ['203.0.113.5', '/', 403],
  ['localhost', '/../server/main.mjs', 404],
])('the server answers %s%s with %i', async (host, path, status) => {
  const { hostname, port } = new URL(APP_URL)
  const answer = await new Promise((resolve) => get({ hostname, port, path, headers: { host } }, resolve))
  expect(answer).toMatchObject({ statusCode: status })
})
