import { defineGroup, del, get, post } from '../table.ts'

/** Comments on matters and schedule items. */
export const comment = defineGroup({
  list: get('comment'),
  post: post('comment'),
  delete: del('comment/:id'),
  memberList: get('member'),
})
