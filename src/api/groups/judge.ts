import { defineGroup, del, get, post, put } from '../table.ts'

/** Court staff who handle a case. */
export const judge = defineGroup({
  list: get('judge'),
  edit: get('judge/:id/edit'),
  store: post('judge'),
  change: put('judge/:id'),
  deleted: del('judge/:id'),
})
