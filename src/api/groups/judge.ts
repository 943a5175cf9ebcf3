import { del, get, group, post, put } from '../table.ts'

/** Court staff who handle a case. */
export const judge = group({
  list: get('judge'),
  edit: get('judge/:id/edit'),
  store: post('judge'),
  change: put('judge/:id'),
  deleted: del('judge/:id'),
})
