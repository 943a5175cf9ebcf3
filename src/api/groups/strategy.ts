import { del, get, group, post, put } from '../table.ts'

/** Strategies for handling a case. */
export const strategy = group({
  list: get('strategy'),
  edit: get('strategy/:id/edit'),
  save: post('strategy'),
  modify: put('strategy/:id'),
  deleted: del('strategy/:id', 'data id'),
})
