import { del, get, group, post } from '../table.ts'

/** Comments on matters and schedule items. */
export const comment = group({
  list: get('comment'),
  post: post('comment'),
  delete: del('comment/:id'),
  memberList: get('member'),
})
