import { defineGroup, get, post } from '../table.ts'

/** The staff who handle a matter. */
export const worker = defineGroup({
  list: get('worker'),
  getRelatedMembers: get('user/getRelatedMembers'),
  modify: post('worker'),
})
