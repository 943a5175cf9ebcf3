import { expect, test } from 'vitest'
import { cases } from '../matters/matters.ts'
import { useServer } from '../testing.ts'
import { queryPage } from './paging.ts'

useServer()

test.each([
  ['the first page', "anyou LIKE '%纠纷%'", 'updated_at DESC, id DESC', { pageSize: '3' }],
  ['a later page in another order', '1', 'c_amount ASC, id ASC', { page: '2', pageSize: '4' }],
  ['a page behind the last one', '1', 'id', { page: '99' }],
  ['no match', '0', 'id', {}],
])('a page is the same with and without readsEveryRow: %s', (_, text, order, request) => {
  const query = { text, values: [], order }
  const scannedPage = queryPage(cases, { ...query, readsEveryRow: true }, request, ({ id }) => ({ id }))
  expect(scannedPage).toEqual(queryPage(cases, query, request, ({ id }) => ({ id })))
})
