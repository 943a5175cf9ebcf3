import { get, group, post } from '../table'

/** The staff who handle a matter. */
export const worker = group({
  list: get('worker'),
  getRelatedMembers: get('user/getRelatedMembers'),
  modify: post('worker'),
})
