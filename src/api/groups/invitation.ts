import { defineGroup, del, get, post, put } from '../table.ts'

/** Invitations to join an organisation. */
export const invitation = defineGroup({
  save: post('invitation'),
  update: put('invitation/:id', 'id'),
  del: del('invitation/:id'),
  list: get('invitations'),
})
