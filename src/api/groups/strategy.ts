import { defineGroup, del, get, post, put } from '../table.ts'

/** Strategies for handling a case. */
export const strategy = defineGroup({
  list: get('strategy'),
  edit: get('strategy/:id/edit'),
  save: post('strategy'),
  modify: put('strategy/:id'),
  deleted: del('strategy/:id', 'data id'),
})
