import { get, group, post } from '../table.ts'

/** The staff who handle a matter. */
export const worker = group({
  list: get('worker'),
  getRelatedMembers: get('user/getRelatedMembers'),
  modify: post('worker'),
})
